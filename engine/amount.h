#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// Amounts come from the server. One that no int can hold stays at the end of the range, on its own side of 0.
constexpr int ToAmount(std::int64_t value) {
  using Range = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<std::int64_t>(value, Range::min(), Range::max()));
}
constexpr int Sum(std::int64_t a, std::int64_t b) { return ToAmount(a + b); }
