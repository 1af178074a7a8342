#pragma once
// Access to the data tables by their names, for code that does the same with all tables.
#include <string_view>
#include <vector>

namespace engine {
class Description;
}

struct AnyTable {
  std::string_view name;
  void (*clear)();
  void (*load)(std::string_view json);
  size_t (*size)();
  // Passes the fields of the row with this index to `members`. If there is no such row, passes those of an empty row.
  void (*describe)(size_t row, engine::Description& members);

  static std::vector<AnyTable>& All();  // in no particular order
  static const AnyTable& Named(std::string_view name);
};
