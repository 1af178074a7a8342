#pragma once
// Dates with a time of day, but without a time zone, and the spans between them.
#include <cmath>
#include <compare>
#include <cstdint>
#include <string>

struct TimeSpan {
  std::int64_t ticks = 0;  // in units of 100 ns
  static constexpr std::int64_t PerSecond = 10'000'000;

  static TimeSpan FromSeconds(double seconds) { return {std::llround(seconds * PerSecond)}; }
  double TotalSeconds() const { return static_cast<double>(ticks) / PerSecond; }
  double TotalHours() const { return TotalSeconds() / 3600; }
  // The span's parts, as in "2 days, 3 hours, 4 minutes and 5 seconds". In a negative span, all parts are negative.
  int Days() const { return static_cast<int>(ticks / PerSecond / 86400); }
  int Hours() const { return static_cast<int>(ticks / PerSecond / 3600 % 24); }
  int Minutes() const { return static_cast<int>(ticks / PerSecond / 60 % 60); }
  int Seconds() const { return static_cast<int>(ticks / PerSecond % 60); }
  friend auto operator<=>(const TimeSpan&, const TimeSpan&) = default;
};

struct DateTime {
  std::int64_t ticks = 0;  // time since the start of the year 1, in units of 100 ns

  DateTime() = default;
  explicit constexpr DateTime(std::int64_t ticks) : ticks(ticks) {}
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
  // In tests and headless runs, these two functions return a simulated time.
  static DateTime Now();  // the device's local time
  static DateTime UtcNow();

  int Year() const;
  int Month() const;
  int Day() const;
  int Hour() const { return TimeSpan{ticks}.Hours(); }
  int Minute() const { return TimeSpan{ticks}.Minutes(); }
  int Second() const { return TimeSpan{ticks}.Seconds(); }
  DateTime Date() const { return DateTime(ticks - ticks % (TimeSpan::PerSecond * 86400)); }
  DateTime AddSeconds(double seconds) const { return DateTime(ticks + TimeSpan::FromSeconds(seconds).ticks); }

  // Replaces yyyy, MM, dd, HH (0 to 23), hh (1 to 12), mm and ss in the format, and copies everything else.
  std::string ToString(const std::string& format) const;

  friend TimeSpan operator-(const DateTime& a, const DateTime& b) { return {a.ticks - b.ticks}; }
  friend DateTime operator+(const DateTime& a, TimeSpan span) { return DateTime(a.ticks + span.ticks); }
  friend auto operator<=>(const DateTime&, const DateTime&) = default;
};
