#pragma once
#include "engine/engine.h"
#include "engine/format.h"
#include "engine/graphics.h"

// The fraction of a gauge that is filled: 0 if the gauge is empty, 1 if it is full.
inline float FilledFraction(int part, int whole) {
  return part > 0 && whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0;
}

// Shows the fraction as a gauge and as a text such as "3/10".
inline void ShowFraction(Picture& gauge, Label& text, int part, int whole) {
  gauge.fill = FilledFraction(part, whole);
  text.text = engine::Format("{0}/{1}", part, whole);
}
