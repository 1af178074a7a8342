#pragma once
#include <cstdint>

namespace tests {

// In each test, the clocks of the game and of its server start at this Unix time, so that no test depends on the real
// date. It is 10:00 on October 1, 2026, in the server's time zone (UTC+9).
constexpr std::int64_t StartTime = 1'790'816'400;

}  // namespace tests
