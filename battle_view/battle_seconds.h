#pragma once
#include <algorithm>

// Limits a time from the server to the range of 0 to 1e6 seconds. NaN becomes 0.
constexpr float ClampedBattleSeconds(float seconds) { return std::max(0.f, std::min(seconds, 1e6f)); }
