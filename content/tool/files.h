#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace content {

std::string ReadFile(const std::filesystem::path& path);  // throws when it can't be read
// Does not write if the file has the same bytes already, so that its date only changes with its contents.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);
// Sorted paths of all files with that extension below the folder: relative to it, and without the extension.
std::vector<std::string> FilesBelow(const std::filesystem::path& folder, std::string_view extension);
std::string Hash(std::string_view bytes);  // 128 bits as 32 hexadecimal digits

}  // namespace content
