#pragma once
// Access to a data table by its name, or to all data tables.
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
  // Passes the fields of a row to `receiver`. If there is no row with this index, passes the fields of a blank row.
  void (*describe)(size_t row_index, engine::Description& receiver);

  static std::vector<AnyTable>& All();  // in no particular order
  static const AnyTable& Named(std::string_view name);
};
