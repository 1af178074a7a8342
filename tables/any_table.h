#pragma once
// Any data table by its name, for who treats all of them alike.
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
  void (*describe)(size_t row, engine::Description& members);  // behind the last row an empty one

  static std::vector<AnyTable>& All();  // in no order
  static const AnyTable& Named(std::string_view name);
};
