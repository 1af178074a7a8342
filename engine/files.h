#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace engine {

// None when there is no such file; throws when there is one that can't be read.
std::optional<std::string> ReadFile(const std::string& path);

// However the process or the machine ends, the file holds all of the old content or all of the new. Only its owner may
// read it. Makes missing folders; throws when it can't be written.
void ReplaceFile(const std::string& path, std::string_view content);
// The same for files of one folder, of which thousands take a second. Gives those that can't be written, and reports
// why.
std::set<std::string> ReplaceFiles(const std::map<std::string, std::string_view>& files);

}  // namespace engine
