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

// A patch server for playing and testing, which only this machine can reach. It runs as long as this object exists, and
// answers these requests:
//   GET  /veltrane/Patchs/PatchURL.json  which client versions may run, and the servers' addresses
//   GET  /veltrane/Patchs/PLATFORM/...   patch_header.json, and the bundles that it lists
//   POST /control/trouble                calls SimulateTrouble with the body
//   POST /control/version_file           calls SetVersionFile with the body
class PatchServer {
 public:
  // `content` is the folder that contains patch_header.json. Port 0 stands for any free port. Throws if the port is in
  // use.
  explicit PatchServer(std::filesystem::path content, int port = 0);
  ~PatchServer();

  std::string PatchAddress() const;
  std::string VersionFileAddress() const { return PatchAddress() + "/PatchURL.json"; }

  // Simulates trouble with downloads. `trouble` is "KIND [FILE [TIMES]]". Throws unless KIND is one of these:
  //   fail     status 503
  //   stall    half of the file comes, then nothing
  //   cut      half of the file comes, then the connection ends
  //   corrupt  one byte is wrong
  //   none     ends all troubles
  // If FILE is given, only downloads whose path contains FILE are affected. If TIMES is given, the trouble ends after
  // it has affected this number of downloads.
  void SimulateTrouble(const std::string& trouble);

  // Sets the contents of PatchURL.json, in which {patch_url} and {server} stand for the addresses of this server and of
  // the game server.
  void SetVersionFile(const std::string& text);
  void SetGameServer(const std::string& host_and_port);

  std::vector<std::string> TakeRequests();  // paths that were requested since the last call

 private:
  enum class TroubleKind { Fail, Stall, Cut, Corrupt };
  struct PlannedTrouble {
    TroubleKind kind;
    std::string path_part;     // only downloads whose path contains this text are affected
    int remaining_times = -1;  // how many more downloads are affected; -1 if there is no limit
  };

  void Serve(const httplib::Request& request, httplib::Response& response);
  void HandleControl(const httplib::Request& request, httplib::Response& response);
  void RecordRequest(const std::string& path);
  // Returns the trouble for a download of this path, and updates remaining_times.
  std::optional<TroubleKind> TakeTrouble(const std::string& path);
  std::string VersionFile();  // PatchURL.json with the servers' addresses
  std::optional<std::string> ReadContent(const std::string& path) const;

  const std::filesystem::path content_;
  const std::unique_ptr<httplib::Server> http_;
  int port_ = -1;
  std::thread thread_;
  std::mutex mutex_;  // guards the members below
  std::vector<PlannedTrouble> troubles_;
  std::vector<std::string> requests_;  // for TakeRequests
  std::string version_file_, game_server_ = "127.0.0.1:10000";
};

}  // namespace backend
