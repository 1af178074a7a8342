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
  HttpOptions options;
  double deadline = 0;
  std::ofstream part;  // the file while it is incomplete
  std::uint32_t received_crc = 0;
  std::int64_t arrived = 0;     // bytes of the file
  std::int64_t bytes_left = 0;  // that the server may still send
  char curl_error[CURL_ERROR_SIZE] = "";

  bool done = false, write_failed = false;
  float progress = 0;
  int status = 0;
  std::string error, body;

  std::string PartPath() const { return options.file + ".part"; }
  void RestartTimeout() { deadline = options.timeout > 0 ? Clock::real + options.timeout : 0; }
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
    Poll(wait);
    int remaining = 0;
    while (const CURLMsg* message = curl_multi_info_read(Multi(), &remaining)) {
      Transfer* transfer = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
      Finish(*transfer, message->data.result);
    }
    for (Transfer* transfer : std::vector(running)) {
      UpdateProgress(*transfer);
      if (transfer->deadline > 0 && Clock::real >= transfer->deadline) Finish(*transfer, CURLE_OPERATION_TIMEDOUT);
    }
  }

  static void Stop(Transfer& transfer) {
    if (!std::erase(running, &transfer)) return;
    curl_multi_remove_handle(Multi(), transfer.easy);
    if (transfer.options.file.empty()) return;
    transfer.part.close();
    std::error_code ignored;
    std::filesystem::remove(transfer.PartPath(), ignored);
  }

  static inline std::vector<Transfer*>& running = *new std::vector<Transfer*>;

 private:
  static CURLM* Multi() {
    static CURLM* multi = (curl_global_init(CURL_GLOBAL_DEFAULT), curl_multi_init());
    return multi;
  }

  // Sends and receives for up to `wait` milliseconds, or until all transfers are finished.
  static void Poll(int wait) {
    using Time = std::chrono::steady_clock;
    const auto end = Time::now() + std::chrono::milliseconds(wait);
    while (true) {
      int unfinished = 0;
      curl_multi_perform(Multi(), &unfinished);
      const auto remaining = std::chrono::ceil<std::chrono::milliseconds>(end - Time::now()).count();
      if (unfinished == 0 || remaining <= 0) return;
      curl_multi_poll(Multi(), nullptr, 0, static_cast<int>(remaining), nullptr);
    }
  }

  static void UpdateProgress(Transfer& transfer) {
    curl_off_t size = 0, arrived = 0;
    curl_easy_getinfo(transfer.easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
    curl_easy_getinfo(transfer.easy, CURLINFO_SIZE_DOWNLOAD_T, &arrived);
    if (size > 0) transfer.progress = std::min(static_cast<float>(arrived) / static_cast<float>(size), 1.f);
    const bool advanced = arrived != std::exchange(transfer.arrived, arrived);
    if (advanced && !transfer.options.file.empty()) transfer.RestartTimeout();
  }

  // Renames the finished file to its final name. Returns the error, or an empty text.
  static std::string MoveIntoPlace(Transfer& transfer) {
    transfer.part.close();
    if (transfer.options.crc && transfer.received_crc != transfer.options.crc)
      return fmt::format("{}: its CRC is {:08x} instead of {:08x}", transfer.options.file, transfer.received_crc,
          transfer.options.crc);
    try {
      if (!transfer.part) throw std::runtime_error("the disk took only a part");
      // No sync, which would take long: should a bundle be damaged, its CRC shows it when it is opened.
      std::filesystem::rename(transfer.PartPath(), transfer.options.file);
      return "";
    } catch (const std::exception& fault) {
      transfer.write_failed = true;
      return fmt::format("{} can't be written: {}", transfer.options.file, fault.what());
    }
  }

  static void Finish(Transfer& transfer, CURLcode result) {
    long status = 0;
    curl_easy_getinfo(transfer.easy, CURLINFO_RESPONSE_CODE, &status);
    const bool succeeded = result == CURLE_OK && status >= 200 && status < 300;
    if (transfer.bytes_left < 0)
      transfer.error = "it is too long";
    else if (result != CURLE_OK)
      transfer.error = *transfer.curl_error ? transfer.curl_error : curl_easy_strerror(result);
    else if (!succeeded)
      transfer.error = fmt::format("HTTP status {}", status);
    if (succeeded && !transfer.options.file.empty()) transfer.error = MoveIntoPlace(transfer);
    if (result == CURLE_OK && (!succeeded || transfer.error.empty())) transfer.status = static_cast<int>(status);
    if (succeeded) transfer.progress = 1;
    transfer.done = true;
    Stop(transfer);
  }
};

static size_t Receive(char* bytes, size_t, size_t count, void* to) {
  auto& transfer = *static_cast<Transfers::Transfer*>(to);
  if ((transfer.bytes_left -= static_cast<std::int64_t>(count)) < 0) return 0;  // aborts: the server sends too much
  if (transfer.options.file.empty()) {
    transfer.body.append(bytes, count);
    return count;
  }
  if (transfer.options.crc) transfer.received_crc = Bundle::Crc({bytes, count}, transfer.received_crc);
  transfer.write_failed = !transfer.part.write(bytes, static_cast<std::streamsize>(count));
  return transfer.write_failed ? 0 : count;
}

HttpRequest::HttpRequest(const std::string& address, const HttpOptions& options)
    : transfer_(std::make_unique<Transfer>()) {
  Transfer& transfer = *transfer_;
  transfer.options = options;
  transfer.bytes_left = options.max_bytes;
  transfer.RestartTimeout();
  if (!options.file.empty()) {
    std::error_code ignored;  // then opening the file fails as well
    std::filesystem::create_directories(std::filesystem::path(options.file).parent_path(), ignored);
    transfer.part.open(transfer.PartPath(), std::ios::binary | std::ios::trunc);
    if (!transfer.part) {
      transfer.error = options.file + " can't be written";
      transfer.done = transfer.write_failed = true;
      return;
    }
  }
  curl_easy_setopt(transfer.easy, CURLOPT_URL, address.c_str());
  curl_easy_setopt(transfer.easy, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(transfer.easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(transfer.easy, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(transfer.easy, CURLOPT_MAXREDIRS, 10L);
  curl_easy_setopt(transfer.easy, CURLOPT_TCP_KEEPALIVE, 1L);  // ends dead connections when there is no time-out
  curl_easy_setopt(transfer.easy, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(transfer.easy, CURLOPT_BUFFERSIZE, 256 * 1024L);
  curl_easy_setopt(transfer.easy, CURLOPT_ERRORBUFFER, transfer.curl_error);
  curl_easy_setopt(transfer.easy, CURLOPT_WRITEFUNCTION, Receive);
  curl_easy_setopt(transfer.easy, CURLOPT_WRITEDATA, &transfer);
  Transfers::Start(transfer);
}

HttpRequest::~HttpRequest() {
  Transfers::Stop(*transfer_);
  curl_easy_cleanup(transfer_->easy);
}

bool HttpRequest::done() const { return transfer_->done; }
float HttpRequest::progress() const { return transfer_->progress; }
int HttpRequest::status() const { return transfer_->status; }
bool HttpRequest::write_failed() const { return transfer_->write_failed; }
const std::string& HttpRequest::error() const { return transfer_->error; }
const std::string& HttpRequest::body() const { return transfer_->body; }

void RunTransfers(int wait) { Transfers::Run(wait); }
bool TransfersOpen() { return !Transfers::running.empty(); }

}  // namespace engine
