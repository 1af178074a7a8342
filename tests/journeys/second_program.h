#pragma once
#include <string>

namespace tests {

// Another player, in a program of his own: a disabled test of this one, which finds in its environment what it has to
// know.
class SecondProgram {
 public:
  explicit SecondProgram(const std::string& test);
  ~SecondProgram() { Ends(); }
  SecondProgram(const SecondProgram&) = delete;
  bool Ends();  // waits for it, and tells whether all went well
  void Kill();

 private:
  int process_ = -1;
  bool well_ = false;
};

}  // namespace tests
