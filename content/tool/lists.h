#pragma once
// Placeholders, with which one file can describe several assets: "Frame/{rating}.svg" makes one picture for each entry
// of the list "rating".
#include <map>
#include <string>

#include "engine/scene.h"

namespace content {

using Values = std::map<std::string, std::string, std::less<>>;  // by name

// What happens to a placeholder without a value. JSON texts need Stays: their own braces look like placeholders.
enum class MissingValue { Stays, Throws };

// Replaces each placeholder, such as "{color}", with the value of that name.
std::string ReplacePlaceholders(
    std::string_view text, const Values& values, MissingValue missing = MissingValue::Stays);

class Lists {
 public:
  static Lists Read(const std::string& file);
  void Add(const std::string& list, const std::string& entry_name, const Values& members = {});

  // Calls `call` for each path that `pattern` stands for, with the values for this path. For example, "Frame/{rating}"
  // stands for one path for each entry of the list "rating". If an entry has the name "SSR" and the tone "gold", its
  // path is "Frame/SSR", and its values are "SSR" for "rating" and "gold" for "rating.tone". A pattern without a list
  // stands for one path.
  void ForEachPath(const std::string& pattern, engine::Callback<const std::string&, const Values&> call) const;

 private:
  void ForEachPath(
      const std::string& pattern, const Values& values, engine::Callback<const std::string&, const Values&> call) const;

  // The entries of each list, by the list's name. Each entry consists of named values, such as "SSR" for "name" and
  // "gold" for "tone".
  std::map<std::string, engine::List<engine::StringMap<std::string>>> lists_;
};

}  // namespace content
