#pragma once
#include <string>

namespace tests {

// Environment variable for the second process: the address of the patch server's version file.
constexpr const char* VersionFileVariable = "VERSION_FILE";

// Starts this test program again in a second process, which runs a single test. This test plays the second player of a
// battle. Its name begins with DISABLED_, so a normal run of all tests skips it. To keep both games at the same speed,
// the test can call Pause after each second of game time. Pause returns when the first process calls Continue.
class SecondProcess {
 public:
  explicit SecondProcess(const std::string& filter);  // `filter` matches the test's name, for example "Partner.*"
  ~SecondProcess() { Kill(); }
  SecondProcess(const SecondProcess&) = delete;

  bool WaitForPause();  // Returns false if the second process ends without pausing again.
  void Continue();
  bool RunToEnd();  // Lets the second process run to its end without pauses. Returns whether its test passed.
  void Kill();

  std::string last_message;  // the last text that the second process passed to SendMessage

  // ---- called by the test in the second process ----
  static void Pause();
  static void SendMessage(const std::string& text);

 private:
  int process_id_ = -1, socket_ = -1;
  bool is_paused_ = false, has_passed_ = false;
};

}  // namespace tests
