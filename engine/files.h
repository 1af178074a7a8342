#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace engine {

// Returns nothing when the file doesn't exist. Throws when it exists but can't be read.
std::optional<std::string> ReadFile(const std::string& path);

// Writes a file atomically: even after a crash or a power cut, the file has either the whole old content or the whole
// new one. Other users of the machine can't read it. Creates missing folders; throws when the file can't be written.
void ReplaceFile(const std::string& path, std::string_view content);
// Replaces many files of one folder, each of them atomically. This is much faster than calling ReplaceFile for each
// file. Logs errors instead of throwing them, and returns the paths of the files that weren't written.
std::set<std::string> ReplaceFiles(const std::map<std::string, std::string_view>& content_by_path);

}  // namespace engine
