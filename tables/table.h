#pragma once
// One data table: its rows in the order of its text, and the same rows by key.
#include <unordered_map>

#include "engine/object.h"

using engine::List, engine::Shared;

template <class Row, auto Key>
class Table {
 public:
  using Id = std::remove_cvref_t<decltype(std::declval<Row>().*Key)>;

  static List<Shared<const Row>> Rows() { return _list; }
  static const List<Shared<const Row>>& RowsRef() { return _list; }
  static Shared<const Row> FindById(const Id& tableId) {
    const auto found = _dic.find(tableId);
    return found == _dic.end() ? nullptr : found->second;
  }
  static void LoadFromJson(std::string_view json);  // adds to the rows that are there
  static void Clear() {
    _dic.clear();
    _list.clear();
  }

 private:
  static inline List<Shared<const Row>> _list;
  static inline std::unordered_map<Id, Shared<const Row>> _dic;
};
