#include "core/system_def.h"

#include <cmath>

#include <fmt/format.h>

namespace SystemDef {

static const DateTime Epoch(1970, 1, 1, 9);

std::string ToMbStr(std::int64_t bytes, unsigned decimal_digit) {
  const double megabytes = static_cast<double>(bytes) / 1024 / 1024;
  if (decimal_digit == 0) return fmt::format("{}mb", static_cast<int>(megabytes));
  std::string text = fmt::format("{:.{}f}", megabytes, decimal_digit);
  text.erase(text.find_last_not_of('0') + 1);
  if (text.back() == '.') text.pop_back();
  return text + "mb";
}

DateTime ConvertFromUnixTimestamp(double seconds) { return Epoch.AddSeconds(seconds); }
double ConvertToUnixTimestamp(const DateTime& time) { return std::floor((time - Epoch).TotalSeconds()); }
DateTime ConvertFromUnixNowTime(double seconds) { return DateTime::Now().AddSeconds(seconds); }

}  // namespace SystemDef

bool YieldInstructionCache::IsYieldCountOver() {
  if (++YieldCount <= 100) return false;
  YieldCount = 0;
  return true;
}
