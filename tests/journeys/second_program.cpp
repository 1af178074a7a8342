#include "tests/journeys/second_program.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>

namespace tests {

SecondProgram::SecondProgram(const std::string& test) : process_(fork()) {
  if (process_ != 0) return;
  for (const char* shard : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(shard);
  execl("/proc/self/exe", "tests", ("--gtest_filter=" + test).c_str(), "--gtest_also_run_disabled_tests", nullptr);
  _exit(127);
}

bool SecondProgram::Ends() {
  int status = -1;
  if (process_ > 0) waitpid(process_, &status, 0), well_ = status == 0;
  process_ = -1;
  return well_;
}

void SecondProgram::Kill() {
  if (process_ > 0) kill(process_, SIGKILL);
  Ends();
}

}  // namespace tests
