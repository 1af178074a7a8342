#pragma once
#include <optional>
#include <string>

namespace engine {

// Encrypts texts with a random key. The key is stored in a file of its own, which only the file's owner may read.
class Secrets {
 public:
  explicit Secrets(std::string key_file) : key_file_(std::move(key_file)) {}

  // `name` says which text it is, such as "GuestToken". Decrypt must be called with the same name.
  std::string Encrypt(const std::string& name, const std::string& text);
  // Returns nothing if `encrypted` was changed, or was encrypted with another key or name.
  std::optional<std::string> Decrypt(const std::string& name, const std::string& encrypted);

 private:
  bool ReadKey();  // returns false if there is no valid key file
  const std::string key_file_;
  std::string key_;
};

}  // namespace engine
