#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// These functions are for calculations with numbers from the server, where an int could overflow. If the result doesn't
// fit into an int, they return the largest or the smallest int.
constexpr int ClampToInt(std::int64_t value) {
  using Range = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<std::int64_t>(value, Range::min(), Range::max()));
}
constexpr int ClampedSum(std::int64_t a, std::int64_t b) { return ClampToInt(a + b); }
constexpr int ClampedDifference(std::int64_t a, std::int64_t b) { return ClampToInt(a - b); }
