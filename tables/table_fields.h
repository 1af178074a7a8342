#pragma once
// Defines the macro TABLE(Row, Key, all other fields...), which makes it possible to load a table from JSON. Each table
// needs this macro once, in a .cpp file.
#include <fmt/format.h>

#include "engine/device.h"
#include "engine/engine.h"
#include "tables/any_table.h"
#include "tables/table.h"

// Reads the rows from a JSON list. A null in the list becomes an empty pointer. LoadFromJson then throws an exception,
// since a Shared throws when an empty pointer is used. The messages of the exceptions have no subject, since the
// callers put the table's name before them.
template <class Row>
List<Shared<const Row>> ReadRows(std::string_view json) {
  if (const size_t start = json.find_first_not_of(" \t\r\n"); start == json.npos || json[start] != '[')
    throw std::runtime_error("is no list of rows");
  List<Shared<const Row>> rows;
  const auto read = [&](engine::Description& json_list) {
    const auto storage = std::make_shared<Row[]>(json_list.item_count());  // one allocation for all rows
    rows.reserve(json_list.item_count());
    // The empty names stand for the list itself and for the item itself.
    json_list.Each("", 0, [&](engine::Description& item) {
      Row& row = storage[rows.size()];
      rows.push_back(item.Has("") ? std::shared_ptr<const Row>(storage, &row) : nullptr);
      engine::Describe(row, item);
    });
  };
  engine::ReadJson(
      json, read, engine::Device::development ? engine::FaultyMembers::Logged : engine::FaultyMembers::Throws);
  return rows;
}

template <class Row, auto Key>
void Table<Row, Key>::LoadFromJson(std::string_view json) {
  auto new_rows = ReadRows<Row>(json);
  const size_t old_row_count = rows_.size();
  rows_.reserve(old_row_count + new_rows.size());
  for (auto& row : new_rows) rows_.push_back(std::move(row));

  // Each slot of the hash table `slots_` contains the number of a row, counted from 1, or 0 if the slot is free. The
  // old rows also need new slots, since the number of slots has changed.
  const auto old_slots = std::exchange(slots_, std::vector<std::uint32_t>(std::bit_ceil(rows_.size() * 2 + 2)));
  for (const std::uint32_t row_number : old_slots)
    if (row_number) slots_[FindSlot((*rows_[row_number - 1]).*Key)] = row_number;
  for (size_t index = old_row_count; index < rows_.size(); ++index) {
    const Id& id = (*rows_[index]).*Key;
    if constexpr (std::same_as<Id, std::string>)
      if (id.empty()) throw std::runtime_error("has a row without a key");
    std::uint32_t& slot = slots_[FindSlot(id)];
    if (slot) throw std::runtime_error(fmt::format("has two rows {}", id));
    slot = static_cast<std::uint32_t>(index + 1);
  }
}

template <class Row, auto Key>
bool RegisterTable(std::string_view name) {
  using TableType = Table<Row, Key>;
  AnyTable::All().push_back({name, TableType::Clear, TableType::LoadFromJson,
      [] { return TableType::RowsRef().size(); }, [](size_t row_index, engine::Description& receiver) {
    Row default_row;  // if there is no such row, the caller still learns the names of the fields
    const auto& rows = TableType::RowsRef();
    // The const_cast is safe: this lambda becomes AnyTable::describe, whose callers only read the fields.
    engine::Describe(row_index < rows.size() ? const_cast<Row&>(*rows[row_index]) : default_row, receiver);
  }});
  return true;
}
// TABLE specializes this variable, so that the table is registered when the program starts.
template <class Row>
const bool is_registered = false;

#define TABLE(Row, Key, ...)                       \
  RECORD(TBL::Row, Key __VA_OPT__(, ) __VA_ARGS__) \
  template class Table<TBL::Row, &TBL::Row::Key>;  \
  template <>                                      \
  const bool is_registered<TBL::Row> = RegisterTable<TBL::Row, &TBL::Row::Key>(#Row);
