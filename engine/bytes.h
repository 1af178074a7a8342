#pragma once
// The binary format of our own files: numbers are little-endian, and a text follows its length.
#include <concepts>
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

class ByteReader {
 public:
  explicit ByteReader(std::string_view bytes) : left_(bytes) {}

  std::string_view Take(std::uint64_t count) {
    if (count > left_.size()) throw std::runtime_error("the data ends too early");
    const std::string_view taken = left_.substr(0, count);
    left_.remove_prefix(count);
    return taken;
  }
  template <std::integral T>
  T Number() {
    T value;
    std::memcpy(&value, Take(sizeof value).data(), sizeof value);
    return value;
  }
  std::string_view Text() { return Take(Number<std::uint32_t>()); }
  std::string_view left() const { return left_; }

 private:
  std::string_view left_;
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
