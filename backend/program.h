#pragma once
// Code that the main functions of the game server and the patch server share.
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <system_error>
#include <type_traits>
#include <vector>

#include <fmt/format.h>

#include "engine/crash.h"
#include "engine/parse_number.h"

namespace backend {

// The names of the options, such as "--port", each with the function that stores the option's value.
using OptionSetters = std::map<std::string_view, std::function<void(const std::string&)>>;

// Returns a function for OptionSetters. It stores the option's value in `target`, or appends it if `target` is a list.
template <class T>
auto StoreIn(T& target) {
  return [&target](const std::string& value) {
    if constexpr (std::is_same_v<T, std::vector<std::string>>)
      target.push_back(value);
    else
      target = value;
  };
}
inline auto StoreIn(int& target, int min, int max) {
  return [&target, min, max](const std::string& value) {
    const std::optional<int> number = engine::ParseNumber<int>(value);
    if (!number || *number < min || *number > max)
      throw std::runtime_error(fmt::format("\"{}\" is no number from {} to {}", value, min, max));
    target = *number;
  };
}
constexpr int MaxPort = 65535;

// The full path of a file or folder. `path` is relative to the folder that contains the running program.
inline std::filesystem::path BesideProgram(std::string_view path) {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path() / path;
}

// Prints `line` when the server is ready. The script or test that has started the server waits for this line. Throws if
// the line can't be printed.
inline void PrintReadyLine(const std::string& line) {
  fmt::print("{}\n", line);
  if (std::fflush(stdout)) throw std::system_error(errno, std::generic_category(), "the standard output");
}

// Reads the options from the command line. Then calls `run`, which runs the server until the process is killed or an
// exception is thrown. With --help, only prints `help`. Returns the exit code for main.
inline int RunProgram(
    int argc, char** argv, std::string_view help, const OptionSetters& options, const std::function<void()>& run) {
  engine::InstallCrashHandler();
  try {
    for (int i = 1; i < argc; i += 2) {
      const std::string name = argv[i];
      if (name == "--help") {
        fmt::print("{}", help);
        return 0;
      }
      const auto option = options.find(name);
      if (option == options.end()) throw std::runtime_error("there is no option " + name + ": see --help");
      if (i + 1 == argc) throw std::runtime_error(name + " needs a value");
      try {
        option->second(argv[i + 1]);
      } catch (const std::exception& fault) {
        throw std::runtime_error(name + ": " + fault.what());
      }
    }
    run();
  } catch (const std::exception& fault) {
    std::fprintf(stderr, "%s\n", fault.what());  // fmt::print would throw if the output can't be written
  }
  return 1;
}

}  // namespace backend
