#pragma once
// Random numbers. Tests call Seed to get the same numbers in each run.
#include <cstdint>

namespace engine {

class Random {
 public:
  static void Seed(std::uint64_t seed);      // the same seed gives the same numbers on every machine
  static int Range(int min, int max);        // min ... max - 1, or min if max <= min
  static float Range(float min, float max);  // min ... max, both included
};

}  // namespace engine
