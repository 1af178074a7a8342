#pragma once
#include <string>

namespace tests {

// Another player, in a program of his own: a disabled test of this one, which finds in its environment what it has to
// know. The two meet by what happens, however long either takes: at each second of his game the other one waits, until
// this one lets him go on.
class SecondProgram {
 public:
  explicit SecondProgram(const std::string& test);
  ~SecondProgram() { Kill(); }
  SecondProgram(const SecondProgram&) = delete;

  bool Waits();  // when he has come that far; false when his game has ended instead
  void GoesOn();
  bool Ends();  // from now on he waits for nobody. Whether all went well
  void Kill();

  std::string told;  // his last words

  // For the other program.
  static void PassSecond();
  static void Tell(const std::string& words);

 private:
  int process_ = -1, link_ = -1;
  bool waits_ = false, well_ = false;
};

}  // namespace tests
