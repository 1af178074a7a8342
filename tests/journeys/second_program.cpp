#include "tests/journeys/second_program.h"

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

static constexpr const char* Link = "FIRST_PROGRAM";  // The second program's socket to the first, in its environment.
static const std::string Second = "a second";

static void Send(int link, const std::string& words) { (void)!send(link, words.data(), words.size(), MSG_NOSIGNAL); }

static std::string Receive(int link) {
  std::array<char, 1 << 16> words;
  const ssize_t size = recv(link, words.data(), words.size(), 0);
  return {words.data(), static_cast<size_t>(size > 0 ? size : 0)};
}

SecondProgram::SecondProgram(const std::string& test) {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends)) throw std::runtime_error("no link");
  setenv(Link, std::to_string(ends[1]).c_str(), 1);
  process_ = fork();
  if (process_ == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    fcntl(ends[1], F_SETFD, 0);
    for (const char* shard : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(shard);
    execl("/proc/self/exe", "tests", ("--gtest_filter=" + test).c_str(), "--gtest_also_run_disabled_tests", nullptr);
    _exit(127);
  }
  close(ends[1]);
  link_ = ends[0];
}

bool SecondProgram::Waits() {
  while (!waits_) {
    const std::string words = Receive(link_);
    if (words.empty()) return false;
    if (words == Second)
      waits_ = true;
    else
      last_message = words;
  }
  return true;
}

void SecondProgram::Continue() {
  waits_ = false;
  Send(link_, Second);
}

bool SecondProgram::Ends() {
  if (process_ <= 0) return well_;
  close(std::exchange(link_, -1));
  int status = -1;
  waitpid(process_, &status, 0);
  process_ = -1;
  return well_ = status == 0;
}

void SecondProgram::Kill() {
  if (process_ > 0) kill(process_, SIGKILL);
  Ends();
}

static int First() { return std::atoi(std::getenv(Link)); }
void SecondProgram::AwaitNextSecond() {
  Send(First(), Second);
  Receive(First());
}
void SecondProgram::SendMessage(const std::string& words) { Send(First(), words); }

}  // namespace tests
