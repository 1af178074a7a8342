#pragma once
// The encryption of the data tables that the build packs: AES-128-CBC with PKCS7 padding, then Base64. The key is also
// the initialization vector.
#include <string>
#include <string_view>

namespace TableCipher {

std::string Encrypt(std::string_view text, std::string_view key);    // uses the first 16 characters of the key
std::string Decrypt(std::string_view base64, std::string_view key);  // throws if the text or the key is wrong

}  // namespace TableCipher
