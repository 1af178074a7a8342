#include "content/tool/tables.h"
namespace content {
std::vector<std::string> CheckTables() {
  std::vector<std::string> faults;
  CheckRules(faults);
  CheckReferences(faults);
  return faults;
}
}  // namespace content
