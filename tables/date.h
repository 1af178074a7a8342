#pragma once
#include <chrono>
#include <optional>
#include <string_view>

namespace TBL {

// Reads a date as the tables contain it, such as "2026-01-31". Returns nothing if the text is not an existing day.
std::optional<std::chrono::sys_days> ReadDate(std::string_view text);

}  // namespace TBL
