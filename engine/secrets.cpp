#include "engine/secrets.h"

#include <filesystem>
#include <memory>
#include <stdexcept>

#include <openssl/evp.h>
#include <openssl/rand.h>

#include "engine/files.h"

namespace engine {
namespace {

constexpr size_t KeySize = 32, NonceSize = 12, TagSize = 16;

void Check(int result) {
  if (result != 1) throw std::runtime_error("encrypting or decrypting a secret failed");
}

unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* Bytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }

std::string RandomBytes(size_t size) {
  std::string bytes(size, '\0');
  Check(RAND_bytes(Bytes(bytes), static_cast<int>(size)));
  return bytes;
}

enum class Task { Decrypt, Encrypt };

// Encrypts or decrypts one text with AES-256-GCM. Encrypting also computes a tag. Decrypting fails if the encrypted
// text or its tag has been changed.
class Cipher {
 public:
  Cipher(Task task, const std::string& key, const std::string& nonce, const std::string& name) {
    Check(
        EVP_CipherInit_ex(context_.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce), task == Task::Encrypt));
    int size = 0;
    // Without an output buffer, this call only includes the name in the tag. So decrypting with another name fails.
    Check(EVP_CipherUpdate(context_.get(), nullptr, &size, Bytes(name), static_cast<int>(name.size())));
  }
  std::string Run(const std::string& text) {
    std::string result(text.size(), '\0');
    int size = 0;
    if (!text.empty())
      Check(EVP_CipherUpdate(context_.get(), Bytes(result), &size, Bytes(text), static_cast<int>(text.size())));
    return result;
  }
  bool Finish() {  // when decrypting, returns false if the tag doesn't match the text
    unsigned char unused[TagSize];
    int size = 0;
    return EVP_CipherFinal_ex(context_.get(), unused, &size) == 1;
  }
  std::string GetTag() {
    std::string tag(TagSize, '\0');
    Check(EVP_CIPHER_CTX_ctrl(context_.get(), EVP_CTRL_AEAD_GET_TAG, TagSize, tag.data()));
    return tag;
  }
  void SetTag(std::string tag) {
    Check(EVP_CIPHER_CTX_ctrl(context_.get(), EVP_CTRL_AEAD_SET_TAG, TagSize, tag.data()));
  }

 private:
  std::unique_ptr<EVP_CIPHER_CTX, decltype([](EVP_CIPHER_CTX* context) { EVP_CIPHER_CTX_free(context); })> context_{
      EVP_CIPHER_CTX_new()};
};

}  // namespace

bool Secrets::ReadKey() {
  if (key_.empty())
    if (auto stored = ReadFile(key_file_); stored && stored->size() == KeySize) key_ = *stored;
  return !key_.empty();
}

std::string Secrets::Encrypt(const std::string& name, const std::string& text) {
  if (!ReadKey()) {
    if (std::filesystem::exists(key_file_)) std::filesystem::rename(key_file_, key_file_ + ".damaged");
    const std::string key = RandomBytes(KeySize);
    ReplaceFile(key_file_, key);
    key_ = key;
  }
  const std::string nonce = RandomBytes(NonceSize);
  Cipher cipher(Task::Encrypt, key_, nonce, name);
  const std::string encrypted_text = cipher.Run(text);
  if (!cipher.Finish()) throw std::runtime_error("encrypting a secret failed");
  return nonce + cipher.GetTag() + encrypted_text;
}

std::optional<std::string> Secrets::Decrypt(const std::string& name, const std::string& encrypted) {
  if (encrypted.size() < NonceSize + TagSize || !ReadKey()) return std::nullopt;
  Cipher cipher(Task::Decrypt, key_, encrypted.substr(0, NonceSize), name);
  cipher.SetTag(encrypted.substr(NonceSize, TagSize));
  const std::string text = cipher.Run(encrypted.substr(NonceSize + TagSize));
  return cipher.Finish() ? std::optional(text) : std::nullopt;
}

}  // namespace engine
