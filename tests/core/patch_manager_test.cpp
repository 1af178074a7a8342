// Tests of PatchManager. It downloads from a backend::PatchServer that the tests start on the same machine.
#include "core/patch_manager.h"

#include <set>

#include <fmt/format.h>

#include "backend/patch/patch_server.h"
#include "core/asset_bundle_manager.h"
#include "core/device_config_manager.h"
#include "core/system_def.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/graphics.h"
#include "engine/phases.h"
#include "tests/content.h"
#include "tests/support.h"
#include "tests/wait_until.h"

using engine::Device, engine::PackBundle;

struct PatchRoutineOwner : Component {};
COMPONENT(PatchRoutineOwner, Component) {}

// A patch server with three bundles, and an empty device.
struct PatchTest : testing::Test {
  static constexpr const char *Table = "assets/table/card_ab", *Pictures = "assets/bundles/picture_ab",
                              *Sounds = "assets/bundles/sound_ab";
  const tests::TemporaryFolder published;
  std::optional<tests::TemporaryFolder> device{std::in_place};
  const tests::Scene scene;
  const Ref<Component> previous_routine_owner =
      std::exchange(SystemDef::monoCoroutineExcute, &scene->Add<PatchRoutineOwner>());
  const std::string previous_data_folder = std::exchange(Device::data_folder, device->At(""));
  PatchHeader header;
  std::optional<backend::PatchServer> server;
  std::shared_ptr<PatchManager> patches = PatchManager::Create(*SystemDef::monoCoroutineExcute);

  PatchTest() {
    Publish(Table, "cards");
    Publish(Pictures, "pictures");
    Publish(Sounds, "sounds");
    PublishManifest();
    PublishHeader();
    server.emplace(published.At(""));
  }
  ~PatchTest() override {
    AssetBundleManager::Instance().Core.Clear();
    AssetBundleManager::Instance().Core.BundleManifest = nullptr;
    Device::data_folder = previous_data_folder;
    SystemDef::monoCoroutineExcute = previous_routine_owner;
  }

  void PublishFile(const std::string& name, const std::string& bytes) {
    Withdraw(name);
    published.Write(name, bytes);
    const std::uint32_t crc = engine::Bundle::Crc(bytes);
    header.AddPatch(Patch::Create(name, fmt::format("{:032x}", crc), crc, static_cast<std::int64_t>(bytes.size())));
  }
  void Publish(const std::string& name, const std::string& text) {
    PublishFile(name, PackBundle(name, {{"Assets/Any.txt", text}}));
  }
  void PublishManifest() {  // lists the same bundles as the header
    engine::BundleManifest manifest;
    for (const Patch& patch : header.patch_list) manifest.bundles.push_back({patch.bundle_name, {}});
    const std::string bytes =
        PackBundle("manifest", {{std::string(engine::BundleManifest::AssetPath), engine::ToJson(manifest)}});
    published.Write("manifest", bytes);
    header.patch_manifest = PatchManifest::Create("manifest", engine::Bundle::Crc(bytes));
  }
  void Withdraw(const std::string& name) {
    std::filesystem::remove(published.At(name));
    std::erase_if(header.patch_list, [&](const Patch& patch) { return patch.bundle_name == name; });
  }
  void PublishHeader() { published.Write(AssetBundleManager::PATCH_HEADER_FN, engine::ToJson(header)); }

  // Restarts the patch manager as if the application had been killed.
  void KillAndStart() {
    // When the old manager is stopped, it deletes its unfinished downloads. When an application is killed, they remain.
    // So the new manager gets a copy of the files, which is made before the old manager is stopped.
    std::optional<tests::TemporaryFolder> copy(std::in_place);
    std::filesystem::copy(device->At(""), copy->At(""), std::filesystem::copy_options::recursive);
    SystemDef::monoCoroutineExcute->StopRoutines();
    patches = nullptr;
    Device::data_folder = copy->At("");
    std::swap(device, copy);
    AssetBundleManager::Instance().Core.Clear();
    patches = PatchManager::Create(*SystemDef::monoCoroutineExcute);
  }

  // Waits for the server's answers without running frames. Frames would advance the engine's clock, and on a slow
  // machine, the requests would time out before the server has answered.
  static void AwaitAnswers() {
    while (engine::HasRunningTransfers()) engine::RunTransfers(20);
  }

  // Runs frames of `frame_duration` seconds until `condition` holds. If `frame_duration` is above 0, waits for all
  // answers of the server before each frame. While the server is stalled and never answers, `frame_duration` must be 0.
  static bool WaitUntil(const std::function<bool()>& condition, float frame_duration = 0) {
    return tests::WaitUntil(condition, [frame_duration] {
      if (frame_duration > 0) AwaitAnswers();
      tests::RunFrames(1, frame_duration);
    });
  }

