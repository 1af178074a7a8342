#include "core/string_util.h"

#include <algorithm>

std::string StringUtil::ChangePathDelimeter(std::string strPath) {
  std::ranges::replace(strPath, '\\', '/');
  for (size_t at = 0; (at = strPath.find("//", at)) != strPath.npos; ++at) strPath.erase(at, 1);
  return strPath;
}
