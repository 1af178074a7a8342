#pragma once

// The fraction of a gauge that is filled: 0 if the gauge is empty, 1 if it is full.
inline float FilledFraction(int part, int whole) {
  return part > 0 && whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0;
}