  // Makes a request, runs frames until its result is reported, and returns the result. Checks that it is reported only
  // once. Before each frame, waits for all answers of the server. While the server is stalled, `frame_duration` must be
  // StalledFrameDuration, which prevents this wait, so that the request times out.
  template <class Request>
  std::string ResultOf(Request request, float frame_duration = 0.01f) {
    std::string result;
    int times = 0;
    request([&](std::string reported) {
      result = reported;
      ++times;
    });
    EXPECT_EQ(times, 0);
    for (int frames = 0; times == 0 && frames < 20'000; ++frames) {
      if (frame_duration < StalledFrameDuration) AwaitAnswers();
      tests::RunFrames(1, frame_duration);
    }
    tests::RunFrames(10, frame_duration);
    EXPECT_EQ(times, 1);
    return result;
  }
  static constexpr float StalledFrameDuration = 0.1f;  // seconds

  std::string AskForHeader(float frame_duration = 0.01f) {
    const auto request = [this](auto report) {
      patches->Donwload_NewPatchHeader_Async(
          server->PatchAddress(), "dev", {&*patches, [report](bool success, WEB_REQUEST_ERROR error) {
        report(fmt::format("{} {}", success, error.responseCode));
      }});
    };
    return ResultOf(request, frame_duration);
  }
  std::string Download(const List<Patch>& list, bool open = true, float frame_duration = 0.01f) {
    const auto request = [&](auto report) {
      patches->Download_AssetBundle_Async(
          list, open, {&*patches, [report](bool good) { report(good ? "all" : "not all"); }});
      EXPECT_EQ(patches->ProgressInfo().totalProgress, 0) << "must not show the previous download";
    };
    return ResultOf(request, frame_duration);
  }
  std::string Needed() const {
    std::string names;
    for (const Patch& patch : patches->GetNeedDownloadInfo_All().PatchList) names += patch.bundle_name + " ";
    return names;
  }
  // Counts the requests for paths that end with `name`. Requests before the last call don't count.
  int CountNewRequests(const std::string& name) {
    int times = 0;
    for (const std::string& path : server->TakeRequests()) times += path.ends_with(name);
    return times;
  }
};

TEST_F(PatchTest, OnlyMissingAndChangedBundlesAreDownloaded) {
  EXPECT_EQ(AskForHeader(), "true 200");
  EXPECT_EQ(Needed(), fmt::format("{} {} {} ", Table, Pictures, Sounds));
  EXPECT_FALSE(patches->IsDownloadCompleted_ByPatchGroupName("Assets/Table/"));
  const Need_DownloadPatch_Result all = patches->GetNeedDownloadInfo_All();
  EXPECT_EQ(Download(all.PatchList), "all");
  EXPECT_EQ(patches->ProgressInfo().downloadedByte, all.PatchListSizeOfBytes);
  EXPECT_EQ(patches->ProgressInfo().totalProgress, 1);
  EXPECT_EQ(AssetBundleManager::Instance().Core.LoadedAssetBundles.size(), 3);
  EXPECT_EQ(Needed(), "");

  KillAndStart();
  Publish(Sounds, "other sounds");
  // The hashes on the server and on the device differ only in upper and lower case, so the bundle has not changed.
  header.patch_list[0].hash = fmt::format("{:0>32}", "ABCDEF");
  patches->OldPatchHeader->patch_list[0].hash = fmt::format("{:0>32}", "abcdef");
  PublishHeader();
  AskForHeader();
  EXPECT_EQ(Needed(), std::string(Sounds) + " ");
  std::filesystem::remove(device->At("assetbundle/") + Pictures);
  EXPECT_EQ(Needed(), fmt::format("{} {} ", Pictures, Sounds));
  EXPECT_TRUE(patches->IsDownloadCompleted_ByPatchGroupName("assets/table/"));
  EXPECT_EQ(Download(patches->GetNeedDownloadInfo_All().PatchList, /*open=*/false), "all");
  EXPECT_TRUE(AssetBundleManager::Instance().Core.LoadedAssetBundles.empty());
  EXPECT_EQ(Download({}), "all");
  EXPECT_EQ(patches->ProgressInfo().totalProgress, 1);
}

