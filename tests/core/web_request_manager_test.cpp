#include "core/web_request_manager.h"

#include <fmt/format.h>

#include "core/system_def.h"
#include "engine/device.h"
#include "engine/files.h"
#include "tests/loopback_server.h"
#include "tests/support.h"
#include "tests/wait_until.h"

using tests::LoopbackServer;

struct RequestRoutineOwner : Component {};
COMPONENT(RequestRoutineOwner, Component) {}

TEST(WebRequestManager, EachRequestReportsOnce) {
  // The server answers a request such as "GET /404" with the status 404.
  const LoopbackServer server([](int connection) {
    const std::string request = LoopbackServer::Read(connection, "\r\n\r\n");
    LoopbackServer::Reply(connection, request.substr(5, 3) + " Any", "body");
  });
  const tests::Scene scene;
  const Ref<Component> previous_routine_owner =
      std::exchange(SystemDef::monoCoroutineExcute, &scene->Add<RequestRoutineOwner>());
  const std::string folder = engine::Device::data_folder + "/assetbundle";
  std::string results;
  int reports = 0;
  const WebRequestManager::OnGetMethod_Result on_result{&*scene, [&](WEB_REQUEST_ERROR error, std::string body) {
    results += fmt::format("{} {} {}; ", error.responseCode, error.success, body);
    ++reports;
  }};
  const auto wait_for_reports = [&](int total) {
    EXPECT_TRUE(tests::WaitUntil([&] { return reports >= total; }, [] { tests::RunFrames(1, 0); }));
    return std::exchange(results, "");
  };
  WebRequestManager::SendGet(server.Address("/200"), on_result);
  EXPECT_EQ(results, "");
  EXPECT_EQ(wait_for_reports(1), "200 true body; ");
  WebRequestManager::SendGet(server.Address("/404"), on_result);
  EXPECT_EQ(wait_for_reports(2), "404 false ; ");

  float progress = 0;
  const Action<float> on_progress{&*scene, [&](float value) { progress = value; }};
  const WebRequestManager::OnDownload_AssetBundle_Result on_download_end{&*scene, [&](WEB_REQUEST_ERROR error) {
    EXPECT_EQ(std::exchange(progress, 0.f), 1) << "a download ends with the progress 1, even if it has failed";
    results += std::to_string(error.responseCode) + "; ";
    ++reports;
  }};
  for (const char* path : {"/200", "/500"})
    WebRequestManager::Download_AssetBundle(
        server.Address(path), /*crc=*/0, folder + path, on_progress, on_download_end);
  const std::string both = wait_for_reports(4);
  EXPECT_TRUE(both == "200; 500; " || both == "500; 200; ") << both;
  EXPECT_EQ(engine::ReadFile(folder + "/200"), "body");
  EXPECT_FALSE(engine::ReadFile(folder + "/500"));
  SystemDef::monoCoroutineExcute = previous_routine_owner;
}
