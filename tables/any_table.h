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
  // Passes the names and values of a row's fields to `receiver`. If there is no row with this index, passes the fields
  // of a blank row.
  void (*describe)(size_t row_index, engine::Description& receiver);
  // For callers that only need the names of the fields. Also works if the table is empty.
  void DescribeBlankRow(engine::Description& receiver) const { describe(size(), receiver); }

  static std::vector<AnyTable>& All();  // in no particular order
  static const AnyTable& Named(std::string_view name);
};
