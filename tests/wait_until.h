#pragma once
#include <chrono>

namespace tests {

// Waits for another thread or program: calls `meanwhile` again and again until `condition` holds. Returns false if it
// still doesn't hold after three minutes.
template <class Condition, class Meanwhile>
bool WaitUntil(Condition condition, Meanwhile meanwhile) {
  using Clock = std::chrono::steady_clock;
  for (const auto deadline = Clock::now() + std::chrono::minutes(3); !condition(); meanwhile())
    if (Clock::now() > deadline) return false;
  return true;
}

}  // namespace tests
