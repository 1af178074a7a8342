#pragma once
#include <chrono>

namespace tests {

// Does something again and again until it holds: what another thread or program does comes when it comes. Only a fault
// takes so long that this gives up, however busy the machine is.
template <class Condition, class Meanwhile>
bool Comes(Condition condition, Meanwhile meanwhile) {
  using Time = std::chrono::steady_clock;
  for (const auto end = Time::now() + std::chrono::minutes(3); !condition(); meanwhile())
    if (Time::now() > end) return false;
  return true;
}

}  // namespace tests
