#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace engine {

// Returns nothing when the file doesn't exist. Throws when it exists but can't be read.
std::optional<std::string> ReadFile(const std::string& path);

// Writes a file atomically: even after a crash or power cut, it holds either all of the old content or all of the new.
// Only its owner may read it. Creates missing folders; throws when the file can't be written.
void ReplaceFile(const std::string& path, std::string_view content);
// The same for several files of one folder, but much faster: thousands take a second. Returns the files that can't be
// written, and reports the errors.
std::set<std::string> ReplaceFiles(const std::map<std::string, std::string_view>& files);

}  // namespace engine
