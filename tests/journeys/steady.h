#pragma once
#include <functional>

namespace tests {

// While this exists, the game goes the same way in each run, however busy the machine is: random numbers have a fixed
// seed, the date is fixed, and a frame begins only after all earlier requests were answered.
class Steady {
 public:
  // `orders` is the game server's port for orders. `others` waits for other programs; it is called before each frame.
  explicit Steady(int orders, std::function<void()> others = [] {});
  ~Steady();
  Steady(const Steady&) = delete;

  bool downloads_stall = false;  // While set, no data of downloads arrives.

 private:
  const int orders_;
};

}  // namespace tests
