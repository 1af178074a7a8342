#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

struct HttpOptions {
  // After this number of seconds (of Clock::real), the request fails; 0: there is no time limit. If `file` is set, the
  // time starts again whenever data arrives.
  float timeout = 0;
  // If this isn't empty, the body is written to the file with this path instead of being kept in memory. The file is
  // created or replaced only when the whole body has arrived and has the right CRC. Missing folders are created.
  std::string file = {};
  std::uint32_t crc = 0;              // the CRC-32 that the file must have; 0: any
  std::int64_t max_bytes = 64 << 20;  // the request fails if the body is longer
};

// A GET request. The constructor starts it, and the destructor cancels it. The main thread transfers its data in each
// frame. Only http and https addresses are allowed, also in redirects.
class HttpRequest {
 public:
  explicit HttpRequest(const std::string& address, const HttpOptions& options = {});
  ~HttpRequest();
  HttpRequest(const HttpRequest&) = delete;

  bool done() const;
  bool succeeded() const { return status() >= 200 && status() < 300; }
  float progress() const;     // received part of the body, 0 ... 1
  int status() const;         // HTTP status; 0 if the reply isn't complete, or if its file wasn't saved
  bool write_failed() const;  // whether the file couldn't be written
  const std::string& error() const;
  const std::string& body() const;

 private:
  friend class Transfers;
  struct Transfer;
  std::unique_ptr<Transfer> transfer_;
};

}  // namespace engine
