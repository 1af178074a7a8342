#include "tables/any_table.h"

#include <stdexcept>
#include <string>

std::vector<AnyTable>& AnyTable::All() {
  static std::vector<AnyTable> all;
  return all;
}

const AnyTable& AnyTable::Named(std::string_view name) {
  for (const AnyTable& table : All())
    if (table.name == name) return table;
  throw std::runtime_error("no table is named " + std::string(name));
}
