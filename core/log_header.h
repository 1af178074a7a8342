#pragma once
#include <string>

// Prefixes of error messages. Both are empty.
struct LogHeader {
  static inline const std::string Path, Function;
};
