#pragma once
#include <string>

// Prefixes for error messages. Both are empty, so they have no effect.
struct LogHeader {
  static inline const std::string Path, Function;
};
