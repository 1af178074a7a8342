#include "tests/game_server.h"

#include <arpa/inet.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "tests/date.h"
#include "tests/loopback_server.h"

namespace tests {

GameServer::GameServer(const std::string& accounts, int port, const std::vector<std::string>& more_options)
    : options_{"--accounts", accounts, "--control-port", "0",
          // The server disconnects clients that send nothing for this many seconds. On a busy machine, clients can be
          // slow, so this is the highest number that the server accepts.
          "--silence", "1000000",
          // In new accounts, the tutorial is already completed: 65 stands for all of its steps.
          "--order", "begin 65",
          // The server's clock stands still. Only the order "advance" moves it.
          "--order", "stand " + std::to_string(StartTime)},
      port_(port) {
  options_.insert(options_.end(), more_options.begin(), more_options.end());
  Start();
}

void GameServer::Start() {
  std::vector<std::string> arguments{
      std::filesystem::read_symlink("/proc/self/exe").parent_path() / "game_server", "--port", std::to_string(port_)};
  arguments.insert(arguments.end(), options_.begin(), options_.end());
  std::vector<char*> argument_pointers;
  for (std::string& argument : arguments) argument_pointers.push_back(argument.data());
  argument_pointers.push_back(nullptr);

  int output_pipe[2];
  if (pipe(output_pipe)) throw std::runtime_error("no pipe");
  process_id_ = fork();
  if (process_id_ == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    dup2(output_pipe[1], STDOUT_FILENO);
    close(output_pipe[0]);
    close(output_pipe[1]);
    execv(argument_pointers[0], argument_pointers.data());
    _exit(127);
  }
  close(output_pipe[1]);
  std::string first_line;
  for (char c; !first_line.ends_with('\n') && read(output_pipe[0], &c, 1) == 1;) first_line += c;
  close(output_pipe[0]);
  if (std::sscanf(first_line.c_str(), "game server: 127.0.0.1:%d, orders: 127.0.0.1:%d", &port_, &control_port_) != 2) {
    Kill();
    throw std::runtime_error("the game server did not start");
  }
  control_connection_ = LoopbackServer::Connect(control_port_);
  // At each restart, the server's clock begins a minute later than at the previous start. Otherwise, a new bonus event
  // could begin in the same second as an earlier one, and the server would take both for the same event.
  options_.insert(options_.end(), {"--order", "advance 60"});
}

void GameServer::Kill() {
  if (process_id_ <= 0) return;
  kill(process_id_, SIGKILL);
  waitpid(process_id_, nullptr, 0);
  close(control_connection_);
  process_id_ = control_connection_ = -1;
}

void GameServer::WaitForAnswers() const {
  // This order changes nothing. The server answers it only after all requests that clients have sent before.
  if (control_connection_ >= 0) Order("advance 0");
}

std::string GameServer::Order(const std::string& order) const {
  LoopbackServer::Write(control_connection_, order + "\n");
  const std::string answer = LoopbackServer::Read(control_connection_, "\n");
  if (!answer.starts_with("ok ")) throw std::runtime_error(order + ": " + answer);
  return answer.substr(3, answer.size() - 4);  // without "ok " and the line break
}

}  // namespace tests
