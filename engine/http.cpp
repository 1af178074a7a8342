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
  CURL* handle = curl_easy_init();
  HttpOptions options;
  double deadline = 0;            // when the request times out, by Clock::real; 0: never
  std::ofstream incomplete_file;  // receives the body, and is renamed when complete
  std::uint32_t received_crc = 0;
  std::int64_t received_bytes = 0;
  std::int64_t allowed_bytes = 0;  // how many more bytes the server may send; below 0, it has sent too many
  char curl_error[CURL_ERROR_SIZE] = "";

  bool done = false, write_failed = false;
  float progress = 0;
  int status = 0;
  std::string error, body;

  std::string IncompletePath() const { return options.file + ".part"; }
  void RestartTimeout() { deadline = options.timeout > 0 ? Clock::real + options.timeout : 0; }
};

// Starts, continues and ends the transfers of all HttpRequests.
class Transfers {
 public:
  using Transfer = HttpRequest::Transfer;

  static void Start(Transfer& transfer) {
    curl_easy_setopt(transfer.handle, CURLOPT_PRIVATE, &transfer);
    curl_multi_add_handle(Multi(), transfer.handle);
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
      UpdateProgressAndTimeout(*transfer);
      if (transfer->deadline > 0 && Clock::real >= transfer->deadline) Finish(*transfer, CURLE_OPERATION_TIMEDOUT);
    }
  }

  // Ends a transfer, and deletes its incomplete file. After a successful download, this file has already been renamed.
  static void Stop(Transfer& transfer) {
    if (!std::erase(running, &transfer)) return;
    curl_multi_remove_handle(Multi(), transfer.handle);
    if (transfer.options.file.empty()) return;
    transfer.incomplete_file.close();
    std::error_code ignored;
    std::filesystem::remove(transfer.IncompletePath(), ignored);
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

  static void UpdateProgressAndTimeout(Transfer& transfer) {
    curl_off_t size = 0, received_bytes = 0;
    curl_easy_getinfo(transfer.handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
    curl_easy_getinfo(transfer.handle, CURLINFO_SIZE_DOWNLOAD_T, &received_bytes);
    if (size > 0) transfer.progress = std::min(static_cast<float>(received_bytes) / static_cast<float>(size), 1.f);
    const bool advanced = received_bytes != std::exchange(transfer.received_bytes, received_bytes);
    if (advanced && !transfer.options.file.empty()) transfer.RestartTimeout();
  }

  // Returns an error message, or an empty string if the file was saved.
  static std::string CheckAndRenameFile(Transfer& transfer) {
    transfer.incomplete_file.close();
    if (transfer.options.crc && transfer.received_crc != transfer.options.crc)
      return fmt::format("{}: its CRC is {:08x} instead of {:08x}", transfer.options.file, transfer.received_crc,
          transfer.options.crc);
    try {
      if (!transfer.incomplete_file) throw std::runtime_error("the disk took only a part");
      // fsync isn't called, since it is slow. So a power cut can damage the file. This is harmless: the game
      // only downloads asset bundles to files, and checks their CRC again when it opens them.
      std::filesystem::rename(transfer.IncompletePath(), transfer.options.file);
      return "";
    } catch (const std::exception& fault) {
      transfer.write_failed = true;
      return fmt::format("{} can't be written: {}", transfer.options.file, fault.what());
    }
  }

  static void Finish(Transfer& transfer, CURLcode result) {
    long status = 0;
    curl_easy_getinfo(transfer.handle, CURLINFO_RESPONSE_CODE, &status);
    if (transfer.allowed_bytes < 0) {
      transfer.error = "the reply is too long";
    } else if (result != CURLE_OK) {
      transfer.error = *transfer.curl_error ? transfer.curl_error : curl_easy_strerror(result);
    } else if (status < 200 || status >= 300) {
      transfer.error = fmt::format("HTTP status {}", status);
      transfer.status = static_cast<int>(status);
    } else {
      transfer.progress = 1;
      if (!transfer.options.file.empty()) transfer.error = CheckAndRenameFile(transfer);
      if (transfer.error.empty()) transfer.status = static_cast<int>(status);
    }
    transfer.done = true;
    Stop(transfer);
  }
};

// Called by curl with a part of the body. Returning another number than `count` aborts the request.
static size_t Receive(char* bytes, size_t, size_t count, void* receiver) {
  auto& transfer = *static_cast<Transfers::Transfer*>(receiver);
  transfer.allowed_bytes -= static_cast<std::int64_t>(count);
  if (transfer.allowed_bytes < 0) return 0;
  if (transfer.options.file.empty()) {
    transfer.body.append(bytes, count);
    return count;
  }
  if (transfer.options.crc) transfer.received_crc = Bundle::Crc({bytes, count}, transfer.received_crc);
  transfer.write_failed = !transfer.incomplete_file.write(bytes, static_cast<std::streamsize>(count));
  return transfer.write_failed ? 0 : count;
}

HttpRequest::HttpRequest(const std::string& address, const HttpOptions& options)
    : transfer_(std::make_unique<Transfer>()) {
  Transfer& transfer = *transfer_;
  transfer.options = options;
  transfer.allowed_bytes = options.max_bytes;
  transfer.RestartTimeout();
  if (!options.file.empty()) {
    std::error_code ignored;  // if the folder can't be made, opening the file fails, too
    std::filesystem::create_directories(std::filesystem::path(options.file).parent_path(), ignored);
    transfer.incomplete_file.open(transfer.IncompletePath(), std::ios::binary | std::ios::trunc);
    if (!transfer.incomplete_file) {
      transfer.error = options.file + " can't be written";
      transfer.done = transfer.write_failed = true;
      return;
    }
  }
  curl_easy_setopt(transfer.handle, CURLOPT_URL, address.c_str());
  curl_easy_setopt(transfer.handle, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(transfer.handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(transfer.handle, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(transfer.handle, CURLOPT_MAXREDIRS, 10L);
  curl_easy_setopt(transfer.handle, CURLOPT_TCP_KEEPALIVE, 1L);  // ends dead connections even without a time-out
  curl_easy_setopt(transfer.handle, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(transfer.handle, CURLOPT_BUFFERSIZE, 256 * 1024L);
  curl_easy_setopt(transfer.handle, CURLOPT_ERRORBUFFER, transfer.curl_error);
  curl_easy_setopt(transfer.handle, CURLOPT_WRITEFUNCTION, Receive);
  curl_easy_setopt(transfer.handle, CURLOPT_WRITEDATA, &transfer);
  Transfers::Start(transfer);
}

HttpRequest::~HttpRequest() {
  Transfers::Stop(*transfer_);
  curl_easy_cleanup(transfer_->handle);
}

bool HttpRequest::done() const { return transfer_->done; }
float HttpRequest::progress() const { return transfer_->progress; }
int HttpRequest::status() const { return transfer_->status; }
bool HttpRequest::write_failed() const { return transfer_->write_failed; }
const std::string& HttpRequest::error() const { return transfer_->error; }
const std::string& HttpRequest::body() const { return transfer_->body; }

void RunTransfers(int wait) { Transfers::Run(wait); }
bool HasRunningTransfers() { return !Transfers::running.empty(); }

}  // namespace engine
