#include "core/string_util.h"

#include <algorithm>

std::string StringUtil::ChangePathDelimeter(std::string path) {
  std::ranges::replace(path, '\\', '/');
  // Replaces each pair of slashes by one slash. Three slashes become two, which is intended.
  for (size_t index = 0; (index = path.find("//", index)) != path.npos; ++index) path.erase(index, 1);
  return path;
}
