#include "protocol/maybe.h"

#include "flatbuffers/util.h"

namespace NetworkVeltrane {

std::string FromUtf16(const std::uint16_t* units, size_t count) {
  const auto is_low = [](std::uint16_t unit) { return unit >= 0xDC00 && unit < 0xE000; };
  std::string text;
  for (size_t i = 0; i < count; ++i) {
    std::uint32_t character = units[i];
    if (character >= 0xD800 && character < 0xDC00 && i + 1 < count && is_low(units[i + 1])) {
      character = 0x10000 + (character - 0xD800) * 0x400 + (units[++i] - 0xDC00);
    } else if (character >= 0xD800 && character < 0xE000) {
      character = 0xFFFD;  // half of a pair
    }
    flatbuffers::ToUTF8(character, &text);
  }
  return text;
}

}  // namespace NetworkVeltrane
