#pragma once
// HTTP requests.
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

struct HttpOptions {
  // In seconds of Clock::real; 0: none. For files, each arrival of data restarts the time-out.
  float timeout = 0;
  // If set, the body is written there and not kept in memory. The file appears, or is replaced, when all of it has
  // arrived and has the given CRC. Missing folders are created.
  std::string file = {};
  std::uint32_t crc = 0;              // of the file; 0: any
  std::int64_t max_bytes = 64 << 20;  // the request fails when the server sends more
};

// A GET request. The constructor sends it, RunTransfers advances it in each frame, and the destructor cancels it. Only
// http and https are allowed, also for redirects.
class HttpRequest {
 public:
  explicit HttpRequest(const std::string& address, const HttpOptions& options = {});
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
