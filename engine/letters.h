#pragma once
// What is to be known of letters. Texts are UTF-8; what belongs to no letter reads as U+FFFD.
#include <string>
#include <string_view>

namespace engine {

std::u32string Letters(std::string_view text);
std::string FromLetters(std::u32string_view letters);
std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view units);

std::string ToLower(std::string_view text);  // in all scripts
bool IsBlank(char32_t letter);
bool IsOtherLetter(char32_t letter);  // neither small nor capital, as those of Hangul and Chinese

// For a part of an address; `kept` stands as it is, with letters, digits and -._~
std::string EscapeUri(std::string_view text, std::string_view kept = "");

}  // namespace engine
