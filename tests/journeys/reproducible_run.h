#pragma once
#include <functional>

namespace tests {

// While this object exists, the game takes exactly the same course in each run of a test: random numbers and the date
// begin with fixed values, and each frame waits for the answers to all earlier requests.
class ReproducibleRun {
 public:
  // `control_port` is the game server's port for orders from tests. Each frame calls `wait_for_other_programs`, which
  // must wait until the test's other programs, such as a second player's game, have sent their requests.
  explicit ReproducibleRun(int control_port, std::function<void()> wait_for_other_programs = [] {});
  ~ReproducibleRun();
  ReproducibleRun(const ReproducibleRun&) = delete;

  bool downloads_stall = false;  // true simulates a patch server that sends nothing

 private:
  const int control_connection_;
};

}  // namespace tests
