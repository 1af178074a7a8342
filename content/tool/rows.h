#pragma once
// Makes the game's data tables from the files in content/tables. Some files contain complete rows. Others, such as
// characters.json, contain short descriptions from which rows are made.
#include <map>
#include <string>

#include "engine/scene.h"

namespace content {

class Rows {
 public:
  template <class Row>
  void Add(const std::string& table, const engine::List<Row>& rows) {
    engine::List<std::string>& texts = tables_[table];
    for (const Row& row : rows) texts.push_back(engine::ToJson(row));
  }
  void AddJson(const std::string& table, std::string_view rows);  // `rows` is a JSON list

  std::string TableAsJson(const std::string& name) const;      // the table's rows as a JSON list
  std::map<std::string, std::string> AllTablesAsJson() const;  // by name

 private:
  std::map<std::string, engine::List<std::string>> tables_;  // the JSON texts of the rows, by the table's name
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
