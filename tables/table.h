#pragma once
// One data table: its rows in the order of its text, and the same rows by key.
//
// As source it is content/tables/NAME.json, a list of rows with the member names of TBL::NAME; what a row leaves out
// is 0 or empty. Enumerations are numbers. Rows that follow a rule (levels, grades) are made by functions of the
// content tool, which give them to LoadFromJson as engine::ToJson(List<Row>). Texts of all languages stand side by side
// in STRINGTABLEDATA.json: {"ID": "Button_Ok", "KOREAN": "확인", "ENGLISH": "OK"}.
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
