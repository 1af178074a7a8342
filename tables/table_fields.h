#pragma once
// For the .cpp files that list the fields of the rows: TABLE(Row, Key, all other fields...)
#include <fmt/format.h>

#include "engine/device.h"
#include "engine/engine.h"
#include "tables/any_table.h"
#include "tables/table.h"

template <class Row, auto Key>
void Table<Row, Key>::LoadFromJson(std::string_view json) {
  if (const size_t start = json.find_first_not_of(" \t\r\n"); start == json.npos || json[start] != '[')
    throw std::runtime_error("is no list of rows");
  const auto faulty = engine::Device::development ? engine::Faulty::Skipped : engine::Faulty::Throws;
  const auto rows = engine::FromJson<List<Shared<Row>>>(json, faulty);
  _list.insert(_list.end(), rows.begin(), rows.end());
  for (const auto& row : rows) {
    const Id& id = (*row).*Key;
    if constexpr (std::same_as<Id, std::string>)
      if (id.empty()) throw std::runtime_error("has a row without a key");
    if (!_dic.emplace(id, row).second) throw std::runtime_error(fmt::format("has two rows {}", id));
  }
}

template <class Row, auto Key>
bool Enlist(std::string_view name) {
  using It = Table<Row, Key>;
  AnyTable::All().push_back({name, It::Clear, It::LoadFromJson, [] { return It::RowsRef().size(); },
                             [](size_t row, engine::Description& members) {
                               Row empty;
                               const auto& rows = It::RowsRef();
                               engine::Describe(row < rows.size() ? const_cast<Row&>(*rows[row]) : empty, members);
                             }});
  return true;
}
template <class Row>
const bool enlisted = false;

#define TABLE(Row, Key, ...)                       \
  RECORD(TBL::Row, Key __VA_OPT__(, ) __VA_ARGS__) \
  template class Table<TBL::Row, &TBL::Row::Key>;  \
  template <>                                      \
  const bool enlisted<TBL::Row> = Enlist<TBL::Row, &TBL::Row::Key>(#Row);
