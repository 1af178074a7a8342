#include "tables/date.h"

#include <charconv>

namespace TBL {

std::optional<std::chrono::sys_days> ReadDate(std::string_view text) {
  const char* next = text.data();
  const char* const end = next + text.size();
  const auto read = [&](auto& number) {
    const auto [number_end, error] = std::from_chars(next, end, number);
    next = number_end;
    return error == std::errc();
  };
  const auto skip_hyphen = [&] { return next != end && *next++ == '-'; };
  int year = 0;
  unsigned month = 0, day = 0;
  if (!read(year) || !skip_hyphen() || !read(month) || !skip_hyphen() || !read(day) || next != end) return std::nullopt;
  const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  if (!date.ok()) return std::nullopt;
  return date;
}

}  // namespace TBL
