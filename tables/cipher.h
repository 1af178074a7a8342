#pragma once
// The encryption of the data tables that the build packs: AES-128-CBC with PKCS7 padding, then Base64. The first 16
// characters of `key` are both the AES key and the initialization vector.
#include <string>
#include <string_view>

namespace TableCipher {

std::string Encrypt(std::string_view text, std::string_view key);
std::string Decrypt(std::string_view base64, std::string_view key);  // throws if it notices a wrong text or key

}  // namespace TableCipher
