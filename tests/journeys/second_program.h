#pragma once
#include <string>

namespace tests {

// A second player in a process of its own. The process runs a disabled test of this same program, which gets its
// parameters from the environment. Both games stay in step, however slow either is: after each second of game time the
// second one waits until GoesOn is called.
class SecondProgram {
 public:
  explicit SecondProgram(const std::string& test);
  ~SecondProgram() { Kill(); }
  SecondProgram(const SecondProgram&) = delete;

  bool Waits();  // Blocks until it waits for GoesOn; false when it has ended instead.
  void GoesOn();
  bool Ends();  // Lets it run to its end without waiting. True when its test passed.
  void Kill();

  std::string told;  // The last text that it passed to Tell.

  // Called by the second program.
  static void PassSecond();
  static void Tell(const std::string& words);

 private:
  int process_ = -1, link_ = -1;
  bool waits_ = false, well_ = false;
};

}  // namespace tests
