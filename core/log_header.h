#pragma once
#include <string>

// Common prefixes for error messages. Both are empty at present, so the messages have no prefix.
struct LogHeader {
  static inline const std::string Path, Function;
};
