#pragma once
#include <cstdint>

namespace tests {

// The Unix time at which each test begins, for the game and for its server: 10:00 on October 1, 2026, in Korea. So no
// test depends on the day, the hour or the time zone in which it runs.
constexpr std::int64_t StartTime = 1'790'816'400;

}  // namespace tests
