#pragma once
// Unicode functions. Texts are UTF-8; invalid bytes are read as U+FFFD.
#include <string>
#include <string_view>

namespace engine {

std::u32string ToUtf32(std::string_view text);
std::string FromUtf32(std::u32string_view letters);
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view units);

std::string ToLower(std::string_view text);   // in all scripts
std::string Composed(std::string_view text);  // joins letters that are spelt in parts: ㅎㅏㄴ to 한, e and ´ to é
bool IsBlank(char32_t letter);
bool IsInvisible(char32_t letter);       // has no look of its own, such as joiners, controls and Hangul fillers
bool IsCombining(char32_t letter);       // drawn onto the letter before it, such as accents
bool IsCaselessLetter(char32_t letter);  // letters of scripts without capitals, such as Hangul and Chinese

// Escapes a part of an address, except for letters, digits, -._~ and the characters in `kept`.
std::string EscapeUri(std::string_view text, std::string_view kept = "");

}  // namespace engine
