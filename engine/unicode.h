#pragma once
// Functions for Unicode texts, and for escaping web addresses. Texts are UTF-8; invalid bytes are read as U+FFFD, the
// replacement character.
#include <string>
#include <string_view>

namespace engine {

std::u32string ToUtf32(std::string_view text);
std::string FromUtf32(std::u32string_view letters);
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view units);

std::string ToLower(std::string_view text);  // in all scripts
// Joins Hangul parts to syllables, and letters with their accents. This is a simple version of Unicode's normal form C.
std::string Composed(std::string_view text);
bool IsBlank(char32_t letter);
bool IsInvisible(char32_t letter);       // such as joiners, control characters and Hangul fillers; false for spaces
bool IsCombining(char32_t letter);       // is drawn onto the previous letter, such as an accent
bool IsCaselessLetter(char32_t letter);  // belongs to a script without capitals, such as Hangul or Chinese

// Escapes a part of a web address as %XX, except for ASCII letters, digits, -._~ and the characters in `kept`.
std::string EscapeUri(std::string_view text, std::string_view kept = "");

}  // namespace engine