TEST_F(PatchTest, ARestartedDownloadContinuesWithTheMissingBundles) {
  AskForHeader();
  server->SimulateTrouble(fmt::format("stall {}", Sounds));
  bool reported = false;
  patches->Download_AssetBundle_Async(
      patches->GetNeedDownloadInfo_All().PatchList, true, {&*patches, [&](bool) { reported = true; }});
  EXPECT_THROW(patches->Download_AssetBundle_Async({}, true, {}), std::logic_error);
  ASSERT_TRUE(WaitUntil([&] { return patches->ProgressInfo().downloadedFileCount == 2; }));
  ASSERT_TRUE(WaitUntil([&] { return patches->ProgressInfo().progress > 0; }));
  KillAndStart();
  EXPECT_FALSE(reported);
  server->SimulateTrouble("none");
  server->TakeRequests();
  AskForHeader();
  EXPECT_EQ(Needed(), std::string(Sounds) + " ");
  EXPECT_EQ(Download(patches->GetNeedDownloadInfo_All().PatchList), "all");
  EXPECT_EQ(CountNewRequests("_ab"), 1);
  EXPECT_EQ(engine::ReadFile(device->At("assetbundle/") + Sounds), engine::ReadFile(published.At(Sounds)));
}

TEST_F(PatchTest, ServerErrorsAreReportedForHeadersAndRetriedForBundles) {
  for (const std::string kind : {"fail", "stall", "cut", "corrupt"}) {
    const float frame_duration = kind == "stall" ? StalledFrameDuration : 0.01f;
    for (const char* file : {AssetBundleManager::PATCH_HEADER_FN, "manifest"}) {
      server->SimulateTrouble(fmt::format("{} {}", kind, file));
      EXPECT_TRUE(AskForHeader(frame_duration).starts_with("false")) << kind << " " << file;
      EXPECT_EQ(patches->NewPatchHeader, nullptr);
      server->SimulateTrouble("none");
    }
    EXPECT_EQ(AskForHeader(), "true 200");
    server->SimulateTrouble(fmt::format("{} {} 2", kind, Pictures));
    EXPECT_EQ(Download(header.patch_list, true, frame_duration), "all") << kind;
    EXPECT_GE(CountNewRequests(Pictures), 3) << kind;
    EXPECT_EQ(engine::ReadFile(device->At("assetbundle/") + Pictures), engine::ReadFile(published.At(Pictures)));
    patches->Prepare_Patch();  // sets NewPatchHeader to null, which the next iteration expects
  }
  server.reset();
  server.emplace(published.At("nowhere"));
  EXPECT_EQ(AskForHeader(), "false 404");
}

TEST_F(PatchTest, WriteErrorsAreReportedAndTheDownloadIsRepeated) {
  // Creates a folder with the name of the download's temporary file, so that the file can't be written. Returns the
  // folder's path.
  const auto block_writing = [this](const std::string& file) {
    const std::string folder = device->At("assetbundle/") + file + ".part";
    std::filesystem::create_directories(folder);
    return folder;
  };
  const std::string manifest_blocker = block_writing("manifest");
  std::optional<bool> write_failed;
  patches->Donwload_NewPatchHeader_Async(server->PatchAddress(), "dev",
      {&*patches, [&](bool, WEB_REQUEST_ERROR error) { write_failed = error.write_failed; }});
  ASSERT_TRUE(WaitUntil([&] { return write_failed.has_value(); }, 0.01f));
  EXPECT_EQ(write_failed, true);

  std::filesystem::remove(manifest_blocker);
  EXPECT_EQ(AskForHeader(), "true 200");
  const std::string pictures_blocker = block_writing(Pictures);
  bool done = false;
  patches->Download_AssetBundle_Async(header.patch_list, true, {&*patches, [&](bool good) { done = good; }});
  EXPECT_TRUE(WaitUntil([&] { return patches->ProgressInfo().writeFailed; }, 0.01f));
  std::filesystem::remove(pictures_blocker);
  EXPECT_TRUE(WaitUntil([&] { return done; }, 0.01f));
  EXPECT_FALSE(patches->ProgressInfo().writeFailed);

  // If the device already has the current manifest, it doesn't matter that the manifest can't be written.
  block_writing("manifest");
  EXPECT_TRUE(AskForHeader().starts_with("true"));
  Publish("assets/bundles/map_ab", "maps");
  PublishManifest();
  PublishHeader();
  EXPECT_TRUE(AskForHeader().starts_with("false")) << "must not use an outdated manifest";
}

TEST_F(PatchTest, RetriesSlowDownAfterTheSecondFailure) {
  AskForHeader();
  server->SimulateTrouble("fail _ab 4");
  const double start = engine::Clock::now;
  EXPECT_EQ(Download(header.patch_list), "all");
  EXPECT_NEAR(engine::Clock::now - start, 0.1 + 0.1 + 1 + 1, 0.5);
}

