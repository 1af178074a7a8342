#include "core/string_util.h"

#include <algorithm>

std::string StringUtil::ChangePathDelimeter(std::string strPath) {
  std::ranges::replace(strPath, '\\', '/');
  // Replaces each pair of slashes by one slash. Three slashes become two, which is intended.
  for (size_t index = 0; (index = strPath.find("//", index)) != strPath.npos; ++index) strPath.erase(index, 1);
  return strPath;
}
