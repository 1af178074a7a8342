#include "content/tool/rows.h"

#include <cctype>
#include <filesystem>

#include "content/tool/described.h"
#include "tables/text_tables.h"

namespace content {

// A text of the game in every language, which becomes a table for each.
struct TextPlan {
  std::string ID, Korean, English;
};

}  // namespace content

RECORD(content::TextPlan, ID, Korean, English)

namespace content {
namespace {

void AddTexts(const std::string& path, Rows& rows) {
  List<TBL::STRINGTABLEDATA> korean, english;
  for (const auto& text : ReadDescription<List<TextPlan>>(path)) {
    korean.push_back({text.ID, text.Korean});
    english.push_back({text.ID, text.English});
  }
  rows.Add("STRINGTABLEDATA", korean);
  rows.Add("STRINGTABLEDATA_ENGLISH", english);
}

}  // namespace

void Rows::AddText(const std::string& table, std::string_view list) {
  const size_t first = list.find('[') + 1, last = list.rfind(']');
  const std::string_view more = list.substr(first, last - first);
  std::string& text = tables_[table];
  if (text.empty()) text = "[]";
  text.pop_back();
  if (text.size() > 1 && more.find('{') != more.npos) text += ',';
  text.append(more) += ']';
}

std::map<std::string, std::string> ReadTables(const std::string& folder) {
  Rows rows;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    const std::string name = file.path().stem();
    // Tables are called as their records, and descriptions in small letters.
    if (file.path().extension() != ".json" || !std::isupper(static_cast<unsigned char>(name[0]))) continue;
    if (name == "STRINGTABLEDATA")
      AddTexts(file.path(), rows);
    else
      rows.AddText(name, ReadText(file.path()));
  }
  AddCards(folder, rows);
  AddStages(folder, rows);
  AddProgress(folder, rows);
  return rows.tables();
}

}  // namespace content
