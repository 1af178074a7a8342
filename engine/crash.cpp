#include "engine/crash.h"

#include <execinfo.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <charconv>
#include <cstring>

// The linker defines these symbols. All code between their addresses belongs to the program, not to a library.
extern const char __executable_start, etext;

namespace engine {
namespace {

constexpr int MaxStackFrames = 64;

// Safe in a signal handler: allocates no memory and takes no lock.
void Print(const char* text) { (void)!write(STDERR_FILENO, text, std::strlen(text)); }

// Prints the function name and line of each stack frame that isn't in a library. Must not allocate memory, since it
// runs in a signal handler.
void PrintFunctionNames(void* const* frames, int count) {
  std::array<std::array<char, 20>, MaxStackFrames> offsets{};
  constexpr size_t FixedArguments = 4;
  // One argument more than needed, since a null pointer must follow the last argument.
  std::array<const char*, FixedArguments + MaxStackFrames + 1> arguments{
      "llvm-symbolizer-19", "--pretty-print", "--output-style=GNU", "--obj=/proc/self/fd/0"};
  size_t argument_count = FixedArguments;
  for (int i = 0; i < count; ++i) {
    const char* const call = static_cast<const char*>(frames[i]) - 1;  // frames[i] is the instruction after the call
    if (call < &__executable_start || call >= &etext) continue;
    std::to_chars(offsets[i].begin(), offsets[i].end() - 1, call - &__executable_start);
    arguments[argument_count++] = offsets[i].data();
  }
  const pid_t child = _Fork();  // unlike fork, allowed in a signal handler
  if (child == 0) {
    // The option --obj above lets the symbolizer read the crashed program from its standard input. The option can't be
    // --obj=/proc/self/exe: when the symbolizer opens this path, it gets its own file.
    dup2(open("/proc/self/exe", O_RDONLY), STDIN_FILENO);
    dup2(STDERR_FILENO, STDOUT_FILENO);
    execvp(arguments[0], const_cast<char* const*>(arguments.data()));
    _exit(127);
  }
  if (child > 0) waitpid(child, nullptr, 0);
}

void HandleCrash(int signal) {
  Print("\nthe program ends here: ");
  Print(sigdescr_np(signal));
  Print("\n");
  static void* frames[MaxStackFrames];
  const int count = backtrace(frames, MaxStackFrames);
  backtrace_symbols_fd(frames, count, STDERR_FILENO);
  PrintFunctionNames(frames, count);
  raise(signal);  // ends the program, since SA_RESETHAND has removed this handler
}

}  // namespace

void InstallCrashHandler() {
  void* frame = nullptr;
  backtrace(&frame, 1);                    // the first call loads a library, which is not allowed in a signal handler
  static std::array<char, 1 << 16> stack;  // for the handler: the program's own stack may be full
  const stack_t handler_stack{.ss_sp = stack.data(), .ss_flags = 0, .ss_size = stack.size()};
  sigaltstack(&handler_stack, nullptr);
  // SIGALRM is included, since tests set an alarm that ends them if they hang. The handler then prints where they hang.
  for (const int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT, SIGALRM}) {
    struct sigaction action{};
    sigaction(signal, nullptr, &action);
    if (action.sa_handler != SIG_DFL) continue;  // keeps a sanitizer's handler, which prints more details
    action.sa_handler = HandleCrash;
    action.sa_flags = static_cast<int>(SA_ONSTACK | SA_RESETHAND | SA_NODEFER);
    sigaction(signal, &action, nullptr);
  }
}

}  // namespace engine
