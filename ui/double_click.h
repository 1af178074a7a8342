#pragma once
#include <utility>

#include "engine/engine.h"

// Whether a click comes within a second of the one before, which counts even if it was ignored itself.
inline bool IsDoubleClick(float& onLastClickTime) {
  const auto now = static_cast<float>(engine::Clock::now);
  return now - std::exchange(onLastClickTime, now) < 1;
}
