#pragma once
#include <functional>

namespace tests {

// While this object exists, the game takes exactly the same course in each run of a test: random numbers and the date
// begin with fixed values, and each frame waits for the answers to all earlier requests.
class ReproducibleRun {
 public:
  // `control_port` is the port at which the game server takes orders from tests. `wait_for_other_programs` is called in
  // each frame. If the test has started other programs that use this server, such as a second player's game, the
  // function must wait until they have sent their requests.
  explicit ReproducibleRun(int control_port, std::function<void()> wait_for_other_programs = [] {});
  ~ReproducibleRun();
  ReproducibleRun(const ReproducibleRun&) = delete;

  bool downloads_stall = false;  // true simulates a patch server that sends nothing

 private:
  const int control_connection_;
};

}  // namespace tests
