#pragma once
// Reads and writes the numbers and texts of binary files. Numbers are little-endian. They are copied unchanged, so the
// computer must be little-endian, too. A text begins with its length in bytes, as a 32-bit number.
#include <concepts>
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

class ByteReader {
 public:
  explicit ByteReader(std::string_view bytes) : remaining_(bytes) {}

  // Removes the next `count` bytes from remaining(), and returns them. Throws if there are fewer.
  std::string_view Take(std::uint64_t count) {
    if (count > remaining_.size()) throw std::runtime_error("the data ends too early");
    const std::string_view taken = remaining_.substr(0, count);
    remaining_.remove_prefix(count);
    return taken;
  }
  template <std::integral T>
  T Number() {
    T value;
    std::memcpy(&value, Take(sizeof value).data(), sizeof value);
    return value;
  }
  std::string_view Text() { return Take(Number<std::uint32_t>()); }
  std::string_view remaining() const { return remaining_; }

 private:
  std::string_view remaining_;
};

class ByteWriter {
 public:
  std::string bytes;

  template <std::integral T>
  void Number(T value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
  }
  void Text(std::string_view text) {
    Number(static_cast<std::uint32_t>(text.size()));
    bytes += text;
  }
};

}  // namespace engine
