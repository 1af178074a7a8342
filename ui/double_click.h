#pragma once
#include <utility>

#include "engine/engine.h"

// Returns true if less than a second has passed since the previous click, and stores the time of this click. So of
// several quick clicks, only the first one returns false.
inline bool IsDoubleClick(float& last_click_time) {
  const auto now = static_cast<float>(engine::Clock::now);
  return now - std::exchange(last_click_time, now) < 1;
}
