#include "engine/letters.h"

#include <clocale>
#include <cwctype>

#include <fmt/format.h>
#include <hb.h>

#include "engine/font.h"

namespace engine {

std::u32string Letters(std::string_view text) {
  std::u32string letters;
  for (size_t at = 0; at < text.size();) letters += NextLetter(text, at);
  return letters;
}

std::string FromLetters(std::u32string_view letters) {
  std::string text;
  for (char32_t letter : letters) {
    if (letter > 0x10ffff || (letter >= 0xd800 && letter < 0xe000)) letter = 0xfffd;
    const auto tail = [&](int bits) { text += static_cast<char>(0x80 | (letter >> bits & 0x3f)); };
    if (letter < 0x80)
      text += static_cast<char>(letter);
    else if (letter < 0x800) {
      text += static_cast<char>(0xc0 | letter >> 6);
      tail(0);
    } else if (letter < 0x10000) {
      text += static_cast<char>(0xe0 | letter >> 12);
      tail(6);
      tail(0);
    } else {
      text += static_cast<char>(0xf0 | letter >> 18);
      tail(12);
      tail(6);
      tail(0);
    }
  }
  return text;
}

std::u16string ToUtf16(std::string_view text) {
  std::u16string units;
  for (const char32_t letter : Letters(text)) {
    if (letter < 0x10000)
      units += static_cast<char16_t>(letter);
    else {
      units += static_cast<char16_t>(0xd7c0 + (letter >> 10));
      units += static_cast<char16_t>(0xdc00 | (letter & 0x3ff));
    }
  }
  return units;
}

std::string FromUtf16(std::u16string_view units) {
  std::u32string letters;
  for (size_t at = 0; at < units.size(); ++at) {
    const char32_t unit = units[at], next = at + 1 < units.size() ? units[at + 1] : 0;
    const bool pair = unit >= 0xd800 && unit < 0xdc00 && next >= 0xdc00 && next < 0xe000;
    letters += pair ? 0x10000 + ((unit & 0x3ff) << 10) + (next & 0x3ff) : unit;
    at += pair;
  }
  return FromLetters(letters);
}

std::string ToLower(std::string_view text) {
  static const locale_t all_scripts = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::u32string letters = Letters(text);
  for (char32_t& letter : letters) letter = static_cast<char32_t>(towlower_l(static_cast<wint_t>(letter), all_scripts));
  return FromLetters(letters);
}

bool IsBlank(char32_t letter) {
  return (letter >= 9 && letter <= 13) || (letter >= 0x2000 && letter <= 0x200a) ||
         std::u32string_view(U" \u0085\u00a0\u1680\u2028\u2029\u202f\u205f\u3000").find(letter) !=
             std::u32string_view::npos;
}

bool IsOtherLetter(char32_t letter) {
  return hb_unicode_general_category(hb_unicode_funcs_get_default(), letter) ==
         HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER;
}

std::string EscapeUri(std::string_view text, std::string_view kept) {
  std::string escaped;
  for (const char c : text) {
    const bool plain = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
    if (plain || std::string_view("-._~").find(c) != std::string_view::npos || kept.find(c) != kept.npos)
      escaped += c;
    else
      escaped += fmt::format("%{:02X}", static_cast<unsigned char>(c));
  }
  return escaped;
}

}  // namespace engine
