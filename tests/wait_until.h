#pragma once
#include <chrono>

namespace tests {

// Waits for a result of another thread or program: calls `meanwhile` again and again until `condition` holds. Returns
// false if it does not hold within three minutes. Even on a busy machine, only a fault takes so long.
template <class Condition, class Meanwhile>
bool WaitUntil(Condition condition, Meanwhile meanwhile) {
  using Clock = std::chrono::steady_clock;
  for (const auto deadline = Clock::now() + std::chrono::minutes(3); !condition(); meanwhile())
    if (Clock::now() > deadline) return false;
  return true;
}

}  // namespace tests
