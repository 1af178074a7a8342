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
// Does the same for several files of one folder, but much faster: thousands take a second. Instead of throwing, it
// reports the errors, and returns the paths of the files that could not be written.
std::set<std::string> ReplaceFiles(const std::map<std::string, std::string_view>& content_by_path);

}  // namespace engine
