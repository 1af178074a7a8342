#include "backend/patch/patch_server.h"

#include <gtest/gtest.h>
#include <httplib.h>

#include "tests/content.h"

TEST(PatchServer, ServesItsFolderAndObeysControlRequests) {
  const tests::TemporaryFolder folder;
  folder.Write("content/assets/one_ab", "one");
  folder.Write("secret", "secret");
  backend::PatchServer server(folder.At("content"));
  const std::string address = server.PatchAddress();
  const std::string server_url = address.substr(0, address.find('/', std::string_view("http://").size()));
  const int used_port = std::stoi(server_url.substr(server_url.rfind(':') + 1));
  EXPECT_THROW(backend::PatchServer(folder.At("content"), used_port), std::runtime_error);
  httplib::Client client(server_url);
  client.set_read_timeout(std::chrono::minutes(3));  // enough time for a very busy machine
  const auto get = [&](const std::string& path) {
    const httplib::Result result = client.Get("/veltrane/Patchs/" + path);
    return !result ? "nothing" : result->status == 200 ? result->body : std::to_string(result->status);
  };
  EXPECT_EQ(get("android/assets/one_ab"), "one");
  EXPECT_EQ(get("ios/assets/one_ab"), "one");
  for (const char* path : {"android/../secret", "android/%2e%2e/secret", "android//etc/passwd", "android/assets",
           "android/", "other/assets/one_ab", "assets/one_ab"})
    EXPECT_EQ(get(path), "404") << path;

  server.SetGameServer("10.0.0.1:5000");
  EXPECT_NE(get("PatchURL.json").find("\"patch_url\": \"" + address + "\", \"server\": \"10.0.0.1:5000\""),
      std::string::npos);

  const auto post = [&](const char* path, const char* text) { return client.Post(path, text, "text/plain")->status; };
  // Replaces the text of PatchURL.json, in which {server} stands for the game server's address.
  EXPECT_EQ(post("/control/version_file", "{server}!"), 200);
  EXPECT_EQ(get("PatchURL.json"), "10.0.0.1:5000!");
  EXPECT_EQ(post("/control/trouble", "fail one_ab 1"), 200);  // the next download of one_ab fails
  EXPECT_EQ(get("PatchURL.json"), "10.0.0.1:5000!");
  EXPECT_EQ(get("android/assets/one_ab"), "503");
  EXPECT_EQ(get("android/assets/one_ab"), "one");
  EXPECT_EQ(post("/control/trouble", "explode"), 400);
  EXPECT_EQ(post("/control/other", ""), 404);
}
