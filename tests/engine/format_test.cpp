#include "engine/format.h"

#include <limits>

#include <gtest/gtest.h>

#include "engine/device.h"

using engine::Format, engine::FormatArgument;

namespace {
enum class Prize { None, Bonus_None = 2 };
}

TEST(Format, ValuesAreWrittenInTheirFormat) {
  struct Case {
    const char* expected;
    const char* format;
    FormatArgument value;
  };
  const Case cases[] = {
      // A float is written with at most 7 significant digits, a double with 15.
      {"120", "{0}", 1.2f * 100},
      {"66.66667", "{0}", 2 / 3.f * 100},
      {"0.1%", "{0:G29}%", 0.1f},
      {"0.5", "{0:G29}", 0.5f},
      {"12", "{0:G29}", 12.f},
      {"20000000", "{0:G29}", 2e7f},
      {"1.234568E+07", "{0}", 12345678.f},
      {"9999999", "{0}", 9999999.f},
      {"0.0001", "{0}", 0.0001f},
      {"1E-05", "{0}", 0.00001f},
      {"0", "{0}", -0.f},
      {"0.3", "{0}", 0.1 + 0.2},
      {"NaN", "{0:#,0}", std::numeric_limits<float>::quiet_NaN()},
      {"-Infinity", "{0}", -std::numeric_limits<double>::infinity()},
      // Halves are rounded away from zero. A float is rounded twice: first to 7 digits, and then to the digits of the
      // format. So 1.005f becomes 1.01, although its exact value is slightly less than 1.005.
      {"1.01", "{0:0.0#}", 1.005f},
      {"1.0", "{0:0.0#}", 1.f},
      {"60", "{0:0.}", 59.5f},
      {"-3", "{0:0.}", -2.5f},
      {"0", "{0:0.}", -0.4f},
      {"10", "{0:0.}", 9.96f},
      {"0.05", "{0:0.##}", 0.05},
      {"1.5", "{0:0.##}", 1.5},
      {"0", "{0:0.##}", 0.004},
      {"0", "{0:#,0}", 0},
      {"999", "{0:#,0}", 999},
      {"2,500", "{0:#,0}", 2500},
      {"-1,234,567", "{0:#,0}", -1234567},
      {"1,000", "{0:#,0}", 999.5f},
      {"07", "{0:D2}", 7},
      {"-07", "{0:D2}", -7},
      {"123", "{0:D2}", std::uint8_t{123}},
      {"-9223372036854775808", "{0}", std::numeric_limits<std::int64_t>::min()},
      {"18446744073709551615", "{0}", std::numeric_limits<std::uint64_t>::max()},
      {"True", "{0}", true},
      {"Bonus_None", "{0}", Prize::Bonus_None},
      {"1", "{0}", Prize{1}},
      {"text {0}", "{0}", "text {0}"},
  };
  for (const auto& [expected, format, value] : cases) EXPECT_EQ(Format(format, {value}), expected) << format;
}

TEST(Format, PlaceholdersCanBeRepeatedAndDoubledBracesStandForOne) {
  EXPECT_EQ(Format("{1} of {0}, {1}", 1, "two"), "two of 1, two");
  EXPECT_EQ(Format("{RequiredColor}{0}{{0}}", 5), "{RequiredColor}5{0}");
}

TEST(Format, InvalidPlaceholdersStayInTheText) {
  for (const char* broken : {"{2}", "{", "{0", "{}", "{-1}", "{0:Q}", "{0:G-1}", "{0:D999999}", "{99999999999}", "a}",
           "{0:0.0.0}", "{0 }", "{:D2}"})
    EXPECT_EQ(Format(broken, 5), broken);
  EXPECT_EQ(Format("{0:D2}", 0.5f), "{0:D2}");
}

TEST(Format, TheDeviceDeterminesTheThousandsSeparator) {
  const std::string original_separator = std::exchange(engine::Device::group_separator, "\u202f");
  EXPECT_EQ(Format("{0:#,0}", 1234567), "1\u202f234\u202f567");
  engine::Device::group_separator = original_separator;
}
