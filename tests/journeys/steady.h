#pragma once
#include <cstdint>
#include <functional>

namespace tests {

// While it lives, the game goes the same way each time, however busy the machine is: what happens by chance follows
// from one number, the date is always the same, and each frame begins when all has come that was asked for before it.
class Steady {
 public:
  static constexpr std::int64_t Date = 1'790'816'400;  // 10 o'clock in Korea, on the first day of October 2026

  // The port is that at which the game server takes orders. What others do meanwhile is waited for first.
  explicit Steady(int orders, std::function<void()> others = [] {});
  ~Steady();
  Steady(const Steady&) = delete;

 private:
  const int orders_;
};

}  // namespace tests
