#pragma once
#include <cstdint>

namespace tests {

// The clocks of the game and of its server begin each test at this Unix time, so that no test depends on the real date.
// It is 10:00 on October 1, 2026, in the server's time zone.
constexpr std::int64_t StartTime = 1'790'816'400;

}  // namespace tests
