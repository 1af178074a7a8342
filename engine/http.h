#pragma once
// HTTP requests.
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

// A GET request. The constructor sends it, RunTransfers advances it in each frame, and the destructor cancels it. Only
// http and https are allowed, also for redirects.
class HttpRequest {
 public:
  // `timeout` is in seconds of Clock::real; 0: none. With a `file`, the body is written there and not kept in memory.
  // The file appears, or is replaced, when all of it has arrived and has the given CRC (0: any). Missing folders are
  // created. For files, each arrival of data restarts the time-out.
  // The request fails when the server sends more than `most` bytes.
  explicit HttpRequest(const std::string& address, float timeout = 0, const std::string& file = "",
      std::uint32_t crc = 0, std::int64_t most = 64 << 20);
  ~HttpRequest();
  HttpRequest(const HttpRequest&) = delete;

  bool done() const;
  bool succeeded() const { return status() >= 200 && status() < 300; }
  float progress() const;     // of the body, 0 ... 1
  int status() const;         // HTTP status; 0 without a complete reply
  bool write_failed() const;  // whether the file couldn't be written
  const std::string& error() const;
  const std::string& body() const;

 private:
  friend class Transfers;
  struct Transfer;
  std::unique_ptr<Transfer> transfer_;
};

}  // namespace engine
