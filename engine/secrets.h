#pragma once
#include <optional>
#include <string>

namespace engine {

// Seals texts with a random key in a file of its own, which only its owner may read.
class Secrets {
 public:
  explicit Secrets(std::string key_file) : file_(std::move(key_file)) {}

  // The name is sealed with the text: under another name it doesn't open.
  std::string Seal(const std::string& name, const std::string& text);
  // None when it was changed, or sealed with another key.
  std::optional<std::string> Open(const std::string& name, const std::string& sealed);

 private:
  bool ReadKey();
  const std::string file_;
  std::string key_;
};

}  // namespace engine
