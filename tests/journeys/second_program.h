#pragma once
#include <string>

namespace tests {

// Environment variable that passes the version file's address to the second program.
constexpr const char* VersionFileVariable = "VERSION_FILE";

// A second player in a process of its own. The process runs a disabled test of this same program, which gets its
// parameters from the environment. Both games advance at the same speed, however slow either is: after each second of
// game time, the second program pauses until the first one calls Continue.
class SecondProgram {
 public:
  explicit SecondProgram(const std::string& test);
  ~SecondProgram() { Kill(); }
  SecondProgram(const SecondProgram&) = delete;

  bool WaitForPause();  // Returns false if the second program has ended instead.
  void Continue();
  bool RunToEnd();  // Lets the second program run to its end without pauses. Returns whether its test passed.
  void Kill();

  std::string last_message;  // the last text that the second program passed to SendMessage

  // Called by the second program.
  static void Pause();  // Returns when the first program calls Continue.
  static void SendMessage(const std::string& text);

 private:
  int process_id_ = -1, socket_ = -1;
  bool is_paused_ = false, has_passed_ = false;
};

}  // namespace tests
