#include "core/date_time.h"

#include <chrono>

#include <fmt/format.h>

#include "engine/device.h"

using namespace std::chrono;

static constexpr int DaysFromYear1To1970 = 719'162;

static year_month_day Calendar(const DateTime& time) {
  return sys_days{days{time.ticks / (TimeSpan::PerSecond * 86400) - DaysFromYear1To1970}};
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second) {
  const sys_days date = std::chrono::year{year} / month / day;
  const std::int64_t second_of_day = (hour * 60 + minute) * 60 + second;
  ticks = ((date.time_since_epoch().count() + DaysFromYear1To1970) * std::int64_t{86400} + second_of_day) *
          TimeSpan::PerSecond;
}

static DateTime FromUnix(double seconds) { return DateTime(1970, 1, 1).AddSeconds(seconds); }
DateTime DateTime::UtcNow() { return FromUnix(engine::Device::UnixTime()); }
DateTime DateTime::Now() { return FromUnix(engine::Device::UnixTime() + engine::Device::ZoneOffset()); }

int DateTime::Year() const { return static_cast<int>(Calendar(*this).year()); }
int DateTime::Month() const { return static_cast<int>(static_cast<unsigned>(Calendar(*this).month())); }
int DateTime::Day() const { return static_cast<int>(static_cast<unsigned>(Calendar(*this).day())); }

std::string DateTime::ToString(const std::string& format) const {
  const std::pair<std::string_view, int> parts[] = {{"yyyy", Year()}, {"MM", Month()}, {"dd", Day()}, {"HH", Hour()},
      {"hh", (Hour() + 11) % 12 + 1}, {"mm", Minute()}, {"ss", Second()}};
  std::string text;
  for (size_t index = 0; index < format.size();) {
    const size_t start = index;
    for (const auto& [name, value] : parts)
      if (format.compare(index, name.size(), name) == 0) {
        text += fmt::format("{:0{}}", value, name.size());
        index += name.size();
        break;
      }
    if (index == start) text += format[index++];  // copies a character that is not part of a placeholder such as yyyy
  }
  return text;
}
