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
  if (result != 1) throw std::runtime_error("sealing a secret failed");
}

unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* Bytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }

std::string Random(size_t size) {
  std::string bytes(size, '\0');
  Check(RAND_bytes(Bytes(bytes), static_cast<int>(size)));
  return bytes;
}

// Encrypts or decrypts with AES-256-GCM.
class Cipher {
 public:
  Cipher(bool seals, const std::string& key, const std::string& nonce, const std::string& name) {
    Check(EVP_CipherInit_ex(context_.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce), seals));
    int size = 0;
    Check(EVP_CipherUpdate(context_.get(), nullptr, &size, Bytes(name), static_cast<int>(name.size())));
  }
  std::string Run(const std::string& text) {
    std::string out(text.size(), '\0');
    int size = 0;
    if (!text.empty())
      Check(EVP_CipherUpdate(context_.get(), Bytes(out), &size, Bytes(text), static_cast<int>(text.size())));
    return out;
  }
  bool Finish() {
    unsigned char none[TagSize];
    int size = 0;
    return EVP_CipherFinal_ex(context_.get(), none, &size) == 1;
  }
  void Tag(int command, std::string& tag) { Check(EVP_CIPHER_CTX_ctrl(context_.get(), command, TagSize, tag.data())); }

 private:
  std::unique_ptr<EVP_CIPHER_CTX, decltype([](EVP_CIPHER_CTX* context) { EVP_CIPHER_CTX_free(context); })> context_{
      EVP_CIPHER_CTX_new()};
};

}  // namespace

bool Secrets::ReadKey() {
  if (key_.empty())
    if (auto stored = ReadFile(file_); stored && stored->size() == KeySize) key_ = *stored;
  return !key_.empty();
}

std::string Secrets::Seal(const std::string& name, const std::string& text) {
  if (!ReadKey()) {
    if (std::filesystem::exists(file_)) std::filesystem::rename(file_, file_ + ".damaged");
    const std::string key = Random(KeySize);
    ReplaceFile(file_, key);
    key_ = key;
  }
  const std::string nonce = Random(NonceSize);
  Cipher cipher(true, key_, nonce, name);
  const std::string body = cipher.Run(text);
  std::string tag(TagSize, '\0');
  if (!cipher.Finish()) throw std::runtime_error("sealing a secret failed");
  cipher.Tag(EVP_CTRL_AEAD_GET_TAG, tag);
  return nonce + tag + body;
}

std::optional<std::string> Secrets::Open(const std::string& name, const std::string& sealed) {
  if (sealed.size() < NonceSize + TagSize || !ReadKey()) return std::nullopt;
  std::string tag = sealed.substr(NonceSize, TagSize);
  Cipher cipher(false, key_, sealed.substr(0, NonceSize), name);
  cipher.Tag(EVP_CTRL_AEAD_SET_TAG, tag);
  const std::string text = cipher.Run(sealed.substr(NonceSize + TagSize));
  return cipher.Finish() ? std::optional(text) : std::nullopt;
}

}  // namespace engine
