#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

struct HttpOptions {
  // Seconds of real time until the request times out; 0: never. If `file` is set, the time starts again whenever
  // data arrives.
  float timeout = 0;
  // Path at which the body is saved. If it is empty, body() returns the body instead. The file is created or replaced
  // only when the whole body has arrived and has the right CRC.
  std::string file = {};
  std::uint32_t crc = 0;              // the CRC-32 that the file must have; 0: any
  std::int64_t max_bytes = 64 << 20;  // the request fails if the body is longer
};

// A GET request to an http or https address. The constructor starts it, and the destructor cancels it. No data is
// received while a callback runs. So a loop that waits for done() needs a `co_await NextFrame{}`, or it never ends.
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
