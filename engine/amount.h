#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// For amounts that came from the server: results that no int can hold are clamped to its range.
constexpr int ClampToInt(std::int64_t value) {
  using Range = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<std::int64_t>(value, Range::min(), Range::max()));
}
constexpr int ClampedSum(std::int64_t a, std::int64_t b) { return ClampToInt(a + b); }
constexpr int ClampedDifference(std::int64_t a, std::int64_t b) { return ClampToInt(a - b); }
