#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// Converts an amount that came from the server. Amounts that no int can hold are clamped to its range.
constexpr int ToAmount(std::int64_t value) {
  using Range = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<std::int64_t>(value, Range::min(), Range::max()));
}
constexpr int Sum(std::int64_t a, std::int64_t b) { return ToAmount(a + b); }
