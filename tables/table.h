#pragma once
// One data table: its rows in the order of its text, and the same rows by key.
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
  static void LoadFromJson(std::string_view json);  // adds to the rows that are there
  static void Clear() {
    _dic.clear();
    _list.clear();
  }

 private:
  // Where the place of a key stands, or will.
  static size_t Find(const Id& id) {
    size_t at = std::hash<Id>()(id) * 0x9E3779B97F4A7C15u >> (64 - std::countr_zero(_dic.size()));
    while (_dic[at] && (*_list[_dic[at] - 1]).*Key != id) at = (at + 1) % _dic.size();
    return at;
  }

  static inline List<Shared<const Row>> _list;
  // A row's place in the list, from 1, at the first free slot behind its key's hash. Twice as many slots as rows at
  // least, their number a power of two.
  static inline std::vector<std::uint32_t> _dic;
};
