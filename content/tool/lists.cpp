#include "content/tool/lists.h"

#include "content/tool/json_files.h"

namespace content {

std::string ReplacePlaceholders(std::string_view text, const Values& values, MissingValue missing) {
  std::string result;
  while (true) {
    const size_t begin = text.find('{');
    const size_t end = text.find('}', begin);  // npos if '{' or '}' is missing
    if (end == text.npos) return result.append(text);
    result.append(text.substr(0, begin));
    const std::string_view name = text.substr(begin + 1, end - begin - 1);
    if (const auto found = values.find(name); found != values.end()) {
      result += found->second;
      text.remove_prefix(end + 1);
    } else {
      if (missing == MissingValue::Throws) throw std::runtime_error("{" + std::string(name) + "} has no value");
      result += '{';
      text.remove_prefix(begin + 1);
    }
  }
}

Lists Lists::Read(const std::string& file) {
  Lists lists;
  for (const auto& [name, entries] :
      engine::FromJson<engine::StringMap<engine::List<engine::StringMap<std::string>>>>(ReadJsonFile(file)))
    lists.lists_[name] = entries;
  return lists;
}

void Lists::Add(const std::string& list, const std::string& entry_name, const Values& members) {
  auto& entry = lists_[list].emplace_back();
  entry.emplace_back("name", entry_name);
  for (const auto& member : members) entry.emplace_back(member);
}

void Lists::ForEachPath(const std::string& pattern, engine::Callback<const std::string&, const Values&> call) const {
  ForEachPath(pattern, {}, call);
}

// Looks for the first list in the pattern, such as "{rating}". For each entry of this list, puts the entry's name in
// its place, and calls itself to replace the remaining lists.
void Lists::ForEachPath(
    const std::string& pattern, const Values& values, engine::Callback<const std::string&, const Values&> call) const {
  const size_t begin = pattern.find('{');
  const size_t end = pattern.find('}', begin);  // npos if '{' or '}' is missing
  if (end == pattern.npos) {
    call(pattern, values);
    return;
  }
  const std::string list = pattern.substr(begin + 1, end - begin - 1);
  const auto found = lists_.find(list);
  if (found == lists_.end()) throw std::runtime_error(pattern + ": there is no list " + list);
  for (const auto& entry : found->second) {
    Values extended = values;
    std::string entry_name;
    for (const auto& [member, value] : entry) {
      extended[list + "." + member] = value;
      if (member == "name") {
        entry_name = value;
        extended[list] = value;
      }
    }
    ForEachPath(pattern.substr(0, begin) + entry_name + pattern.substr(end + 1), extended, call);
  }
}

}  // namespace content
