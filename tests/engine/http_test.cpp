#include "engine/http.h"

#include <filesystem>

#include "engine/device.h"
#include "engine/files.h"
#include "tests/loopback_server.h"
#include "tests/support.h"
#include "tests/wait_until.h"

using engine::Device, engine::HttpRequest, engine::ReadFile, tests::LoopbackServer;

// Starts a local server. If the path of a request is a number, such as /404, the server answers with this status. All
// other paths, such as /cut, have special replies, which are defined below.
struct HttpTest : testing::Test {
  const std::string large_body = std::string(3'000'000, 'f');
  const std::string file = Device::data_folder + "/new/folder/film";
  LoopbackServer server{[this](int connection) {
    const std::string request = LoopbackServer::Read(connection, "\r\n\r\n");
    const std::string path = request.substr(4, request.find(' ', 4) - 4);
    if (path == "/silent")
      LoopbackServer::Read(connection, "never");  // waits for a text that never comes, until the client gives up
    else if (path == "/large")
      LoopbackServer::Reply(connection, "200 OK", large_body);
    else if (path == "/cut")
      LoopbackServer::Write(connection, "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 100\r\n\r\nhalf");
    else if (path == "/moved")
      LoopbackServer::Reply(connection, "302 Found", "", "Location: /200\r\n");
    else if (path == "/elsewhere")
      LoopbackServer::Reply(connection, "302 Found", "", "Location: file:///etc/passwd\r\n");
    else
      LoopbackServer::Reply(connection, path.substr(1) + " Any", "body");
  }};
  // Runs frames until the request is done, and returns their number.
  static int RunUntilDone(const HttpRequest& request, float elapsed = 0) {
    int frames = 0;
    EXPECT_TRUE(tests::WaitUntil([&] { return request.done(); }, [&] {
      tests::RunFrames(1, elapsed);
      ++frames;
    }));
    return frames;
  }
  void TearDown() override { std::filesystem::remove_all(Device::data_folder + "/new"); }
};

TEST_F(HttpTest, RequestsReportStatusAndError) {
  struct Case {
    const char* path;
    int status;
    bool succeeded;
  };
  for (const auto& [path, status, succeeded] :
      {Case{"/200", 200, true}, Case{"/201", 201, true}, Case{"/404", 404, false}, Case{"/500", 500, false},
          Case{"/moved", 200, true}, Case{"/cut", 0, false}, Case{"/elsewhere", 0, false}}) {
    const HttpRequest request(server.Address(path), {.timeout = 20});
    RunUntilDone(request);
    EXPECT_EQ(request.status(), status) << path;
    EXPECT_EQ(request.succeeded(), succeeded) << path;
    EXPECT_EQ(request.error().empty(), succeeded) << path;
    if (succeeded) EXPECT_EQ(request.body(), "body");
  }
  for (const char* address : {"file:///etc/passwd", "http://127.0.0.1:1/", "", "ftp://127.0.0.1/"}) {
    const HttpRequest request(address, {.timeout = 20});
    RunUntilDone(request);
    EXPECT_EQ(request.status(), 0) << address;
    EXPECT_NE(request.error(), "") << address;
  }
}

TEST_F(HttpTest, AReplyThatIsTooLongFails) {
  for (const std::string& target_file : {std::string(), file})
    for (const int spare_bytes : {0, -1}) {
      const HttpRequest request(
          server.Address("/large"), {.timeout = 20,
                                        .file = target_file,
                                        .max_bytes = static_cast<std::int64_t>(large_body.size()) + spare_bytes});
      RunUntilDone(request);
      EXPECT_EQ(request.succeeded(), spare_bytes == 0) << target_file;
      EXPECT_LE(request.body().size(), large_body.size());
      EXPECT_FALSE(request.write_failed());
    }
}

TEST_F(HttpTest, TheTimeOutFollowsTheEnginesClock) {
  const HttpRequest request(server.Address("/silent"), {.timeout = 5});
  EXPECT_NEAR(RunUntilDone(request, 0.1f), 50, 1);
  EXPECT_EQ(request.status(), 0);
  EXPECT_NE(request.error(), "");
}

TEST_F(HttpTest, AFileAppearsWhenItsDownloadIsComplete) {
  {
    const HttpRequest request(server.Address("/large"), {.file = file});
    float progress = 0;
    while (!request.done()) {
      EXPECT_GE(request.progress(), progress);
      progress = request.progress();
      EXPECT_FALSE(ReadFile(file));
      tests::RunFrames(1, 0);
    }
    EXPECT_EQ(request.status(), 200);
    EXPECT_EQ(request.progress(), 1);
    EXPECT_TRUE(ReadFile(file) == large_body);
  }
  // A download that fails or is cancelled doesn't change the existing file, and leaves no other file in its folder.
  for (const char* path : {"/404", "/cut"}) RunUntilDone(HttpRequest(server.Address(path), {.file = file}));
  {
    const HttpRequest cancelled(server.Address("/large"), {.file = file});
  }
  EXPECT_TRUE(ReadFile(file) == large_body);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(Device::data_folder + "/new/folder"), {}), 1);

  const HttpRequest unwritable(server.Address("/large"), {.file = "/proc/none/film"});
  EXPECT_TRUE(unwritable.done());
  EXPECT_EQ(unwritable.status(), 0);
}
