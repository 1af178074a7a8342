#include "engine/unicode.h"

#include <algorithm>
#include <clocale>
#include <cwctype>

#include <fmt/format.h>
#include <hb.h>

#include "engine/font.h"

namespace engine {

std::u32string ToUtf32(std::string_view text) {
  std::u32string characters;
  for (size_t index = 0; index < text.size();) characters += NextLetter(text, index);
  return characters;
}

std::string FromUtf32(std::u32string_view characters) {
  std::string text;
  for (char32_t character : characters) {
    if (character > 0x10ffff || (character >= 0xd800 && character < 0xe000)) character = 0xfffd;
    const auto add_continuation = [&](int shift) { text += static_cast<char>(0x80 | (character >> shift & 0x3f)); };
    if (character < 0x80)
      text += static_cast<char>(character);
    else if (character < 0x800) {
      text += static_cast<char>(0xc0 | character >> 6);
      add_continuation(0);
    } else if (character < 0x10000) {
      text += static_cast<char>(0xe0 | character >> 12);
      add_continuation(6);
      add_continuation(0);
    } else {
      text += static_cast<char>(0xf0 | character >> 18);
      add_continuation(12);
      add_continuation(6);
      add_continuation(0);
    }
  }
  return text;
}

std::u16string ToUtf16(std::string_view text) {
  std::u16string units;
  for (const char32_t character : ToUtf32(text)) {
    if (character < 0x10000)
      units += static_cast<char16_t>(character);
    else {
      units += static_cast<char16_t>(0xd800 + ((character - 0x10000) >> 10));
      units += static_cast<char16_t>(0xdc00 | (character & 0x3ff));
    }
  }
  return units;
}

std::string FromUtf16(std::u16string_view units) {
  std::u32string characters;
  for (size_t index = 0; index < units.size(); ++index) {
    const char32_t unit = units[index], next = index + 1 < units.size() ? units[index + 1] : 0;
    const bool is_surrogate_pair = unit >= 0xd800 && unit < 0xdc00 && next >= 0xdc00 && next < 0xe000;
    characters += is_surrogate_pair ? 0x10000 + ((unit & 0x3ff) << 10) + (next & 0x3ff) : unit;
    if (is_surrogate_pair) ++index;
  }
  return FromUtf32(characters);
}

std::string ToLower(std::string_view text) {
  static const locale_t utf8_locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::u32string characters = ToUtf32(text);
  for (char32_t& character : characters)
    character = static_cast<char32_t>(towlower_l(static_cast<wint_t>(character), utf8_locale));
  return FromUtf32(characters);
}

std::string Composed(std::string_view text) {
  std::u32string characters;
  for (const char32_t character : ToUtf32(text)) {
    hb_codepoint_t composed = 0;
    if (!characters.empty() &&
        hb_unicode_compose(hb_unicode_funcs_get_default(), characters.back(), character, &composed))
      characters.back() = composed;
    else
      characters += character;
  }
  return FromUtf32(characters);
}

static hb_unicode_general_category_t CategoryOf(char32_t character) {
  return hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
}

bool IsBlank(char32_t character) {
  return (character >= 9 && character <= 13) || (character >= 0x2000 && character <= 0x200a) ||
         std::u32string_view(U" \u0085\u00a0\u1680\u2028\u2029\u202f\u205f\u3000").find(character) !=
             std::u32string_view::npos;
}

bool IsInvisible(char32_t character) {
  // Invisible characters that don't belong to the Unicode categories Control and Format. Each range is given by its
  // first and last character.
  static constexpr std::pair<char32_t, char32_t> OtherRanges[] = {{0x034f, 0x034f}, {0x115f, 0x1160}, {0x17b4, 0x17b5},
      {0x180b, 0x180f}, {0x2800, 0x2800}, {0x3164, 0x3164}, {0xfe00, 0xfe0f}, {0xffa0, 0xffa0}, {0xfff0, 0xfff8},
      {0xe0000, 0xe0fff}};
  const hb_unicode_general_category_t category = CategoryOf(character);
  return category == HB_UNICODE_GENERAL_CATEGORY_CONTROL || category == HB_UNICODE_GENERAL_CATEGORY_FORMAT ||
         std::ranges::any_of(
             OtherRanges, [=](const auto& range) { return character >= range.first && character <= range.second; });
}

bool IsCombining(char32_t character) {
  const hb_unicode_general_category_t category = CategoryOf(character);
  return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
         category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK || category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK;
}

bool IsCaselessLetter(char32_t character) { return CategoryOf(character) == HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER; }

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
