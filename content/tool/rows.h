#pragma once
// The game's data as tables: rows written out, and rows made from shorter descriptions.
#include <map>
#include <string>

#include "engine/scene.h"

namespace content {

class Rows {
 public:
  // Appends to the table's rows.
  template <class Row>
  void Add(const std::string& table, const engine::List<Row>& rows) {
    AddText(table, engine::ToJson(rows));
  }
  void AddText(const std::string& table, std::string_view list);
  const std::map<std::string, std::string>& tables() const { return tables_; }

 private:
  std::map<std::string, std::string> tables_;
};

// Every table of the folder as JSON text, by the name of its asset: "CARDDATA", "STRINGTABLEDATA_ENGLISH".
std::map<std::string, std::string> ReadTables(const std::string& folder);

// Add the rows for cards, battles and progress from their descriptions.
void AddCards(const std::string& folder, Rows& rows);
void AddStages(const std::string& folder, Rows& rows);
void AddProgress(const std::string& folder, Rows& rows);

}  // namespace content
