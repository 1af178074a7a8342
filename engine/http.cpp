#include "engine/http.h"

#include <curl/curl.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <vector>

#include <fmt/format.h>

#include "engine/bundle.h"
#include "engine/phases.h"
#include "engine/routine.h"

namespace engine {

struct HttpRequest::Transfer {
  CURL* easy = curl_easy_init();
  float timeout = 0;
  double deadline = 0;
  std::string file;  // to which the body is written
  std::ofstream part;
  std::uint32_t crc = 0, crc_so_far = 0;
  std::int64_t arrived = 0, most = 0;  // bytes
  char problem[CURL_ERROR_SIZE] = "";

  bool done = false, disk_refused = false;
  float progress = 0;
  int status = 0;
  std::string error, body;

  std::string PartFile() const { return file + ".part"; }
  void Await() { deadline = timeout > 0 ? Clock::real + timeout : 0; }
};

// All running requests.
class Transfers {
 public:
  using Transfer = HttpRequest::Transfer;

  static void Start(Transfer& transfer) {
    curl_easy_setopt(transfer.easy, CURLOPT_PRIVATE, &transfer);
    curl_multi_add_handle(Multi(), transfer.easy);
    running.push_back(&transfer);
  }

  static void Run(int wait) {
    if (running.empty()) return;
    using Time = std::chrono::steady_clock;
    for (const auto until = Time::now() + std::chrono::milliseconds(wait);;) {
      int left = 0;
      curl_multi_perform(Multi(), &left);
      const auto rest = std::chrono::ceil<std::chrono::milliseconds>(until - Time::now()).count();
      if (left == 0 || rest <= 0) break;
      curl_multi_poll(Multi(), nullptr, 0, static_cast<int>(rest), nullptr);
    }
    int more = 0;
    while (const CURLMsg* message = curl_multi_info_read(Multi(), &more)) {
      Transfer* transfer = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
      Finish(*transfer, message->data.result);
    }
    for (Transfer* transfer : std::vector(running)) {
      curl_off_t size = 0, arrived = 0;
      curl_easy_getinfo(transfer->easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
      curl_easy_getinfo(transfer->easy, CURLINFO_SIZE_DOWNLOAD_T, &arrived);
      if (size > 0) transfer->progress = std::min(static_cast<float>(arrived) / static_cast<float>(size), 1.f);
      if (!transfer->file.empty() && arrived != std::exchange(transfer->arrived, arrived)) transfer->Await();
      if (transfer->deadline > 0 && Clock::real >= transfer->deadline) Finish(*transfer, CURLE_OPERATION_TIMEDOUT);
    }
  }

  static void Stop(Transfer& transfer) {
    if (!std::erase(running, &transfer)) return;
    curl_multi_remove_handle(Multi(), transfer.easy);
    if (transfer.file.empty()) return;
    transfer.part.close();
    std::error_code ignored;
    std::filesystem::remove(transfer.PartFile(), ignored);
  }

  static inline std::vector<Transfer*>& running = *new std::vector<Transfer*>;

 private:
  static CURLM* Multi() {
    static CURLM* multi = (curl_global_init(CURL_GLOBAL_DEFAULT), curl_multi_init());
    return multi;
  }

  // Renames the finished file to its final name. Returns the error, or an empty text.
  static std::string Keep(Transfer& transfer) {
    transfer.part.close();
    if (transfer.crc && transfer.crc_so_far != transfer.crc)
      return fmt::format("{}: its CRC is {:08x} instead of {:08x}", transfer.file, transfer.crc_so_far, transfer.crc);
    try {
      if (!transfer.part) throw std::runtime_error("the disk took only a part");
      // No sync, which would take long: should a bundle be damaged, its CRC shows it when it is opened.
      std::filesystem::rename(transfer.PartFile(), transfer.file);
      return "";
    } catch (const std::exception& fault) {
      transfer.disk_refused = true;
      return fmt::format("{} can't be written: {}", transfer.file, fault.what());
    }
  }

  static void Finish(Transfer& transfer, CURLcode result) {
    long status = 0;
    curl_easy_getinfo(transfer.easy, CURLINFO_RESPONSE_CODE, &status);
    const bool good = result == CURLE_OK && status >= 200 && status < 300;
    if (transfer.most < 0)
      transfer.error = "it is too long";
    else if (result != CURLE_OK)
      transfer.error = *transfer.problem ? transfer.problem : curl_easy_strerror(result);
    else if (!good)
      transfer.error = fmt::format("HTTP status {}", status);
    if (good && !transfer.file.empty()) transfer.error = Keep(transfer);
    if (result == CURLE_OK && (!good || transfer.error.empty())) transfer.status = static_cast<int>(status);
    if (good) transfer.progress = 1;
    transfer.done = true;
    Stop(transfer);
  }
};

static size_t Receive(char* bytes, size_t, size_t count, void* to) {
  auto& transfer = *static_cast<Transfers::Transfer*>(to);
  if ((transfer.most -= static_cast<std::int64_t>(count)) < 0) return 0;  // aborts: the server sends too much
  if (transfer.file.empty()) {
    transfer.body.append(bytes, count);
    return count;
  }
  if (transfer.crc) transfer.crc_so_far = Bundle::Crc({bytes, count}, transfer.crc_so_far);
  transfer.disk_refused = !transfer.part.write(bytes, static_cast<std::streamsize>(count));
  return transfer.disk_refused ? 0 : count;
}

HttpRequest::HttpRequest(
    const std::string& address, float timeout, const std::string& file, std::uint32_t crc, std::int64_t most)
    : transfer_(std::make_unique<Transfer>()) {
  Transfer& made = *transfer_;
  made.timeout = timeout;
  made.Await();
  made.file = file;
  made.crc = crc;
  made.most = most;
  if (!file.empty()) {
    std::error_code ignored;  // then opening the file fails as well
    std::filesystem::create_directories(std::filesystem::path(file).parent_path(), ignored);
    made.part.open(made.PartFile(), std::ios::binary | std::ios::trunc);
    if (!made.part) {
      made.error = file + " can't be written";
      made.done = made.disk_refused = true;
      return;
    }
  }
  curl_easy_setopt(made.easy, CURLOPT_URL, address.c_str());
  curl_easy_setopt(made.easy, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(made.easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(made.easy, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(made.easy, CURLOPT_MAXREDIRS, 10L);
  curl_easy_setopt(made.easy, CURLOPT_TCP_KEEPALIVE, 1L);  // ends dead connections when there is no time-out
  curl_easy_setopt(made.easy, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(made.easy, CURLOPT_BUFFERSIZE, 256 * 1024L);
  curl_easy_setopt(made.easy, CURLOPT_ERRORBUFFER, made.problem);
  curl_easy_setopt(made.easy, CURLOPT_WRITEFUNCTION, Receive);
  curl_easy_setopt(made.easy, CURLOPT_WRITEDATA, &made);
  Transfers::Start(made);
}

HttpRequest::~HttpRequest() {
  Transfers::Stop(*transfer_);
  curl_easy_cleanup(transfer_->easy);
}

bool HttpRequest::done() const { return transfer_->done; }
float HttpRequest::progress() const { return transfer_->progress; }
int HttpRequest::status() const { return transfer_->status; }
bool HttpRequest::disk_refused() const { return transfer_->disk_refused; }
const std::string& HttpRequest::error() const { return transfer_->error; }
const std::string& HttpRequest::body() const { return transfer_->body; }

void RunTransfers(int wait) { Transfers::Run(wait); }
bool TransfersOpen() { return !Transfers::running.empty(); }

}  // namespace engine
