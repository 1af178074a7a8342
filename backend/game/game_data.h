#pragma once
// Loads the data tables, and calculates days and seasons.
#include <cstdint>
#include <string>

#include "tables/progress_tables.h"
#include "tables/text_tables.h"

namespace backend {

// Loads the tables from the patch server's content folder. Throws if one can't be read.
void LoadTables(const std::string& folder);

using TBL::GameConstant;

// A day of the game begins at midnight in UTC+9. All times are in Unix seconds.
constexpr std::int64_t DaySeconds = 24 * 60 * 60, UtcOffset = 9 * 60 * 60;
constexpr std::int64_t Day(std::int64_t time) { return (time + UtcOffset) / DaySeconds; }  // days since 1970, in UTC+9
constexpr std::int64_t StartOfNextDay(std::int64_t time) { return (Day(time) + 1) * DaySeconds - UtcOffset; }
std::int64_t StartOfDay(const std::string& date);  // a date as in the tables: "2026-01-31"
inline std::int64_t EndOfDay(const std::string& date) { return StartOfDay(date) + DaySeconds; }

Shared<const TBL::SEASONDATA> CurrentSeason(std::int64_t now);  // null if no season is running
int LastEndedSeason(std::int64_t now);                          // the season's id, or 0 if none has ended

}  // namespace backend
