#include "content/tool/lists.h"

#include "content/tool/described.h"

namespace content {

std::string Fill(std::string_view text, const Values& values, Unknown unknown) {
  std::string filled;
  while (true) {
    const size_t begin = text.find('{'), end = text.find('}', begin);
    if (end == text.npos) return filled.append(text);
    filled.append(text.substr(0, begin));
    const std::string_view name = text.substr(begin + 1, end - begin - 1);
    if (const auto found = values.find(name); found != values.end()) {
      filled += found->second;
      text.remove_prefix(end + 1);
    } else {
      if (unknown == Unknown::Throws) throw std::runtime_error("nothing gives a value to {" + std::string(name) + "}");
      filled += '{';
      text.remove_prefix(begin + 1);
    }
  }
}

Lists Lists::Read(const std::string& file) {
  Lists lists;
  for (const auto& [name, entries] :
      engine::FromJson<engine::StringMap<engine::List<engine::StringMap<std::string>>>>(ReadText(file)))
    lists.entries_[name] = entries;
  return lists;
}

void Lists::Add(const std::string& list, const std::string& name, const Values& more) {
  auto& entry = entries_[list].emplace_back();
  entry.emplace_back("name", name);
  for (const auto& member : more) entry.emplace_back(member);
}

void Lists::Each(const std::string& pattern, engine::Callback<const std::string&, const Values&> call) const {
  Each(pattern, {}, call);
}

void Lists::Each(
    const std::string& pattern, const Values& values, engine::Callback<const std::string&, const Values&> call) const {
  const size_t begin = pattern.find('{'), end = pattern.find('}', begin);
  if (end == pattern.npos) {
    call(pattern, values);
    return;
  }
  const std::string list = pattern.substr(begin + 1, end - begin - 1);
  const auto found = entries_.find(list);
  if (found == entries_.end()) throw std::runtime_error(pattern + ": there is no list " + list);
  for (const auto& entry : found->second) {
    Values more = values;
    std::string entry_name;
    for (const auto& [member, value] : entry) {
      more[list + "." + member] = value;
      if (member != "name") continue;
      entry_name = value;
      more[list] = entry_name;
    }
    Each(pattern.substr(0, begin) + entry_name + pattern.substr(end + 1), more, call);
  }
}

}  // namespace content
