#pragma once
// Functions for Unicode texts, and for escaping web addresses. Texts are UTF-8; invalid bytes are read as U+FFFD, the
// replacement character.
#include <string>
#include <string_view>

namespace engine {

std::u32string ToUtf32(std::string_view text);
std::string FromUtf32(std::u32string_view characters);
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view units);

std::string ToLower(std::string_view text);  // converts the capitals of all alphabets, not only ASCII
// Joins separate Hangul letters into syllables, and letters with their accents. This is a simplified version of
// Unicode's normalization form C (NFC): it only joins characters that directly follow each other.
std::string Composed(std::string_view text);
bool IsBlank(char32_t character);
bool IsInvisible(char32_t character);       // such as joiners, control characters and Hangul fillers; false for spaces
bool IsCombining(char32_t character);       // is drawn onto the previous letter, such as an accent
bool IsCaselessLetter(char32_t character);  // belongs to a script without capitals, such as Hangul or Chinese

// Escapes a part of a web address as %XX, except for ASCII letters, digits, -._~ and the characters in `kept`.
std::string EscapeUri(std::string_view text, std::string_view kept = "");

}  // namespace engine
