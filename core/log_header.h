#pragma once
#include <string>

// Prefixes for error messages. They are empty, so they add nothing to a message.
struct LogHeader {
  static inline const std::string Path, Function;
};
