#pragma once
#include <functional>

namespace tests {

// While this object exists, the game takes the same course in each run, however busy the machine is: random numbers
// have a fixed seed, the program starts with a fixed date, and each frame waits for the answers to all earlier
// requests.
class ReproducibleRun {
 public:
  // `control_port` is the game server's port for orders. `wait_for_other_programs` is called in each frame.
  explicit ReproducibleRun(int control_port, std::function<void()> wait_for_other_programs = [] {});
  ~ReproducibleRun();
  ReproducibleRun(const ReproducibleRun&) = delete;

  bool downloads_stall = false;  // while this is true, no data of downloads arrives

 private:
  const int control_connection_;
};

}  // namespace tests
