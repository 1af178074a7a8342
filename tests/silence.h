#pragma once
#include <string>

namespace tests {

// The bytes of a WAV file that contains only silence: one channel, 8000 samples a second, 8 bits each.
inline std::string Silence(float seconds) {
  const auto sample_count = static_cast<std::uint32_t>(seconds * 8000);
  auto little_endian = [](std::uint32_t value, size_t byte_count) {
    return std::string(reinterpret_cast<char*>(&value), byte_count);
  };
  // Samples of 8 bits are unsigned, so silence is not 0, but 128.
  constexpr char SilentSample = '\x80';
  return "RIFF" + little_endian(36 + sample_count, 4) +  // number of bytes that follow
         "WAVEfmt " + little_endian(16, 4) +             // number of bytes before "data"
         little_endian(1, 2) +                           // not compressed
         little_endian(1, 2) +                           // channels
         little_endian(8000, 4) +                        // samples a second
         little_endian(8000, 4) +                        // bytes a second
         little_endian(1, 2) +                           // bytes a sample
         little_endian(8, 2) +                           // bits a sample
         "data" + little_endian(sample_count, 4) + std::string(sample_count, SilentSample);
}

}  // namespace tests
