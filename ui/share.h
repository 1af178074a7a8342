#pragma once

// The filled part of a gauge, where 1 is full.
inline float Share(int part, int whole) {
  return part > 0 && whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0;
}
