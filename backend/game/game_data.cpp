#include "backend/game/game_data.h"

#include <algorithm>
#include <filesystem>

#include <fmt/format.h>

#include "engine/bundle.h"
#include "engine/engine.h"
#include "table_key.h"
#include "tables/any_table.h"
#include "tables/cipher.h"
#include "tables/date.h"

namespace backend {

void LoadTables(const std::string& folder) {
  const auto bundle = engine::Bundle::Read(folder + "/assets/table/_ab");
  for (const std::string_view path : bundle->paths()) {
    const auto table = std::ranges::find(AnyTable::All(), std::filesystem::path(path).stem().string(), &AnyTable::name);
    if (!path.ends_with(".bytes") || table == AnyTable::All().end()) continue;
    const auto text = bundle->Load(path, engine::AssetKind::Text);
    table->clear();
    try {
      table->load(TableCipher::Decrypt(text->bytes, TableKey));
    } catch (const std::exception& fault) {
      throw std::runtime_error(fmt::format("{}: {} {}", folder, table->name, fault.what()));
    }
  }
}

std::int64_t StartOfDay(const std::string& date) {
  const auto day = TBL::ReadDate(date);
  if (!day) throw std::runtime_error(date + " is no date");
  return day->time_since_epoch().count() * DaySeconds - UtcOffset;
}

Shared<const TBL::SEASONDATA> CurrentSeason(std::int64_t now) {
  for (const auto& season : TBL::SEASONDATA_TABLE::RowsRef())
    if (StartOfDay(season->StartDay) <= now && now < EndOfDay(season->EndDay)) return season;
  return nullptr;
}

int LastEndedSeason(std::int64_t now) {
  int ended = 0;  // the rows are sorted by date, so the last match is the latest season
  for (const auto& season : TBL::SEASONDATA_TABLE::RowsRef())
    if (EndOfDay(season->EndDay) <= now) ended = season->SeasonID;
  return ended;
}

}  // namespace backend
