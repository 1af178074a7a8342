#pragma once
#include <string>
#include <vector>

namespace tests {

// Runs the game server in a process of its own, which the destructor kills.
class GameServer {
 public:
  // `accounts` is the folder in which the server stores the players' accounts. In new accounts, the tutorial is already
  // completed. If `port` is 0, the server uses any free port.
  explicit GameServer(const std::string& accounts, int port = 0, const std::vector<std::string>& more_options = {});
  ~GameServer() { Kill(); }
  GameServer(const GameServer&) = delete;

  int process_id() const { return process_id_; }
  int port() const { return port_; }
  int control_port() const { return control_port_; }
  std::string Address() const { return "127.0.0.1:" + std::to_string(port_); }
  // Sends the server a command, such as "give 1 5000", and returns the answer. Throws an exception if the command
  // fails. `game_server --help` lists all commands.
  std::string Order(const std::string& order) const;
  // Waits until the server has answered all requests that clients have sent so far. Does nothing after Kill.
  void WaitForAnswers() const;
  void Kill();
  void Start();  // Starts the server again after Kill, at the same port.

 private:
  std::vector<std::string> options_;
  int process_id_ = -1, port_ = 0, control_port_ = 0, control_connection_ = -1;
};

}  // namespace tests
