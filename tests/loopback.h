#pragma once
#include <functional>
#include <string>
#include <thread>

namespace tests {

// A TCP server on a free port of this machine. It serves one connection at a time.
class Loopback {
 public:
  explicit Loopback(std::function<void(int connection)> serve);
  ~Loopback();
  int port() const { return port_; }
  std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port_) + path; }

  static std::string Read(int connection, const std::string& end);  // Up to `end`, or to the end of the connection.
  static int Connect(int port);  // To a server of this machine. The caller closes the connection.
  static void Write(int connection, const std::string& bytes);

 private:
  int listener_ = -1, port_ = 0;
  std::thread thread_;
};

}  // namespace tests
