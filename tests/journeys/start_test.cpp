#include <filesystem>

#include <fmt/format.h>

#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "backend/patch/patch_server.h"
#include "core/asset_bundle_manager.h"
#include "core/patch_manager.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/scenes.h"
#include "tables/card_tables.h"
#include "tests/journeys/player.h"
#include "ui/common_popup.h"
#include "ui/page_ui.h"
#include "ui/system_popup.h"

struct StartJourney : testing::Test {
  backend::PatchServer patch_server{tests::PatchFolder()};
  tests::Player player{patch_server.VersionFileAddress()};
  tests::Program& program = player.program;

  bool GetToStartPrompt() { return player.GetToStartPrompt(); }
};

TEST_F(StartJourney, TheContentIsDownloadedOnlyAtTheFirstStart) {
  ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("CommonPopup"); }));
  EXPECT_NE(program.Text("CommonPopup/Msg").find("mb"), std::string::npos);
  program.Tap("CommonPopup/CloseBtn");
  ASSERT_TRUE(program.WaitUntil([&] { return !program.Shows("CommonPopup"); }));
  ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("CommonPopup"); }))
      << "the game can't start without the content";
  ASSERT_TRUE(GetToStartPrompt());
  EXPECT_FALSE(TBL::CARDDATA_TABLE::RowsRef().empty());

  program.End();
  patch_server.TakeRequests();  // forgets earlier requests
  program.Start();
  ASSERT_TRUE(GetToStartPrompt());
  EXPECT_EQ(patch_server.TakeRequests().size(), 3u) << "the version file, the header and the manifest";

  engine::Clock::real += 86'400;  // the phone is locked until the next day
  ASSERT_TRUE(player.Tap("TouchStartEventButton") && GetToStartPrompt());
  EXPECT_EQ(patch_server.TakeRequests().size(), 3u) << "there may be new content";
}

TEST_F(StartJourney, ALongFrameAtAnyMomentDoesNotStopTheStart) {
  for (int short_frames = 0; short_frames < 20; ++short_frames) {
    tests::RunFrames(short_frames, 0.05f);
    tests::RunFrames(1, 1);
    ASSERT_TRUE(GetToStartPrompt()) << short_frames;
    program.End();
    program.Start();
  }
}

TEST_F(StartJourney, EscapeDoesNotStopTheStart) {
  bool has_shown_question = false;
  for (int i = 0; i < 60; ++i) {
    engine::Input::KeyDown(engine::Key::Escape);
    engine::Input::KeyUp(engine::Key::Escape);
    tests::RunFrames(1, 0.05f);
    has_shown_question |= program.Shows("CommonPopup");
  }
  EXPECT_TRUE(has_shown_question) << "a question must have opened: whether to download the content, or whether to quit";
  tests::RunFrames(10);  // the last press may have closed a question, which takes a moment to disappear
  // Before the sign-in, only the question whether to quit has a second button.
  const auto asks_to_quit = [&] { return program.Shows("CommonPopup/btn_2_cancel"); };
  if (asks_to_quit()) program.Tap("CommonPopup/btn_2_cancel");
  ASSERT_TRUE(program.WaitUntil([&] { return !asks_to_quit(); }));
  EXPECT_TRUE(GetToStartPrompt());
}

TEST_F(StartJourney, AFailedRequestIsReportedAndCanBeRepeated) {
  for (const char* file : {"PatchURL.json", "patch_header.json"}) {
    patch_server.SimulateTrouble(std::string("fail ") + file);
    ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("CommonPopup"); })) << file;
    EXPECT_EQ(program.Text("CommonPopup/btn_1_ok"), "다시 시도");  // "Try again"
    patch_server.SimulateTrouble("none");
    program.Tap("CommonPopup/btn_1_ok");
  }
  EXPECT_TRUE(GetToStartPrompt());
}

TEST_F(StartJourney, RestartsLeaveNoObjectsOrRoutinesBehind) {
  ASSERT_TRUE(GetToStartPrompt());
  int object_count = 0;
  size_t routine_count = 0;
  for (int i = 0; i < 20; ++i) {
    // Restarts the game after `i` frames. In every third pass of the loop, the scene is changing at that moment.
    if (i % 3 == 1) SceneChangeManager::Instance().LoadScene("scene_empty");
    tests::RunFrames(i, 0.2f);
    VeltraneApp::Instance().RebootApp();
    ASSERT_TRUE(program.WaitUntil([] { return engine::Scenes::ActiveName() == "Login"; })) << i;
    // Restarts the game again while it is still starting, a little later in each pass of the loop.
    tests::RunFrames(2 * i, 1 / 30.f);
    VeltraneApp::Instance().RebootApp();
    ASSERT_TRUE(GetToStartPrompt()) << i;
    tests::RunFrames(30);
    if (i == 0) {
      object_count = program.ObjectCount();
      routine_count = engine::Routines::Count();
    }
    EXPECT_EQ(program.ObjectCount(), object_count) << i;
    EXPECT_EQ(engine::Routines::Count(), routine_count) << i;
  }
}

