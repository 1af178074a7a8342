#include "backend/patch/patch_server.h"

#include <fmt/format.h>
#include <httplib.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <sstream>
#include <utility>

namespace backend {

static const std::string Host = "127.0.0.1", Folder = "/veltrane/Patchs";

// A client searches the members of its platform in this order. It may run if it finds its version before "default".
static constexpr const char* UsualVersionFile = R"({"dev": {
  "android": {
    "1": {"patch_url": "{patch_url}", "server": "{server}", "update": false, "AppURL": "{patch_url}"},
    "default": {"AppURL": "{patch_url}"}},
  "ios": {
    "1": {"patch_url": "{patch_url}", "server": "{server}", "update": false, "AppURL": "{patch_url}"},
    "default": {"AppURL": "{patch_url}"}}}}
)";

PatchServer::PatchServer(std::filesystem::path content, int port)
    : content_(std::move(content)), http_(std::make_unique<httplib::Server>()), version_file_(UsualVersionFile) {
  http_->set_tcp_nodelay(true);
  http_->set_keep_alive_max_count(1);              // the server can't stop while clients keep connections open
  http_->set_socket_options([](socket_t socket) {  // the library's own options let two servers share a port
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
  http_->Get(".*", [this](const httplib::Request& request, httplib::Response& response) { Serve(request, response); });
  http_->Post(
      ".*", [this](const httplib::Request& request, httplib::Response& response) { Control(request, response); });
  port_ = port == 0 ? http_->bind_to_any_port(Host) : http_->bind_to_port(Host, port) ? port : -1;
  if (port_ <= 0) throw std::runtime_error(fmt::format("port {} of {} can't be had", port, Host));
  thread_ = std::thread([this] { http_->listen_after_bind(); });
  while (!http_->is_running()) std::this_thread::yield();  // stop() has no effect before that
}

PatchServer::~PatchServer() {
  http_->stop();
  thread_.join();
}

std::string PatchServer::PatchAddress() const { return fmt::format("http://{}:{}{}", Host, port_, Folder); }

// ---- control ----

void PatchServer::Control(const httplib::Request& request, httplib::Response& response) try {
  if (request.path == "/control/trouble")
    Trouble(request.body);
  else if (request.path == "/control/version_file")
    SetVersionFile(request.body);
  else
    response.status = 404;
} catch (const std::exception& fault) {
  response.status = 400;
  response.set_content(fault.what(), "text/plain");
}

void PatchServer::Trouble(const std::string& what) {
  static const std::map<std::string, Kind> Kinds{
      {"fail", Kind::Fail}, {"stall", Kind::Stall}, {"cut", Kind::Cut}, {"corrupt", Kind::Corrupt}};
  std::istringstream words(what);
  std::string kind, file;
  words >> kind >> file;
  const auto found = Kinds.find(kind);
  if (found == Kinds.end() && kind != "none") throw std::runtime_error("there is no such trouble: " + what);
  const std::lock_guard lock(mutex_);
  if (kind == "none") {
    troubles_.clear();
    return;
  }
  troubles_.push_back({found->second, file});
  if (int times; words >> times) troubles_.back().times = times;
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
  const std::optional<Kind> trouble = RecordAndFindTrouble(request.path);
  std::optional<std::string> body = request.path == Folder + "/PatchURL.json" ? VersionFile() : Content(request.path);
  if (!body || trouble == Kind::Fail) {
    response.status = body ? 503 : 404;
    return;
  }
  if (trouble == Kind::Corrupt && !body->empty()) body->at(body->size() / 2) ^= '\xff';
  if (trouble != Kind::Stall && trouble != Kind::Cut) {
    response.set_content(std::move(*body), "application/octet-stream");
    return;
  }
  response.set_content_provider(body->size(), "application/octet-stream",
      [bytes = *body, trouble](size_t offset, size_t, httplib::DataSink& sink) {
    const size_t half = bytes.size() / 2;
    if (offset < half) return sink.write(bytes.data() + offset, half - offset);
    // The library calls this again and again, until the client gives up or the server stops.
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return trouble == Kind::Stall;
  });
}

std::optional<PatchServer::Kind> PatchServer::RecordAndFindTrouble(const std::string& path) {
  constexpr size_t MaxRecordedRequests = 1000;
  const std::lock_guard lock(mutex_);
  if (requests_.size() == MaxRecordedRequests) requests_.clear();  // so nobody calls TakeRequests
  requests_.push_back(path);
  for (PlannedTrouble& trouble : troubles_) {
    if (trouble.times == 0 || path.find(trouble.file) == path.npos) continue;
    if (trouble.times > 0) --trouble.times;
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

// All platforms get the same content.
std::optional<std::string> PatchServer::Content(const std::string& path) const {
  for (const std::string platform : {"/android/", "/ios/"}) {
    if (!path.starts_with(Folder + platform)) continue;
    const std::filesystem::path name = path.substr(Folder.size() + platform.size());
    if (name.is_absolute() || std::ranges::count(name, "..")) break;
    const std::filesystem::path file = content_ / name;
    if (!is_regular_file(file)) break;
    std::ifstream in(file, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(in), {});
  }
  return std::nullopt;
}

}  // namespace backend
