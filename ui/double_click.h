#pragma once
#include <utility>

#include "engine/engine.h"

// Returns true if the previous click was less than a second ago. Stores the time of this click in `last_click_time`.
inline bool IsDoubleClick(float& last_click_time) {
  const auto now = static_cast<float>(engine::Clock::now);
  return now - std::exchange(last_click_time, now) < 1;
}
