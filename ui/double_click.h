#pragma once
#include <utility>

#include "engine/engine.h"

// Whether less than a second has passed since the previous click, even if that was itself ignored as a double click.
inline bool IsDoubleClick(float& onLastClickTime) {
  const auto now = static_cast<float>(engine::Clock::now);
  return now - std::exchange(onLastClickTime, now) < 1;
}