TEST_F(StartJourney, AnInterruptedDownloadContinuesWithTheMissingFiles) {
  ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("CommonPopup"); }));
  patch_server.TakeRequests();  // forgets earlier requests
  program.Tap("CommonPopup/btn_1_ok");
  const auto downloaded_file_count = [] { return VeltraneApp::PatchManager()->ProgressInfo().downloadedFileCount; };
  ASSERT_TRUE(program.WaitUntil([&] { return downloaded_file_count() >= 5; }));
  const int downloaded = downloaded_file_count(), total = VeltraneApp::PatchManager()->ProgressInfo().totalFileCount;
  ASSERT_LT(downloaded, total);
  program.End();
  program.Start();
  ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("CommonPopup"); }));
  patch_server.TakeRequests();  // forgets earlier requests
  ASSERT_TRUE(GetToStartPrompt());
  EXPECT_EQ(static_cast<int>(patch_server.TakeRequests().size()), total - downloaded);
}

TEST_F(StartJourney, ContentPublishedWhileTheGameAsksToDownloadReplacesTheOldContent) {
  // The version file leads the game to a second server with a copy of the content.
  const tests::TemporaryFolder published;
  for (const auto& entry : std::filesystem::directory_iterator(tests::PatchFolder()))
    std::filesystem::create_symlink(entry.path(), published.At(entry.path().filename().string()));
  backend::PatchServer other_server(published.At(""));
  patch_server.SetVersionFile(
      fmt::format(R"({{"dev": {{"android": {{"1": {{"patch_url": "{}", "server": "{{server}}"}}}}}}}})",
          other_server.PatchAddress()));
  program.WriteInvalidFile("assetbundle/assets/bundles/unlisted_ab");  // creates a file that is not part of the content
  ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("CommonPopup"); }));

  // The game has already loaded the old header. Now a newer one is published.
  PatchHeader header = *VeltraneApp::PatchManager()->PatchHader();
  header.svn_rev = "newer";
  std::filesystem::remove(published.At(AssetBundleManager::PATCH_HEADER_FN));
  published.Write(AssetBundleManager::PATCH_HEADER_FN, engine::ToJson(header));
  other_server.SimulateTrouble("fail _ab 3");  // the first three downloads of bundles fail
  ASSERT_TRUE(GetToStartPrompt());
  EXPECT_NE(program.Text("versionText").find("newer"), std::string::npos) << program.Text("versionText");
  const std::string folder = engine::Device::data_folder + "/assetbundle/assets/bundles";
  EXPECT_TRUE(std::filesystem::exists(folder + "/scene_ab"));
  EXPECT_FALSE(std::filesystem::exists(folder + "/unlisted_ab"));
}

TEST_F(StartJourney, DamagedContentIsDownloadedAgain) {
  ASSERT_TRUE(GetToStartPrompt());
  for (const char* bundle : {"table/_ab", "bundles/scene_ab"}) {
    program.End();
    program.WriteInvalidFile(std::string("assetbundle/assets/") + bundle);
    program.Start();
    program.WaitUntil([&] { return program.Shows("SystemPopup") || program.Shows("TouchStartText"); });
    // The game only notices that a scene is damaged when it loads the scene.
    if (!program.Shows("SystemPopup")) SceneChangeManager::Instance().LoadScene("LobbyScene");
    ASSERT_TRUE(player.Tap("SystemPopup/OkBtn")) << bundle;
    ASSERT_TRUE(GetToStartPrompt()) << bundle;
  }
}

TEST_F(StartJourney, TheGameStartsAfterARestartDuringADownload) {
  for (int frames = 1; frames < 12; ++frames) {
    ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("CommonPopup"); })) << frames;
    program.Tap("CommonPopup/btn_1_ok");
    tests::RunFrames(frames, 0.01f);
    VeltraneApp::Instance().RebootApp();
    tests::RunFrames(20);
    if (program.Shows("TouchStartText")) break;  // the download was complete
  }
  EXPECT_TRUE(GetToStartPrompt());
}

TEST_F(StartJourney, EscapeClosesOnePopupOrPageAtATime) {
  ASSERT_TRUE(GetToStartPrompt());
  SceneObject& page = SceneObject::Root().AddChild("page");
  page.Add<PageUI>();
  CommonPopup::ShowCommonPopup("", "question");
  std::vector<int> closed_popups;
  for (int i = 1; i <= 2; ++i)
    SystemPopup::ShowPopup("notice", {&page, [&closed_popups, i] { closed_popups.push_back(i); }});
  const auto press_escape = [] {
    engine::Input::KeyDown(engine::Key::Escape);
    tests::RunFrames(1);
    engine::Input::KeyUp(engine::Key::Escape);
    tests::RunFrames(9);
  };
  press_escape();
  EXPECT_EQ(closed_popups, std::vector({2}));
  press_escape();
  EXPECT_EQ(closed_popups, std::vector({2, 1}));
  EXPECT_TRUE(program.Shows("CommonPopup"));
  press_escape();
  EXPECT_FALSE(program.Shows("CommonPopup"));
  EXPECT_EQ(PageUI::Top().get(), page.Get<PageUI>());
  press_escape();
  EXPECT_NE(PageUI::Top().get(), page.Get<PageUI>());
  page.Destroy();
}
