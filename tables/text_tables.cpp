#include "tables/text_tables.h"

#include <ranges>

#include "engine/format.h"
#include "tables/table_fields.h"

TABLE(STRINGTABLEDATA, ID, Description)
TABLE(GAMECONSTANTDATA, ID, Name, IntValue, FloatValue)
TABLE(FILTERLINGWORDDATA, ID, Words)
TABLE(LOADINGTIPDATA, LoadingTipID, LoadingTipText)
TABLE(NOTICEDATA, NImageID, Priority, ImagePath)
TABLE(SOUNDDATA, SoundID, SoundType, Path, Volume, Loop)

Shared<const TBL::GAMECONSTANTDATA> TBL::GameConstant(std::string_view name) {
  // Of several constants with the same name, the last one counts, as in VeltraneApp::InitializeGameConstantData.
  for (const auto& row : std::views::reverse(GAMECONSTANTDATA_TABLE::RowsRef()))
    if (row->Name == name) return row;
  throw std::runtime_error("there is no constant " + std::string(name));
}

std::string TBL::Text(const std::string& key, const std::string& fallback) {
  const auto row = STRINGTABLEDATA_TABLE::FindById(key);
  return row ? row->Description : fallback;
}

std::string TBL::MessageWithResult(const std::string& key, const std::string& result_format, int result) {
  const std::string text = Text(key), result_text = engine::Format(result_format, result);
  return text.empty() ? result_text : text + "\n" + result_text;
}

std::string TBL::TimeText(std::initializer_list<std::pair<const char*, int>> units) {
  std::string text;
  for (const auto& [key, count] : units)
    if (count > 0) text += (text.empty() ? "" : " ") + engine::Format(Text(key), count);
  return text;
}
