#pragma once
#include <string>

namespace tests {

// The bytes of a WAV file with that many seconds of silence.
inline std::string Silence(float seconds) {
  const auto size = static_cast<std::uint32_t>(seconds * 8000);
  auto number = [](std::uint32_t value, size_t bytes) { return std::string(reinterpret_cast<char*>(&value), bytes); };
  return "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(8000, 4) +
         number(8000, 4) + number(1, 2) + number(8, 2) + "data" + number(size, 4) + std::string(size, '\x80');
}

}  // namespace tests
