#pragma once
// The encryption of the data tables that the build packs: AES-128-CBC with PKCS7 padding, then Base64. The first 16
// characters of `key` are both the AES key and the initialization vector.
#include <string>
#include <string_view>

namespace TableCipher {

std::string Encrypt(std::string_view text, std::string_view key);
// Throws if `base64` is not valid Base64, or if the decrypted text does not end with valid padding. A wrong key almost
// always leads to invalid padding.
std::string Decrypt(std::string_view base64, std::string_view key);

}  // namespace TableCipher
