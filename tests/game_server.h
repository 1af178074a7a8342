#pragma once
#include <string>
#include <vector>

namespace tests {

// The stand-in game server in a process of its own, killed when this goes. Its help says which orders it takes.
class GameServer {
 public:
  // The accounts stay in the file, for the next one. New ones have the tutorial behind them.
  explicit GameServer(const std::string& accounts, int port = 0, const std::vector<std::string>& more_options = {});
  ~GameServer() { Kill(); }
  GameServer(const GameServer&) = delete;

  int process() const { return process_; }
  int port() const { return port_; }
  int control_port() const { return control_port_; }
  std::string Address() const { return "127.0.0.1:" + std::to_string(port_); }
  std::string Order(const std::string& order) const;  // its answer; throws when it can't be done
  void Answers() const;                               // to all that it was sent before, if it runs
  void Kill();
  void Start();  // again, at the same port

 private:
  std::vector<std::string> options_;
  int process_ = -1, port_ = 0, control_port_ = 0, control_ = -1;
};

}  // namespace tests
