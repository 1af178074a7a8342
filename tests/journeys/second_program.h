#pragma once
#include <string>

namespace tests {

// A second player in a process of its own. The process runs a disabled test of this same program, which gets its
// parameters from the environment. Both games stay in step, however slow either is: after each second of game time the
// second one waits until Continue is called.
class SecondProgram {
 public:
  explicit SecondProgram(const std::string& test);
  ~SecondProgram() { Kill(); }
  SecondProgram(const SecondProgram&) = delete;

  bool Waits();  // Blocks until it waits for Continue; false when it has ended instead.
  void Continue();
  bool Ends();  // Lets it run to its end without waiting. True when its test passed.
  void Kill();

  std::string last_message;  // The last text that it passed to SendMessage.

  // Called by the second program.
  static void AwaitNextSecond();
  static void SendMessage(const std::string& words);

 private:
  int process_ = -1, link_ = -1;
  bool waits_ = false, well_ = false;
};

}  // namespace tests
