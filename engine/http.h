#pragma once
// Requests to web servers.
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

// A GET request, sent when it is made. It goes on from frame to frame, and is cancelled when it is destroyed. Only http
// and https are spoken, also where a server sends it on.
class HttpRequest {
 public:
  // The time-out counts the engine's clock; 0: none. With a file the body goes there and not into memory: the file
  // appears, or is replaced, when all of it has arrived and has the given CRC (0: any). Its folder is made when it is
  // missing. A file may take as long as it needs: there the time-out begins anew with all that arrives.
  // A server that sends more than `most` bytes is not heard to its end.
  explicit HttpRequest(const std::string& address, float timeout = 0, const std::string& file = "",
      std::uint32_t crc = 0, std::int64_t most = 64 << 20);
  ~HttpRequest();
  HttpRequest(const HttpRequest&) = delete;

  bool done() const;
  bool succeeded() const { return status() >= 200 && status() < 300; }
  float progress() const;     // of the body, 0 ... 1
  int status() const;         // of HTTP; 0 when no whole reply arrived
  bool disk_refused() const;  // what arrived, or would have
  const std::string& error() const;
  const std::string& body() const;

 private:
  friend class Transfers;
  struct Transfer;
  std::unique_ptr<Transfer> transfer_;
};

}  // namespace engine
