#include "core/string_util.h"

#include <algorithm>

std::string StringUtil::ChangePathDelimeter(std::string strPath) {
  std::ranges::replace(strPath, '\\', '/');
  // Each pair of slashes becomes one slash, so "a///b" becomes "a//b".
  for (size_t index = 0; (index = strPath.find("//", index)) != strPath.npos; ++index) strPath.erase(index, 1);
  return strPath;
}
