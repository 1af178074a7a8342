#include "engine/random.h"

#include <random>

namespace engine {

static std::mt19937_64& Numbers() {
  static std::mt19937_64 numbers(std::random_device{}());
  return numbers;
}

void Random::Seed(std::uint64_t seed) { Numbers().seed(seed); }

// The same seed must give the same numbers everywhere. So this function doesn't use std::uniform_int_distribution,
// whose numbers depend on the standard library.
int Random::Range(int min, int max) {
  if (max <= min) return min;
  return static_cast<int>(
      min + static_cast<std::int64_t>(Numbers()() % static_cast<std::uint64_t>(std::int64_t{max} - min)));
}

float Random::Range(float min, float max) {
  constexpr std::uint32_t Steps = (1u << 24) - 1;  // the highest number of 24 bits, which a float can hold exactly
  return min + (max - min) * (static_cast<float>(Numbers()() >> 40) / static_cast<float>(Steps));
}

}  // namespace engine
