#pragma once
#include <filesystem>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace httplib {
class Server;
struct Request;
struct Response;
}  // namespace httplib

namespace backend {

// The stand-in patch server. It listens on this machine alone, for as long as it lives:
//   GET  /veltrane/Patchs/PatchURL.json  which clients may run, and where their content and their game server are
//   GET  /veltrane/Patchs/PLATFORM/...   patch_header.json, and the bundles that it lists
//   POST /control/trouble                its body goes to Trouble
//   POST /control/version_file           its body goes to SetVersionFile
class PatchServer {
 public:
  // The folder is that of the packed content. Port 0 takes a free one; throws when another program has the port.
  explicit PatchServer(std::filesystem::path content, int port = 0);
  ~PatchServer();

  std::string PatchAddress() const;
  std::string VersionFileAddress() const { return PatchAddress() + "/PatchURL.json"; }

  // "KIND [FILE [TIMES]]": what goes wrong with the files whose path has that part ("/" is in each), and how often;
  // with all of them and until told otherwise, unless given. The kinds: fail (status 503), stall (half of the file
  // comes, then nothing), cut (half of it comes, then the connection ends) and corrupt (one byte is wrong).
  // "none" ends all trouble. Throws when it is none of these.
  void Trouble(const std::string& what);

  // In the text, {patch_url} stands for this server and {server} for the game server.
  void SetVersionFile(const std::string& text);
  void SetGameServer(const std::string& host_and_port);

  std::vector<std::string> TakeRequests();  // the paths that were asked for since the last call

 private:
  enum class Kind { Fail, Stall, Cut, Corrupt };
  struct OneTrouble {
    Kind kind;
    std::string file;
    int times = -1;  // below 0: always
  };

  void Serve(const httplib::Request& request, httplib::Response& response);
  void Control(const httplib::Request& request, httplib::Response& response);
  std::optional<Kind> NextTrouble(const std::string& path);
  std::string VersionFile();
  std::optional<std::string> Content(const std::string& path) const;

  const std::filesystem::path content_;
  const std::unique_ptr<httplib::Server> http_;
  int port_;
  std::thread thread_;
  std::mutex mutex_;  // of what follows
  std::vector<OneTrouble> troubles_;
  std::vector<std::string> requests_;
  std::string version_file_, game_server_ = "127.0.0.1:10000";
};

}  // namespace backend
