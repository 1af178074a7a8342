#pragma once
#include <string>

namespace tests {

// Environment variable that tells the second program the address of the patch server's version file.
constexpr const char* VersionFileVariable = "VERSION_FILE";

// Runs a disabled test of this program in a second process, where it plays a second player. To keep both games at the
// same speed, that test can call Pause after each second of game time, which waits for the first program.
class SecondProgram {
 public:
  explicit SecondProgram(const std::string& filter);  // `filter` matches the test's name, for example "Partner.*"
  ~SecondProgram() { Kill(); }
  SecondProgram(const SecondProgram&) = delete;

  bool WaitForPause();  // Returns false if the second program has ended instead.
  void Continue();
  bool RunToEnd();  // Lets the second program run to its end without pauses. Returns whether its test passed.
  void Kill();

  std::string last_message;  // the last text that the second program passed to SendMessage

  // ---- functions for the second program ----
  static void Pause();  // returns when the first program calls Continue
  static void SendMessage(const std::string& text);

 private:
  int process_id_ = -1, socket_ = -1;
  bool is_paused_ = false, has_passed_ = false;
};

}  // namespace tests
