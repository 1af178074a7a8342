#pragma once
// Access to every data table by name, for code that treats all tables alike.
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
  void (*describe)(size_t row, engine::Description& members);  // if `row` is past the end, describes an empty row

  static std::vector<AnyTable>& All();  // in no particular order
  static const AnyTable& Named(std::string_view name);
};
