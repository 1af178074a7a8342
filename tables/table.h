#pragma once
// A data table: its rows, in the order of the file, and a hash table that finds a row by its key.
//
// Comments on the fields of rows call these keys ids: a field with the comment "ITEMDATA id" holds the key of a row in
// the table ITEMDATA.
#include <bit>

#include "engine/object.h"

using engine::List, engine::Shared;

template <class Row, auto Key>
class Table {
 public:
  using Id = std::remove_cvref_t<decltype(std::declval<Row>().*Key)>;

  static List<Shared<const Row>> Rows() { return _list; }
  static const List<Shared<const Row>>& RowsRef() { return _list; }
  static Shared<const Row> FindById(const Id& id) {
    const std::uint32_t row_number = _dic.empty() ? 0 : _dic[FindSlot(id)];
    return row_number ? _list[row_number - 1] : nullptr;
  }
  static void LoadFromJson(std::string_view json);  // adds to the existing rows
  static void Clear() {
    _dic.clear();
    _list.clear();
  }

 private:
  // Finds the key's slot in the hash table _dic, and returns its index. For a new key, this is the free slot for it.
  static size_t FindSlot(const Id& id) {
    // Multiplicative hashing: the highest bits of the product are the index of the slot. The factor distributes similar
    // ids over all slots.
    size_t slot = std::hash<Id>()(id) * 0x9E3779B97F4A7C15u >> (64 - std::countr_zero(_dic.size()));
    while (_dic[slot] && (*_list[_dic[slot] - 1]).*Key != id) slot = (slot + 1) % _dic.size();
    return slot;
  }

  static inline List<Shared<const Row>> _list;
  // A hash table with open addressing. A slot holds the number of a row in _list, counted from 1, or 0 if the slot is
  // free. The number of slots is a power of two, and at least twice the number of rows.
  static inline std::vector<std::uint32_t> _dic;
};
