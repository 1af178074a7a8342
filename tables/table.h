#pragma once
// A data table: its rows, in the order of the file, and a hash table that finds a row by its key.
//
// The key of a row is also called its id. The comment "ITEMDATA id" beside a field means that the field contains the id
// of a row in the table ITEMDATA.
#include <bit>

#include "engine/object.h"

using engine::List, engine::Shared;

template <class Row, auto Key>
class Table {
 public:
  using Id = std::remove_cvref_t<decltype(std::declval<Row>().*Key)>;

  static List<Shared<const Row>> Rows() { return rows_; }
  static const List<Shared<const Row>>& RowsRef() { return rows_; }
  static Shared<const Row> FindById(const Id& id) {
    const std::uint32_t row_number = slots_.empty() ? 0 : slots_[FindSlot(id)];
    return row_number ? rows_[row_number - 1] : nullptr;
  }
  static void LoadFromJson(std::string_view json);  // adds to the existing rows
  static void Clear() {
    slots_.clear();
    rows_.clear();
  }

 private:
  // Returns the index of the slot for the row with this id. If there is no such row, the slot is free.
  static size_t FindSlot(const Id& id) {
    // Multiplicative hashing: the highest bits of the product are the index of the slot. The factor distributes similar
    // ids over all slots.
    size_t slot = std::hash<Id>()(id) * 0x9E3779B97F4A7C15u >> (64 - std::countr_zero(slots_.size()));
    while (slots_[slot] && (*rows_[slots_[slot] - 1]).*Key != id) slot = (slot + 1) % slots_.size();
    return slot;
  }

  static inline List<Shared<const Row>> rows_;
  // A hash table with open addressing. A slot holds the number of a row in rows_, counted from 1, or 0 if the slot is
  // free. The number of slots is a power of two, and at least twice the number of rows.
  static inline std::vector<std::uint32_t> slots_;
};
