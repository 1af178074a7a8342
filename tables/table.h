#pragma once
// A data table: its rows, in the order of its file, and an index of them by key. A comment "ITEMDATA id" on a field of
// a row means that the field refers to the row of ITEMDATA with that key.
#include <bit>

#include "engine/object.h"

using engine::List, engine::Shared;

template <class Row, auto Key>
class Table {
 public:
  using Id = std::remove_cvref_t<decltype(std::declval<Row>().*Key)>;

  static List<Shared<const Row>> Rows() { return _list; }
  static const List<Shared<const Row>>& RowsRef() { return _list; }
  static Shared<const Row> FindById(const Id& tableId) {
    const std::uint32_t place = _dic.empty() ? 0 : _dic[Find(tableId)];
    return place ? _list[place - 1] : nullptr;
  }
  static void LoadFromJson(std::string_view json);  // adds to the existing rows
  static void Clear() {
    _dic.clear();
    _list.clear();
  }

 private:
  // The slot of a key in _dic: the one that has it, or the free one where it belongs.
  static size_t Find(const Id& id) {
    size_t at = std::hash<Id>()(id) * 0x9E3779B97F4A7C15u >> (64 - std::countr_zero(_dic.size()));
    while (_dic[at] && (*_list[_dic[at] - 1]).*Key != id) at = (at + 1) % _dic.size();
    return at;
  }

  static inline List<Shared<const Row>> _list;
  // A hash table with open addressing. A slot holds a row's place in _list, from 1, or 0 if it is free. The number of
  // slots is a power of two, and at least twice the number of rows.
  static inline std::vector<std::uint32_t> _dic;
};
