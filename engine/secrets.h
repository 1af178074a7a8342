#pragma once
#include <optional>
#include <string>

namespace engine {

// Encrypts texts with a random key. The key has a file of its own, which only the file's owner may read.
class Secrets {
 public:
  explicit Secrets(std::string key_file) : file_(std::move(key_file)) {}

  // The text can only be opened under the same name.
  std::string Seal(const std::string& name, const std::string& text);
  // Returns nothing when `sealed` was changed, or sealed with another key or name.
  std::optional<std::string> Open(const std::string& name, const std::string& sealed);

 private:
  bool ReadKey();
  const std::string file_;
  std::string key_;
};

}  // namespace engine
