#pragma once
// How table texts lie in the content: AES-128-CBC with PKCS7, the key being the first block's vector too, as Base64.
#include <string>
#include <string_view>

namespace TableCipher {

std::string Encrypt(std::string_view text, std::string_view key);    // its first 16 characters
std::string Decrypt(std::string_view base64, std::string_view key);  // throws when the text or the key is wrong

}  // namespace TableCipher
