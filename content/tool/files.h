#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace content {

std::string ReadFile(const std::filesystem::path& path);  // throws if the file can't be read
// Doesn't write if the file has the same bytes already, so that its modification time changes only with its contents.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);
// Finds all files with the extension, such as ".svg", in the folder and its subfolders. Returns their sorted paths,
// relative to the folder and without the extension, such as "Button/Gold".
std::vector<std::string> FindRelativePaths(const std::filesystem::path& folder, std::string_view extension);
std::string Hash(std::string_view bytes);  // 128 bits as 32 hexadecimal digits

}  // namespace content
