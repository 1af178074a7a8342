#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "backend/patch/patch_server.h"
#include "core/patch_manager.h"
#include "engine/input.h"
#include "engine/scenes.h"
#include "tables/card_tables.h"
#include "tests/journeys/player.h"
#include "ui/common_popup.h"
#include "ui/page_ui.h"
#include "ui/system_popup.h"

struct StartJourney : testing::Test {
  backend::PatchServer server{tests::PackedFolder()};
  tests::Player player{server.VersionFileAddress()};
  tests::Program& program = player.program;

  bool GetsToPrompt() { return player.GetsToPrompt(); }
};

TEST_F(StartJourney, AnEmptyDeviceGetsItsContentAndAFullOneDoesNotAskAgain) {
  ASSERT_TRUE(program.Until([&] { return program.Shows("CommonPopup"); }));
  EXPECT_NE(program.Text("CommonPopup/Msg").find("mb"), std::string::npos);
  program.Tap("CommonPopup/CloseBtn");
  ASSERT_TRUE(program.Until([&] { return !program.Shows("CommonPopup"); }));
  ASSERT_TRUE(program.Until([&] { return program.Shows("CommonPopup"); })) << "nobody gets on without the content";
  ASSERT_TRUE(GetsToPrompt());
  EXPECT_FALSE(TBL::CARDDATA_TABLE::RowsRef().empty());

  program.End();
  server.TakeRequests();
  program.Start();
  ASSERT_TRUE(GetsToPrompt());
  EXPECT_EQ(server.TakeRequests().size(), 3u) << "the version file, the header and the manifest";
}

TEST_F(StartJourney, ALongFrameAtAnyMomentDoesNotStopTheStart) {
  for (int before = 0; before < 20; ++before) {
    tests::Frames(before, 0.05f);
    tests::Frames(1, 1);
    ASSERT_TRUE(GetsToPrompt()) << before;
    program.End();
    program.Start();
  }
}

TEST_F(StartJourney, EscapeDoesNoHarmAtAnyMoment) {
  for (int i = 0; i < 60 && !program.Shows("CommonPopup"); ++i) {
    engine::Input::KeyDown(engine::Key::Escape);
    engine::Input::KeyUp(engine::Key::Escape);
    tests::Frames(1, 0.05f);
  }
  EXPECT_TRUE(program.Shows("CommonPopup"));
}

TEST_F(StartJourney, TroubleAtTheServerIsToldAndCanBeTriedAgain) {
  for (const char* file : {"PatchURL.json", "patch_header.json"}) {
    server.SimulateTrouble(std::string("fail ") + file);
    ASSERT_TRUE(program.Until([&] { return program.Shows("CommonPopup"); })) << file;
    EXPECT_EQ(program.Text("CommonPopup/btn_1_ok"), "다시 시도");
    server.SimulateTrouble("none");
    program.Tap("CommonPopup/btn_1_ok");
  }
  EXPECT_TRUE(GetsToPrompt());
}

TEST_F(StartJourney, RestartsLeaveNothingBehind) {
  ASSERT_TRUE(GetsToPrompt());
  int objects = 0;
  size_t routines = 0;
  for (int i = 0; i < 20; ++i) {
    if (i % 3 == 1) SceneChangeManager::Instance().LoadScene("scene_empty");
    tests::Frames(i, 0.2f);  // restarts at another moment of the scene change each time
    VeltraneApp::Instance().RebootApp();
    ASSERT_TRUE(program.Until([] { return engine::Scenes::ActiveName() == "Login"; })) << i;
    tests::Frames(2 * i, 1 / 30.f);  // restarts again while it asks the patch server
    VeltraneApp::Instance().RebootApp();
    ASSERT_TRUE(GetsToPrompt()) << i;
    tests::Frames(30);
    if (i == 0) {
      objects = program.Objects();
      routines = engine::Routines::Count();
    }
    EXPECT_EQ(program.Objects(), objects) << i;
    EXPECT_EQ(engine::Routines::Count(), routines) << i;
  }
}

TEST_F(StartJourney, WhatHadArrivedBeforeTheEndIsNotFetchedAgain) {
  ASSERT_TRUE(program.Until([&] { return program.Shows("CommonPopup"); }));
  server.TakeRequests();
  program.Tap("CommonPopup/btn_1_ok");
  const auto arrived = [] { return VeltraneApp::PatchManager()->ProgressInfo().downloadedFileCount; };
  ASSERT_TRUE(program.Until([&] { return arrived() >= 5; }));
  const int before = arrived(), all = VeltraneApp::PatchManager()->ProgressInfo().totalFileCount;
  ASSERT_LT(before, all);
  program.End();
  program.Start();
  ASSERT_TRUE(program.Until([&] { return program.Shows("CommonPopup"); }));
  server.TakeRequests();
  ASSERT_TRUE(GetsToPrompt());
  EXPECT_EQ(static_cast<int>(server.TakeRequests().size()), all - before);
}

TEST_F(StartJourney, ContentThatWasDamagedOnTheDeviceIsFetchedAgain) {
  ASSERT_TRUE(GetsToPrompt());
  for (const char* bundle : {"table/_ab", "bundles/scene_ab"}) {
    program.End();
    program.Damage(std::string("assetbundle/assets/") + bundle);
    program.Start();
    program.Until([&] { return program.Shows("SystemPopup") || program.Shows("TouchStartText"); });
    if (!program.Shows("SystemPopup")) SceneChangeManager::Instance().LoadScene("LobbyScene");
    ASSERT_TRUE(player.Tap("SystemPopup/OkBtn")) << bundle;
    ASSERT_TRUE(GetsToPrompt()) << bundle;
  }
}

TEST_F(StartJourney, ARestartInTheMiddleOfADownloadStartsAfresh) {
  for (int frames = 1; frames < 12; ++frames) {
    ASSERT_TRUE(program.Until([&] { return program.Shows("CommonPopup"); })) << frames;
    program.Tap("CommonPopup/btn_1_ok");
    tests::Frames(frames, 0.01f);
    VeltraneApp::Instance().RebootApp();
    tests::Frames(20);
    if (program.Shows("TouchStartText")) break;  // the download was complete
  }
  EXPECT_TRUE(GetsToPrompt());
}

TEST_F(StartJourney, EscapeTakesOneThingAtATime) {
  ASSERT_TRUE(GetsToPrompt());
  SceneObject& page = SceneObject::Root().AddChild("page");
  page.Add<PageUI>();
  CommonPopup::ShowCommonPopup("", "question");
  int closed = 0;
  for (int i = 1; i <= 2; ++i) SystemPopup::ShowPopup("notice", {&page, [&closed, i] { closed = closed * 10 + i; }});
  const auto escape = [] {
    engine::Input::KeyDown(engine::Key::Escape);
    tests::Frames(1);
    engine::Input::KeyUp(engine::Key::Escape);
    tests::Frames(9);
  };
  escape();
  EXPECT_EQ(closed, 2);
  escape();
  EXPECT_EQ(closed, 21);
  EXPECT_TRUE(program.Shows("CommonPopup"));
  escape();
  EXPECT_FALSE(program.Shows("CommonPopup"));
  EXPECT_EQ(PageUI::Top().get(), page.Get<PageUI>());
  escape();
  EXPECT_NE(PageUI::Top().get(), page.Get<PageUI>());
  page.Destroy();
}
