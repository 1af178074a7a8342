#pragma once
#include <algorithm>

// A time that the server tells. One beyond all measure ends at its end, and what is no number is none.
constexpr float BattleSeconds(float told) { return std::max(0.f, std::min(told, 1e6f)); }