TEST_F(PatchTest, ADownloadGoesOnWithTheContentThatIsPublishedMeanwhile) {
  const std::string maps = "assets/bundles/map_ab";
  AskForHeader();
  server->SimulateTrouble(fmt::format("fail {}", Pictures));
  std::optional<bool> result;
  patches->Download_AssetBundle_Async(header.patch_list, true, {&*patches, [&](bool good) { result = good; }});
  const PatchProgressInfo& progress = patches->ProgressInfo();
  ASSERT_TRUE(WaitUntil([&] { return progress.downloadedFileCount == 1; }, 0.01f));

  // The new bundles are published first. Until the new header follows, the client gets the old header again.
  Publish(Table, "other cards");
  Publish(Pictures, "other pictures");
  Publish(maps, "maps");
  Withdraw(Sounds);
  server->SimulateTrouble("none");
  server->TakeRequests();
  int header_count = 0;
  ASSERT_TRUE(
      WaitUntil([&] { return (header_count += CountNewRequests(AssetBundleManager::PATCH_HEADER_FN)) >= 2; }, 0.01f));
  EXPECT_EQ(progress.downloadedFileCount, 1);
  PublishManifest();
  PublishHeader();
  ASSERT_TRUE(WaitUntil([&] { return result.has_value(); }, 0.01f));
  EXPECT_EQ(result, true);
  EXPECT_EQ(Needed(), "");
  for (const std::string& name : {std::string(Table), std::string(Pictures), maps})
    EXPECT_EQ(engine::ReadFile(device->At("assetbundle/") + name), engine::ReadFile(published.At(name))) << name;
  const Ref<engine::Bundle> opened = AssetBundleManager::Instance().Core.LoadedAssetBundles.at(Table);
  EXPECT_EQ(opened->Load("Assets/Any.txt", engine::AssetKind::Text)->bytes, "other cards");
  EXPECT_EQ(progress.downloadedFileCount, 4) << "the old and the new cards, the pictures and the maps";
  EXPECT_EQ(progress.totalFileCount, 4);
  EXPECT_EQ(progress.downloadedByte, progress.totalByte);
}

TEST_F(PatchTest, OnlyBundlesThatTheServerNoLongerListsAreDeleted) {
  const auto files = [this] {
    std::set<std::string> names;
    for (const auto& file : std::filesystem::recursive_directory_iterator(device->At("assetbundle")))
      if (file.is_regular_file()) names.insert(file.path().lexically_relative(device->At("assetbundle")));
    return names;
  };
  const auto files_after_deletion = [&] {
    patches->DeleteUnlistedBundles();
    return files();
  };
  AskForHeader();
  Download(header.patch_list);
  const std::set<std::string> all{Table, Pictures, Sounds, "manifest"};
  EXPECT_EQ(files_after_deletion(), all);

  Withdraw(Sounds);
  PublishHeader();
  AskForHeader();
  EXPECT_EQ(files_after_deletion(), all) << "the sounds must not be deleted, since the manifest still lists them";

  Publish(Pictures, "other pictures");
  PublishManifest();
  PublishHeader();
  patches->Prepare_Patch();
  EXPECT_EQ(files_after_deletion(), all) << "nothing may be deleted before the client has received the new header";
  PatchHeader::Delete();  // the device forgets which bundles it has, but keeps their files
  patches->Prepare_Patch();
  AskForHeader();
  EXPECT_EQ(files_after_deletion(), all) << "nothing may be deleted before all needed bundles are downloaded";
  Download(patches->GetNeedDownloadInfo_All().PatchList);
  EXPECT_EQ(files_after_deletion(), (std::set<std::string>{Table, Pictures, "manifest"}));
  EXPECT_EQ(Needed(), "");
}

TEST_F(PatchTest, ABundleThatCannotBeOpenedIsReportedAndStaysNeeded) {
  PublishFile(Pictures, "no bundle");
  PublishHeader();
  AskForHeader();
  EXPECT_EQ(Download(header.patch_list), "not all");
  EXPECT_EQ(Needed(), std::string(Pictures) + " ");
  KillAndStart();
  AskForHeader();
  EXPECT_EQ(Needed(), std::string(Pictures) + " ");
}

