#include "tables/cipher.h"

#include <memory>
#include <stdexcept>

#include <openssl/evp.h>

namespace {

unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

// Encrypts or decrypts the bytes in place, and returns their new size. Encryption adds up to 16 bytes, so `bytes` must
// have space for `size` + 16. The first 16 characters of `key` are both the AES key and the initialization vector.
size_t EncryptOrDecrypt(bool encrypt, std::string_view key, unsigned char* bytes, size_t size) {
  if (key.size() < 16) throw std::invalid_argument("a table key has at least 16 characters");
  const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  int size_before_last_block = 0, last_block_size = 0;
  if (!EVP_CipherInit_ex(cipher.get(), EVP_aes_128_cbc(), nullptr, Bytes(key), Bytes(key), encrypt) ||
      !EVP_CipherUpdate(cipher.get(), bytes, &size_before_last_block, bytes, static_cast<int>(size)) ||
      !EVP_CipherFinal_ex(cipher.get(), bytes + size_before_last_block, &last_block_size))
    throw std::runtime_error("was not encrypted with the key in table_key.txt");
  return static_cast<size_t>(size_before_last_block + last_block_size);
}

}  // namespace

std::string TableCipher::Encrypt(std::string_view text, std::string_view key) {
  std::string bytes(text);
  bytes.resize(text.size() + 16);
  bytes.resize(EncryptOrDecrypt(true, key, Bytes(bytes), text.size()));
  std::string base64(bytes.size() / 3 * 4 + 5, '\0');  // EVP_EncodeBlock also writes a terminating 0
  base64.resize(static_cast<size_t>(EVP_EncodeBlock(Bytes(base64), Bytes(bytes), static_cast<int>(bytes.size()))));
  return base64;
}

std::string TableCipher::Decrypt(std::string_view base64, std::string_view key) {
  while (!base64.empty() && (base64.back() == '\n' || base64.back() == '\r')) base64.remove_suffix(1);
  std::string text(base64.size() / 4 * 3, '\0');
  const bool has_valid_size = !base64.empty() && base64.size() <= 1'000'000'000 && base64.size() % 4 == 0;
  if (!has_valid_size || EVP_DecodeBlock(Bytes(text), Bytes(base64), static_cast<int>(base64.size())) < 0)
    throw std::runtime_error("is no Base64");
  // EVP_DecodeBlock also writes a byte for each padding character. These bytes are not part of the text.
  const size_t padding = base64.ends_with("==") ? 2 : base64.ends_with('=') ? 1 : 0;
  text.resize(EncryptOrDecrypt(false, key, Bytes(text), text.size() - padding));
  return text;
}
