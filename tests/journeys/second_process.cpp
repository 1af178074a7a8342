#include "tests/journeys/second_process.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cstdlib>
#include <stdexcept>

namespace tests {

// Environment variable for the second process: the file descriptor of the socket that connects it to the first process.
static constexpr const char* SocketVariable = "FIRST_PROGRAM";
// The second process sends this text when it pauses. It continues when the first process has sent the same text back.
static const std::string PauseMessage = "pause";

static void Send(int socket, const std::string& text) { (void)!send(socket, text.data(), text.size(), MSG_NOSIGNAL); }

// Returns an empty text if the other process has ended.
static std::string Receive(int socket) {
  std::array<char, 1 << 16> text;
  const ssize_t size = recv(socket, text.data(), text.size(), 0);
  return {text.data(), static_cast<size_t>(size > 0 ? size : 0)};
}

SecondProcess::SecondProcess(const std::string& filter) {
  int sockets[2];
  if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets)) throw std::runtime_error("no link");
  setenv(SocketVariable, std::to_string(sockets[1]).c_str(), 1);
  process_id_ = fork();
  if (process_id_ == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    fcntl(sockets[1], F_SETFD, 0);  // keeps this socket open in the program that execl starts
    // These variables make a process run only a part of the tests. The second process must run its test in any case.
    for (const char* variable : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(variable);
    execl("/proc/self/exe", "tests", ("--gtest_filter=" + filter).c_str(), "--gtest_also_run_disabled_tests", nullptr);
    _exit(127);
  }
  close(sockets[1]);
  socket_ = sockets[0];
}

bool SecondProcess::WaitForPause() {
  while (!is_paused_) {
    const std::string text = Receive(socket_);
    if (text.empty()) return false;
    if (text == PauseMessage)
      is_paused_ = true;
    else
      last_message = text;
  }
  return true;
}

void SecondProcess::Continue() {
  is_paused_ = false;
  Send(socket_, PauseMessage);
}

bool SecondProcess::RunToEnd() {
  if (process_id_ <= 0) return has_passed_;
  close(std::exchange(socket_, -1));  // if the second process has paused, this makes it continue
  int status = -1;
  waitpid(process_id_, &status, 0);
  process_id_ = -1;
  has_passed_ = status == 0;
  return has_passed_;
}

void SecondProcess::Kill() {
  if (process_id_ > 0) kill(process_id_, SIGKILL);
  RunToEnd();  // waits until the process has ended
}

static int FirstProcessSocket() { return std::atoi(std::getenv(SocketVariable)); }
void SecondProcess::Pause() {
  Send(FirstProcessSocket(), PauseMessage);
  Receive(FirstProcessSocket());
}
void SecondProcess::SendMessage(const std::string& text) { Send(FirstProcessSocket(), text); }

}  // namespace tests
