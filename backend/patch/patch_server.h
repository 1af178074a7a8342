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

// The stand-in patch server. It serves only this machine, from its construction to its destruction:
//   GET  /veltrane/Patchs/PatchURL.json  which client versions may run, and the addresses of content and game server
//   GET  /veltrane/Patchs/PLATFORM/...   patch_header.json, and the bundles that it lists
//   POST /control/trouble                calls Trouble with the body
//   POST /control/version_file           calls SetVersionFile with the body
class PatchServer {
 public:
  // `content` is the folder of the packed content. Port 0 picks a free one. Throws if the port is in use.
  explicit PatchServer(std::filesystem::path content, int port = 0);
  ~PatchServer();

  std::string PatchAddress() const;
  std::string VersionFileAddress() const { return PatchAddress() + "/PatchURL.json"; }

  // Makes downloads fail. `what` is "KIND [FILE [TIMES]]". FILE is a part of the paths concerned; without it, all
  // downloads fail. TIMES is how often that happens; without it, always. The kinds: fail (status 503), stall (half of
  // the file comes, then nothing), cut (half of it comes, then the connection ends) and corrupt (one byte is wrong).
  // "none" ends all trouble. Throws if there is no such kind.
  void Trouble(const std::string& what);

  // {patch_url} and {server} in the text are replaced by the addresses of this server and of the game server.
  void SetVersionFile(const std::string& text);
  void SetGameServer(const std::string& host_and_port);

  std::vector<std::string> TakeRequests();  // paths that were requested since the last call

 private:
  enum class Kind { Fail, Stall, Cut, Corrupt };
  struct PlannedTrouble {
    Kind kind;
    std::string file;
    int times = -1;  // how often it will still happen; below 0 for always
  };

  void Serve(const httplib::Request& request, httplib::Response& response);
  void Control(const httplib::Request& request, httplib::Response& response);
  std::optional<Kind> RecordAndFindTrouble(const std::string& path);  // adds the path to `requests_`
  std::string VersionFile();
  std::optional<std::string> Content(const std::string& path) const;

  const std::filesystem::path content_;
  const std::unique_ptr<httplib::Server> http_;
  int port_;
  std::thread thread_;
  std::mutex mutex_;  // guards the members below
  std::vector<PlannedTrouble> troubles_;
  std::vector<std::string> requests_;
  std::string version_file_, game_server_ = "127.0.0.1:10000";
};

}  // namespace backend
