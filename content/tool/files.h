#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace content {

std::string ReadFile(const std::filesystem::path& path);  // throws when it can't be read
// Leaves a file alone that holds the same bytes already, so that nobody sees it as new.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);
// All files below the folder with that extension, without it and relative to the folder, sorted.
std::vector<std::string> FilesBelow(const std::filesystem::path& folder, std::string_view extension);
std::string Hash(std::string_view bytes);  // 128 bits as 32 hexadecimal digits

}  // namespace content
