#include "content/tool/rows.h"

#include <cctype>
#include <filesystem>
#include <set>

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
  const size_t begin = rows.find('[') + 1, end = rows.rfind(']');
  const std::string_view new_rows = rows.substr(begin, end - begin);  // without the brackets of the list
  std::string& json = tables_[table];
  if (json.empty()) json = "[]";
  json.pop_back();  // the closing bracket
  const bool has_old_rows = json.size() > 1;
  const bool has_new_rows = new_rows.find('{') != new_rows.npos;
  if (has_old_rows && has_new_rows) json += ',';
  json += new_rows;
  json += ']';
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
      // CheckMembers only needs the names of the members, so `describe` can use a blank row. It does this for the index
      // table.size(), which belongs to no row.
      CheckMembers(json, [&](engine::Description& members) { table.describe(table.size(), members); });
      CheckRowsHaveSameMembers(json);
    });
    rows.AddJson(name, json);
  }
  AddTexts(folder + "/texts", rows);
  AddCards(folder, rows);
  AddStages(folder, rows);
  AddProgress(folder, rows);
  return rows.tables();
}

}  // namespace content
