#pragma once
// Makes many assets from one file: "Frame{rating}.svg" is made once for each entry of the list "rating".
#include <map>
#include <string>

#include "engine/scene.h"

namespace content {

using Values = std::map<std::string, std::string, std::less<>>;

// Replaces names in braces with their values. Names without a value stay, or throw.
enum class Unknown { Stays, Throws };
std::string Fill(std::string_view text, const Values& values, Unknown unknown = Unknown::Stays);

class Lists {
 public:
  static Lists Read(const std::string& file);
  void Add(const std::string& list, const std::string& name, const Values& more = {});

  // Calls back with each name that the pattern stands for, and with the values for the file's text: "{rating}" is the
  // entry's name, "{rating.color}" its member "color".
  void Each(const std::string& pattern, engine::Callback<const std::string&, const Values&> call) const;

 private:
  void Each(
      const std::string& pattern, const Values& values, engine::Callback<const std::string&, const Values&> call) const;

  std::map<std::string, engine::List<engine::StringMap<std::string>>> entries_;
};

}  // namespace content
