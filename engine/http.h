#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

struct HttpOptions {
  // The request fails after this number of seconds (of Clock::real); 0: never. While a file is downloaded, the time
  // restarts whenever data arrives.
  float timeout = 0;
  // Path of a file to which the body is written, instead of keeping it in memory; empty: none. The file is created or
  // replaced only when the whole body has arrived and has the right CRC. Missing folders are created.
  std::string file = {};
  std::uint32_t crc = 0;              // the CRC-32 that the file must have; 0: any
  std::int64_t max_bytes = 64 << 20;  // the request fails if the body is longer
};

// A GET request. The constructor starts it, RunTransfers advances it in each frame, and the destructor cancels it. Only
// http and https addresses are allowed, also in redirects.
class HttpRequest {
 public:
  explicit HttpRequest(const std::string& address, const HttpOptions& options = {});
  ~HttpRequest();
  HttpRequest(const HttpRequest&) = delete;

  bool done() const;
  bool succeeded() const { return status() >= 200 && status() < 300; }
  float progress() const;     // received part of the body, 0 ... 1
  int status() const;         // HTTP status; 0 if the reply is incomplete or wasn't saved to its file
  bool write_failed() const;  // whether the file couldn't be written
  const std::string& error() const;
  const std::string& body() const;

 private:
  friend class Transfers;
  struct Transfer;
  std::unique_ptr<Transfer> transfer_;
};

}  // namespace engine
