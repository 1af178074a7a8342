#pragma once
// Makes the game's data tables from the files in content/tables. Some files contain complete rows. Others, such as
// characters.json, contain short descriptions from which rows are made.
#include <map>
#include <string>

#include "engine/scene.h"

namespace content {

// The rows of all tables, as JSON.
class Rows {
 public:
  template <class Row>
  void Add(const std::string& table, const engine::List<Row>& rows) {
    AddJson(table, engine::ToJson(rows));
  }
  void AddJson(const std::string& table, std::string_view rows);                // `rows` is a JSON list
  const std::map<std::string, std::string>& tables() const { return tables_; }  // by name

 private:
  std::map<std::string, std::string> tables_;
};

// Makes all tables from the files in the folder. Returns the rows of each table as JSON, by the table's name, such as
// "CARDDATA" or "STRINGTABLEDATA_ENGLISH".
std::map<std::string, std::string> ReadTables(const std::string& folder);

// These functions read the files with short descriptions, and add the rows that are made from them. AddProgress must be
// called last, since it needs the complete tables CARDDATA and SHOPDATA in `rows`.
void AddCards(const std::string& folder, Rows& rows);     // cards and monsters
void AddStages(const std::string& folder, Rows& rows);    // mazes, co-op, rounds, and opponents played by the computer
void AddProgress(const std::string& folder, Rows& rows);  // card packs, classes, upgrades, masteries and seasons

}  // namespace content
