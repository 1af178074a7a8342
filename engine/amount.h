#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// The server can send any amounts, so a calculation with them may leave the range of int. These functions return the
// nearest int instead.
constexpr int ClampToInt(std::int64_t value) {
  using Range = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<std::int64_t>(value, Range::min(), Range::max()));
}
constexpr int ClampedSum(std::int64_t a, std::int64_t b) { return ClampToInt(a + b); }
constexpr int ClampedDifference(std::int64_t a, std::int64_t b) { return ClampToInt(a - b); }
