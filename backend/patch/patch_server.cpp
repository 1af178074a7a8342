#include "backend/patch/patch_server.h"

#include <fmt/format.h>
#include <httplib.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <sstream>
#include <utility>

namespace backend {

static const std::string Host = "127.0.0.1", RootPath = "/veltrane/Patchs";

// A client reads the entries of its platform from top to bottom. It may play if it finds its own version number. But if
// it first finds "default", or a newer version with "update": true, the player must download a new client from AppURL.
static constexpr const char* DefaultVersionFile = R"({"dev": {
  "android": {
    "1": {"patch_url": "{patch_url}", "server": "{server}", "update": false, "AppURL": "{patch_url}"},
    "default": {"AppURL": "{patch_url}"}},
  "ios": {
    "1": {"patch_url": "{patch_url}", "server": "{server}", "update": false, "AppURL": "{patch_url}"},
    "default": {"AppURL": "{patch_url}"}}}}
)";

PatchServer::PatchServer(std::filesystem::path content, int port)
    : content_(std::move(content)), http_(std::make_unique<httplib::Server>()), version_file_(DefaultVersionFile) {
  http_->set_tcp_nodelay(true);
  // Closes each connection after one request, since the server can't stop while a connection is open.
  http_->set_keep_alive_max_count(1);
  // Replaces the library's default option, SO_REUSEPORT, which would let two servers use the same port.
  http_->set_socket_options([](socket_t socket) {
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
  http_->Get(".*", [this](const httplib::Request& request, httplib::Response& response) { Serve(request, response); });
  http_->Post(
      ".*", [this](const httplib::Request& request, httplib::Response& response) { HandleControl(request, response); });
  if (port == 0)
    port_ = http_->bind_to_any_port(Host);
  else if (http_->bind_to_port(Host, port))
    port_ = port;
  if (port_ <= 0) throw std::runtime_error(fmt::format("port {} of {} can't be used", port, Host));
  thread_ = std::thread([this] { http_->listen_after_bind(); });
  while (!http_->is_running()) std::this_thread::yield();  // a server that isn't running yet would ignore stop()
}

PatchServer::~PatchServer() {
  http_->stop();
  thread_.join();
}

std::string PatchServer::PatchAddress() const { return fmt::format("http://{}:{}{}", Host, port_, RootPath); }

// ---- requests to /control/ ----

void PatchServer::HandleControl(const httplib::Request& request, httplib::Response& response) try {
  if (request.path == "/control/trouble")
    SimulateTrouble(request.body);
  else if (request.path == "/control/version_file")
    SetVersionFile(request.body);
  else
    response.status = 404;
} catch (const std::exception& fault) {
  response.status = 400;
  response.set_content(fault.what(), "text/plain");
}

void PatchServer::SimulateTrouble(const std::string& trouble) {
  static const std::map<std::string, TroubleKind> kinds{{"fail", TroubleKind::Fail}, {"stall", TroubleKind::Stall},
      {"cut", TroubleKind::Cut}, {"corrupt", TroubleKind::Corrupt}};
  std::istringstream words(trouble);
  std::string kind, path_part;
  words >> kind >> path_part;
  const auto found = kinds.find(kind);
  if (found == kinds.end() && kind != "none") throw std::runtime_error("there is no such trouble: " + trouble);
  const std::lock_guard lock(mutex_);
  if (kind == "none") {
    troubles_.clear();
    return;
  }
  troubles_.push_back({found->second, path_part});
  if (int times; words >> times) troubles_.back().remaining_times = times;
}

void PatchServer::SetVersionFile(const std::string& text) {
  const std::lock_guard lock(mutex_);
  version_file_ = text;
}

void PatchServer::SetGameServer(const std::string& host_and_port) {
  const std::lock_guard lock(mutex_);
  game_server_ = host_and_port;
}

std::vector<std::string> PatchServer::TakeRequests() {
  const std::lock_guard lock(mutex_);
  return std::exchange(requests_, {});
}

// ---- downloads ----

void PatchServer::Serve(const httplib::Request& request, httplib::Response& response) {
  RecordRequest(request.path);
  const std::optional<TroubleKind> trouble = TakeTrouble(request.path);
  std::optional<std::string> body =
      request.path == RootPath + "/PatchURL.json" ? VersionFile() : ReadContent(request.path);
  if (!body || trouble == TroubleKind::Fail) {
    response.status = body ? 503 : 404;
    return;
  }
  if (trouble == TroubleKind::Corrupt && !body->empty()) body->at(body->size() / 2) ^= '\xff';
  if (trouble != TroubleKind::Stall && trouble != TroubleKind::Cut) {
    response.set_content(std::move(*body), "application/octet-stream");
    return;
  }
  response.set_content_provider(body->size(), "application/octet-stream",
      [bytes = *body, trouble](size_t offset, size_t, httplib::DataSink& sink) {
    const size_t half = bytes.size() / 2;
    if (offset < half) return sink.write(bytes.data() + offset, half - offset);
    // Half of the file has been sent. For Cut, this function returns false, and the library closes the connection. For
    // Stall, it returns true without sending anything, and the library calls it again and again.
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return trouble == TroubleKind::Stall;
  });
}

void PatchServer::RecordRequest(const std::string& path) {
  constexpr size_t MaxRecordedRequests = 1000;
  const std::lock_guard lock(mutex_);
  if (requests_.size() == MaxRecordedRequests) requests_.clear();  // in case nobody calls TakeRequests
  requests_.push_back(path);
}

std::optional<PatchServer::TroubleKind> PatchServer::TakeTrouble(const std::string& path) {
  const std::lock_guard lock(mutex_);
  for (PlannedTrouble& trouble : troubles_) {
    if (trouble.remaining_times == 0 || path.find(trouble.path_part) == path.npos) continue;
    if (trouble.remaining_times > 0) --trouble.remaining_times;
    return trouble.kind;
  }
  return std::nullopt;
}

std::string PatchServer::VersionFile() {
  const std::lock_guard lock(mutex_);
  std::string text = version_file_;
  for (const auto& [name, value] : {std::pair{"{patch_url}", PatchAddress()}, std::pair{"{server}", game_server_}})
    for (size_t start = 0; (start = text.find(name, start)) != text.npos; start += value.size())
      text.replace(start, std::string_view(name).size(), value);
  return text;
}

// All platforms get the same content, so the platform in the path makes no difference.
std::optional<std::string> PatchServer::ReadContent(const std::string& path) const {
  for (const std::string platform : {"/android/", "/ios/"}) {
    if (!path.starts_with(RootPath + platform)) continue;
    const std::filesystem::path name = path.substr(RootPath.size() + platform.size());
    if (name.is_absolute() || std::ranges::count(name, "..")) break;
    const std::filesystem::path file = content_ / name;
    if (!is_regular_file(file)) break;
    std::ifstream in(file, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(in), {});
  }
  return std::nullopt;
}

}  // namespace backend
