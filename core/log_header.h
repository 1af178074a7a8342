#pragma once
#include <string>

// Prefixes of the error messages at program start. Both are empty.
struct LogHeader {
  static inline const std::string Path, Function;
};
