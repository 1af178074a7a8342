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
#include "tests/loopback.h"

namespace tests {

// The server's clock stands, so that only orders move it. The server also keeps clients that say nothing, because on a
// busy machine a test can take any time.
GameServer::GameServer(const std::string& accounts, int port, const std::vector<std::string>& more_options)
    : options_{"--accounts", accounts, "--control-port", "0", "--silence", "1000000", "--order", "begin 65", "--order",
          "stand " + std::to_string(Date)},
      port_(port) {
  options_.insert(options_.end(), more_options.begin(), more_options.end());
  Start();
}

void GameServer::Start() {
  std::vector<std::string> words{
      std::filesystem::read_symlink("/proc/self/exe").parent_path() / "game_server", "--port", std::to_string(port_)};
  words.insert(words.end(), options_.begin(), options_.end());
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);

  int output[2];
  if (pipe(output)) throw std::runtime_error("no pipe");
  process_ = fork();
  if (process_ == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    dup2(output[1], STDOUT_FILENO);
    close(output[0]);
    close(output[1]);
    execv(arguments[0], arguments.data());
    _exit(127);
  }
  close(output[1]);
  std::string line;
  for (char c; !line.ends_with('\n') && read(output[0], &c, 1) == 1;) line += c;
  close(output[0]);
  if (std::sscanf(line.c_str(), "game server: 127.0.0.1:%d, orders: 127.0.0.1:%d", &port_, &control_port_) != 2) {
    Kill();
    throw std::runtime_error("the game server did not start");
  }
  control_ = Loopback::Connect(control_port_);
  options_.insert(options_.end(), {"--order", "advance 60"});  // the next start is a minute later
}

void GameServer::Kill() {
  if (process_ <= 0) return;
  kill(process_, SIGKILL);
  waitpid(process_, nullptr, 0);
  close(control_);
  process_ = control_ = -1;
}

void GameServer::WaitForAnswers() const {
  if (control_ >= 0) Order("advance 0");
}

std::string GameServer::Order(const std::string& order) const {
  Loopback::Write(control_, order + "\n");
  const std::string answer = Loopback::Read(control_, "\n");
  if (!answer.starts_with("ok ")) throw std::runtime_error(order + ": " + answer);
  return answer.substr(3, answer.size() - 4);
}

}  // namespace tests
