#pragma once
#include <functional>
#include <string>
#include <thread>

namespace tests {

// A server on a free port of this machine, for one connection after the other.
class Loopback {
 public:
  explicit Loopback(std::function<void(int connection)> serve);
  ~Loopback();
  int port() const { return port_; }
  std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port_) + path; }

  static std::string Read(int connection, const std::string& end);  // up to there, or to the end of all
  static int Connect(int port);                                     // to a server of this machine; who asks closes it
  static void Write(int connection, const std::string& bytes);

 private:
  int listener_ = -1, port_ = 0;
  std::thread thread_;
};

}  // namespace tests
