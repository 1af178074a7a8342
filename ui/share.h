#pragma once

// How far a gauge is filled.
inline float Share(int part, int whole) {
  return part > 0 && whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0;
}
