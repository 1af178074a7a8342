#pragma once
#include <string>

// What stands before the messages of errors at the start.
struct LogHeader {
  static inline const std::string Path, Function;
};
