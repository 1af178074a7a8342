#pragma once
#include <charconv>
#include <optional>
#include <string_view>

namespace engine {

// Returns the number if the whole text is a number of this type.
template <class T>
std::optional<T> ParseNumber(std::string_view text) {
  T number{};
  const char* const text_end = text.data() + text.size();
  const auto [end, error] = std::from_chars(text.data(), text_end, number);
  return error == std::errc() && end == text_end ? std::optional(number) : std::nullopt;
}

}  // namespace engine
