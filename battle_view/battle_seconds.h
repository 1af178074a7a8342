#pragma once
#include <algorithm>

// Limits a time from the server to the range of 0 to 1e6 seconds. NaN becomes 0.
constexpr float BattleSeconds(float told) { return std::max(0.f, std::min(told, 1e6f)); }
