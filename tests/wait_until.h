#pragma once
#include <chrono>

namespace tests {

// Calls `meanwhile` again and again until `condition` holds, for results of other threads or programs, which may take
// any time. Gives up after minutes, which only a fault takes, however busy the machine is.
template <class Condition, class Meanwhile>
bool WaitUntil(Condition condition, Meanwhile meanwhile) {
  using Time = std::chrono::steady_clock;
  for (const auto end = Time::now() + std::chrono::minutes(3); !condition(); meanwhile())
    if (Time::now() > end) return false;
  return true;
}

}  // namespace tests
