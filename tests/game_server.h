#pragma once
#include <string>
#include <vector>

namespace tests {

// Runs the stand-in game server in a process of its own, which the destructor kills. `game_server --help` lists the
// orders.
class GameServer {
 public:
  // `accounts` is the folder where the server saves accounts, and from which it loads those of earlier servers. New
  // accounts begin after the tutorial. Port 0 takes any free port.
  explicit GameServer(const std::string& accounts, int port = 0, const std::vector<std::string>& more_options = {});
  ~GameServer() { Kill(); }
  GameServer(const GameServer&) = delete;

  int process_id() const { return process_id_; }  // the process id
  int port() const { return port_; }
  int control_port() const { return control_port_; }
  std::string Address() const { return "127.0.0.1:" + std::to_string(port_); }
  std::string Order(const std::string& order) const;  // Returns the server's answer; throws when the order fails.
  void WaitForAnswers() const;  // Waits until the server, if it runs, has handled all that was sent to it.
  void Kill();
  void Start();  // Starts the server again after Kill, at the same port.

 private:
  std::vector<std::string> options_;
  int process_id_ = -1, port_ = 0, control_port_ = 0, control_connection_ = -1;
};

}  // namespace tests