TEST_F(PatchTest, ABundleDamagedOnTheDeviceIsDownloadedAgain) {
  AskForHeader();
  Download(header.patch_list, /*open=*/false);
  AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
  device->Write(std::string("assetbundle/") + Pictures, "damaged");
  device->Write(std::string("assetbundle/") + Sounds, "damaged");
  EXPECT_EQ(Needed(), "");
  EXPECT_FALSE(core.LoadBundle_WithAllDependencies(Pictures));
  EXPECT_EQ(Needed(), std::string(Pictures) + " ");
  engine::Routines::Start(core.LoadBundle_WithAllDependencies_Async(Sounds), &*patches);
  tests::RunFrames(5);
  EXPECT_EQ(Needed(), fmt::format("{} {} ", Pictures, Sounds));
  EXPECT_EQ(Download(patches->GetNeedDownloadInfo_All().PatchList), "all");
  EXPECT_EQ(Needed(), "");
}

TEST_F(PatchTest, BundleNamesThatLeadOutOfTheFolderAreRefused) {
  const std::vector<std::string> names{
      "../evil", "/tmp/evil", "a/../../evil", "a\\evil", "C:evil", "a//evil", "./evil", ""};
  for (const std::string& name : names) header.patch_list.push_back({{name, 1}, "1", 1, "assets/table/"});
  PublishHeader();
  EXPECT_EQ(AskForHeader(), "true 200");
  EXPECT_EQ(patches->NewPatchHeader->patch_list.size(), 3);
  for (const std::string& name : names) {
    header.patch_manifest->bundle_name = name;
    PublishHeader();
    EXPECT_EQ(AskForHeader(), "false 0") << name;
  }
  header.patch_manifest.reset();
  PublishHeader();
  EXPECT_EQ(AskForHeader(), "false 0");
}

TEST_F(PatchTest, WithoutHeadersNothingIsDownloaded) {
  EXPECT_EQ(Needed(), "");
  EXPECT_TRUE(patches->IsDownloadCompleted_ByPatchGroupName("assets/table/"));
  EXPECT_EQ(patches->FindPatch_InNewPatchHeader(Table), nullptr);
  EXPECT_EQ(Download(header.patch_list), "not all");

  DeviceConfigManager::Instance().SetString(PatchHeader::CONFIG_KEY, "{damaged");
  patches->Prepare_Patch();
  EXPECT_TRUE(patches->OldPatchHeader->patch_list.empty());
  PatchHeader::Delete();
  EXPECT_TRUE(PatchHeader::Load()->patch_list.empty());
}

TEST_F(PatchTest, TheDisplayCodeIsMadeFromTheNameAndTheCrc) {
  // The code contains the first and the last character of the bundle's group "assets/table/", the second and the third
  // character of the bundle's name, and the CRC.
  EXPECT_EQ(Patch::Create("assets/table/assetpathdatabase_ab", "1", 42, 1).GetDisplayText_ForPatchDownload(), "a/ss42");
}

TEST_F(PatchTest, ThePanelShowsTheProgressOfTheDownload) {
  const engine::AssetRef stored = engine::Resources::Load("UI/DownloadUI", engine::AssetKind::Template);
  SceneObject& panel = stored->AsTemplate().Instantiate(*scene);
  const auto text = [&](const char* path) { return std::string(panel.Find(path)->Get<Label>()->text); };
  tests::RunFrames(1);
  EXPECT_EQ(text("Guage/Text"), "0%");

  PublishFile(Table, std::string(201, 'a'));  // "stall" sends only the first half, 100 bytes
  PublishHeader();
  AskForHeader();
  server->SimulateTrouble("stall _ab");
  patches->Download_AssetBundle_Async({header.patch_list.back()}, /*open_bundles=*/false, {});
  ASSERT_TRUE(WaitUntil([&] { return patches->ProgressInfo().progress > 0; }));
  tests::RunFrames(1, 0.001f);
  EXPECT_EQ(text("Guage/Text"), "49%");
  EXPECT_NEAR(panel.Find("Guage/Bar")->Get<Picture>()->fill, 100 / 201.f, 0.005f);
  panel.SetActive(false);
  panel.SetActive(true);
  std::string dots;
  for (int second = 0; second < 5; ++second) {
    tests::RunFrames(10, 0.11f);
    dots += text("Doing/Points") + " ";
  }
  EXPECT_EQ(dots, ". .. ...  . ");
}

TEST_F(PatchTest, ThePackedContentCanBeDownloaded) {
  server.reset();
  server.emplace(tests::PatchFolder());
  EXPECT_EQ(AskForHeader(), "true 200");
  EXPECT_EQ(Download(patches->GetNeedDownloadInfo_All().PatchList), "all");
  AssetBundleManager::Instance().Core.SetupPreBuiltAssetPathData();
  EXPECT_TRUE(engine::FindAsset("PREFAB_CONST_DATA", engine::AssetKind::Text));
}
