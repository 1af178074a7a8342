#include "content/tool/rows.h"

#include <cctype>
#include <filesystem>
#include <set>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "content/tool/json_files.h"
#include "tables/any_table.h"
#include "tables/text_tables.h"

namespace content {

// A text that players see, in all languages.
struct TranslatedText {
  std::string ID;
  std::optional<std::string> Korean, English;  // empty texts are allowed; nullopt is an error
};

}  // namespace content

RECORD(content::TranslatedText, ID, Korean, English)

namespace content {
namespace {

std::set<std::filesystem::path> JsonFilesIn(const std::filesystem::path& folder) {
  std::set<std::filesystem::path> files;
  for (const auto& file : std::filesystem::directory_iterator(folder))
    if (file.path().extension() == ".json") files.insert(file.path());
  return files;
}

void AddTexts(const std::string& folder, Rows& rows) {
  List<TBL::STRINGTABLEDATA> korean, english;
  for (const auto& file : JsonFilesIn(folder))
    for (const auto& text : ReadJsonFileAs<List<TranslatedText>>(file)) {
      if (!text.Korean || !text.English)
        throw std::runtime_error(file.string() + ": " + text.ID + " is not in every language");
      korean.push_back({text.ID, *text.Korean});
      english.push_back({text.ID, *text.English});
    }
  rows.Add("STRINGTABLEDATA", korean);
  rows.Add("STRINGTABLEDATA_ENGLISH", english);
}

}  // namespace

void Rows::AddJson(const std::string& table, std::string_view rows) {
  List<std::string>& texts = tables_[table];
  for (const auto& row : nlohmann::ordered_json::parse(rows)) texts.push_back(row.dump());
}

std::string Rows::TableAsJson(const std::string& name) const {
  return fmt::format("[{}]", fmt::join(tables_.at(name), ","));
}

std::map<std::string, std::string> Rows::AllTablesAsJson() const {
  std::map<std::string, std::string> tables;
  for (const auto& [name, _] : tables_) tables[name] = TableAsJson(name);
  return tables;
}

std::map<std::string, std::string> ReadTables(const std::string& folder) {
  Rows rows;
  // Files whose names begin with a capital letter are tables, such as SHOPDATA.json. AddCards, AddStages and
  // AddProgress read the others.
  for (const auto& file : JsonFilesIn(folder)) {
    const std::string name = file.stem();
    if (!std::isupper(static_cast<unsigned char>(name[0]))) continue;
    const std::string json = ReadJsonFile(file);
    WithNameInErrors(file.string(), [&] {
      const AnyTable& table = AnyTable::Named(name);
      CheckMembers(json, [&](engine::Description& members) { table.DescribeBlankRow(members); });
      CheckRowsHaveSameMembers(json);
    });
    rows.AddJson(name, json);
  }
  AddTexts(folder + "/texts", rows);
  AddCards(folder, rows);
  AddStages(folder, rows);
  AddProgress(folder, rows);
  return rows.AllTablesAsJson();
}

}  // namespace content
