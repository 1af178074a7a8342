#include "engine/crash.h"

#include <execinfo.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <charconv>
#include <cstring>

extern const char __executable_start, etext;  // set by the linker: where the program's code begins and ends

namespace engine {
namespace {

constexpr int MostFrames = 64;

// Safe in a signal handler: allocates no memory and takes no lock.
void Say(const char* text) { (void)!write(STDERR_FILENO, text, std::strlen(text)); }

// Has an external program print function names and lines. Later it couldn't: a new build changes the addresses.
void SayNames(void* const* frames, int count) {
  std::array<std::array<char, 20>, MostFrames> places{};
  std::array<const char*, MostFrames + 5> words{
      "llvm-symbolizer-19", "--pretty-print", "--output-style=GNU", "--obj=/proc/self/fd/0"};
  size_t last = 4;
  for (int i = 0; i < count; ++i) {
    const char* const frame = static_cast<const char*>(frames[i]) - 1;  // the address of the call, not of the return
    if (frame < &__executable_start || frame >= &etext) continue;
    std::to_chars(places[i].begin(), places[i].end() - 1, frame - &__executable_start);
    words[last++] = places[i].data();
  }
  const pid_t reader = _Fork();
  if (reader == 0) {
    dup2(open("/proc/self/exe", O_RDONLY), STDIN_FILENO);
    dup2(STDERR_FILENO, STDOUT_FILENO);
    execvp(words[0], const_cast<char* const*>(words.data()));
    _exit(127);
  }
  if (reader > 0) waitpid(reader, nullptr, 0);
}

void Tell(int signal) {
  Say("\nthe program ends here: ");
  Say(sigdescr_np(signal));
  Say("\n");
  static void* frames[MostFrames];
  const int count = backtrace(frames, MostFrames);
  backtrace_symbols_fd(frames, count, STDERR_FILENO);
  SayNames(frames, count);
  raise(signal);  // now with its default action, which ends the program
}

}  // namespace

void InstallCrashHandler() {
  void* first = nullptr;
  backtrace(&first, 1);                    // loads its library, which a signal handler must not do
  static std::array<char, 1 << 16> stack;  // the normal stack may be full
  const stack_t spare{.ss_sp = stack.data(), .ss_flags = 0, .ss_size = stack.size()};
  sigaltstack(&spare, nullptr);
  for (const int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT, SIGALRM}) {
    struct sigaction action{};
    sigaction(signal, nullptr, &action);
    if (action.sa_handler != SIG_DFL) continue;  // a sanitizer's handler, which prints more
    action.sa_handler = Tell;
    action.sa_flags = static_cast<int>(SA_ONSTACK | SA_RESETHAND | SA_NODEFER);
    sigaction(signal, &action, nullptr);
  }
}

}  // namespace engine
