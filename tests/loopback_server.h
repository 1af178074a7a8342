#pragma once
#include <functional>
#include <string>
#include <thread>

namespace tests {

// A TCP server on a free port of this machine. Its thread calls `serve` for one connection after the other.
class LoopbackServer {
 public:
  explicit LoopbackServer(std::function<void(int connection)> serve);
  ~LoopbackServer();
  int port() const { return port_; }
  std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port_) + path; }

  // Reads until the data ends with `end`, or until the connection is closed.
  static std::string Read(int connection, const std::string& end);
  static int Connect(int port);  // connects to a server on this machine; the caller must close the returned socket
  static void Write(int connection, const std::string& bytes);
  // Answers an HTTP request. `status` is a text such as "200 OK". Each line of `more_headers` must end with "\r\n".
  static void Reply(
      int connection, const std::string& status, const std::string& body, const std::string& more_headers = "");

 private:
  int listener_ = -1, port_ = 0;
  std::thread thread_;
};

}  // namespace tests
