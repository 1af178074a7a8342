#include "tables/text_tables.h"

#include "tables/table_fields.h"

TABLE(STRINGTABLEDATA, ID, Description)
TABLE(GAMECONSTANTDATA, ID, Name, IntValue, FloatValue)
TABLE(FILTERLINGWORDDATA, ID, Words)
TABLE(LOADINGTIPDATA, LoadingTipID, LoadingTipText)
TABLE(NOTICEDATA, NImageID, Priority, ImagePath)
TABLE(SOUNDDATA, SoundID, SoundType, Path, Volume, Loop)

std::string TBL::Text(const std::string& key, const std::string& fallback) {
  const auto row = STRINGTABLEDATA_TABLE::FindById(key);
  return row ? row->Description : fallback;
}
