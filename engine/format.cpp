#include "engine/format.h"

#include <charconv>
#include <cmath>
#include <optional>

#include <fmt/format.h>

#include "engine/device.h"

namespace engine {
namespace {

constexpr int FloatDigits = 7, DoubleDigits = 15;

// The number 0.DIGITS * 10^point. For example, 12.5 has the digits "125" and the point 2, and 0.05 has "5" and -1.
struct Decimal {
  bool negative = false;
  std::string digits;  // without zeros at the end; empty for 0
  int point = 0;

  void Round(int digit_count) {  // keeps the first `digit_count` digits; halves are rounded away from 0
    if (digit_count >= static_cast<int>(digits.size())) return;
    const bool rounds_up = digit_count >= 0 && digits[digit_count] >= '5';
    digits.resize(static_cast<size_t>(std::max(digit_count, 0)));
    if (rounds_up) {
      while (!digits.empty() && digits.back() == '9') digits.pop_back();
      if (digits.empty()) {
        digits = "1";
        ++point;
      } else
        ++digits.back();
    }
    RemoveTrailingZeros();
  }
  void RemoveTrailingZeros() {
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.empty()) {
      negative = false;
      point = 0;
    }
  }
  std::string WholePart(size_t min_digits) const {
    std::string text = digits.substr(0, static_cast<size_t>(std::max(point, 0)));
    if (point > 0) text.resize(static_cast<size_t>(point), '0');
    return text.size() < min_digits ? std::string(min_digits - text.size(), '0') + text : text;
  }
  std::string FractionDigits(size_t min_digits) const {
    // The zeros before the first digit, as in 0.05.
    std::string text = digits.empty() ? "" : std::string(static_cast<size_t>(std::max(-point, 0)), '0');
    if (static_cast<int>(digits.size()) > point) text += digits.substr(static_cast<size_t>(std::max(point, 0)));
    return text.size() < min_digits ? text + std::string(min_digits - text.size(), '0') : text;
  }
};

template <std::integral T>
Decimal ToDecimal(T value) {
  Decimal decimal{value < 0, fmt::format("{}", value)};
  if (decimal.negative) decimal.digits.erase(0, 1);
  decimal.point = static_cast<int>(decimal.digits.size());
  decimal.RemoveTrailingZeros();
  return decimal;
}

Decimal ToDecimal(double value, int digit_count) {
  const std::string text = fmt::format("{:.{}e}", std::abs(value), digit_count - 1);  // such as 1.234560e+02
  const size_t exponent = text.find('e');
  Decimal decimal{std::signbit(value), text[0] + text.substr(2, exponent - 2)};
  decimal.point = std::stoi(text.substr(exponent + 1)) + 1;
  decimal.RemoveTrailingZeros();
  return decimal;
}

// Writes at most `precision` significant digits. Uses an exponent, as in 1.5E+10, if the number has more than
// `precision` digits before the decimal point, or if it is closer to 0 than 0.0001.
std::string FormatGeneral(Decimal number, int precision) {
  number.Round(precision);
  const std::string sign = number.negative ? "-" : "";
  if (number.point > precision || number.point <= -4) {
    const std::string other_digits = number.digits.substr(1);
    const int exponent = number.point - 1;
    return fmt::format("{}{}{}{}E{}{:02}", sign, number.digits[0], other_digits.empty() ? "" : ".", other_digits,
        exponent < 0 ? '-' : '+', std::abs(exponent));
  }
  const std::string decimals = number.FractionDigits(0);
  return sign + number.WholePart(1) + (decimals.empty() ? "" : "." + decimals);
}

// Writes the number in a pattern such as "#,##0.0#". "0" stands for a digit that is always written, and "#" for a digit
// that is left out if it would be a leading or trailing zero. A comma means that the thousands are separated. Returns
// nothing if the pattern is invalid.
std::optional<std::string> FormatPattern(Decimal number, std::string_view pattern) {
  if (pattern.find_first_not_of("0#,.") != pattern.npos) return std::nullopt;
  const std::string_view whole_pattern = pattern.substr(0, pattern.find('.'));
  const std::string_view fraction_pattern =
      whole_pattern.size() < pattern.size() ? pattern.substr(whole_pattern.size() + 1) : "";
  if (fraction_pattern.find_first_of(".,") != fraction_pattern.npos) return std::nullopt;

  number.Round(number.point + static_cast<int>(fraction_pattern.size()));
  // From the pattern's first 0 on, all digits are written: "#,000" turns 7 into "007".
  const std::string_view required = whole_pattern.substr(std::min(whole_pattern.find('0'), whole_pattern.size()));
  std::string text = number.WholePart(required.size() - static_cast<size_t>(std::ranges::count(required, ',')));
  if (whole_pattern.find(',') != whole_pattern.npos)
    for (int position = static_cast<int>(text.size()) - 3; position > 0; position -= 3)
      text.insert(static_cast<size_t>(position), Device::group_separator);
  const std::string decimals = number.FractionDigits(fraction_pattern.find_last_of('0') + 1);
  return (number.negative ? "-" : "") + text + (decimals.empty() ? "" : "." + decimals);
}

// Reads a number of one or two digits. Returns `fallback` if `digits` is empty, and nothing if `digits` is invalid.
std::optional<int> ReadNumber(std::string_view digits, int fallback) {
  if (digits.empty()) return fallback;
  if (digits.size() > 2 || digits.find_first_not_of("0123456789") != digits.npos) return std::nullopt;
  return std::stoi(std::string(digits));
}

// Returns the number as text, or nothing if the format is invalid. "G5" means at most 5 significant digits, and "D2" an
// integer with at least 2 digits. Other formats are patterns such as "#,0", which FormatPattern explains.
std::optional<std::string> Write(const Decimal& number, int max_digits, bool is_integer, std::string_view format) {
  if (format.empty()) return FormatGeneral(number, max_digits);
  if (format[0] == 'G') {
    const std::optional<int> precision = ReadNumber(format.substr(1), 0);
    if (!precision) return std::nullopt;
    return FormatGeneral(number, *precision > 0 ? *precision : max_digits);
  }
  if (format[0] == 'D' && is_integer) {
    const std::optional<int> min_digits = ReadNumber(format.substr(1), 1);
    if (!min_digits) return std::nullopt;
    return (number.negative ? "-" : "") + number.WholePart(static_cast<size_t>(std::max(*min_digits, 1)));
  }
  return FormatPattern(number, format);
}

std::optional<std::string> Write(std::string_view text, std::string_view) { return std::string(text); }
template <std::integral T>
std::optional<std::string> Write(T value, std::string_view format) {
  constexpr int AllDigits = 20;
  return Write(ToDecimal(value), AllDigits, /*is_integer=*/true, format);
}
template <std::floating_point T>
std::optional<std::string> Write(T value, std::string_view format) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
  constexpr int Digits = std::same_as<T, float> ? FloatDigits : DoubleDigits;
  return Write(ToDecimal(value, Digits), Digits, /*is_integer=*/false, format);
}

}  // namespace

bool FormatArgument::Append(std::string& text, std::string_view format) const {
  const std::optional<std::string> written = std::visit([&](auto value) { return Write(value, format); }, value_);
  if (written) text += *written;
  return written.has_value();
}

// Appends the value to which a placeholder refers. `placeholder` is the text between the braces, such as "0" or
// "1:#,0": the value's index and an optional format. Returns false if the placeholder is invalid.
static bool AppendValue(std::string& text, std::string_view placeholder, std::initializer_list<FormatArgument> values) {
  const size_t colon = std::min(placeholder.find(':'), placeholder.size());
  const std::string_view value_format = placeholder.substr(std::min(colon + 1, placeholder.size()));
  const std::optional<int> index = colon > 0 ? ReadNumber(placeholder.substr(0, colon), 0) : std::nullopt;
  if (!index || static_cast<size_t>(*index) >= values.size()) return false;
  return values.begin()[*index].Append(text, value_format);
}

std::string Format(std::string_view format, std::initializer_list<FormatArgument> values) {
  std::string text;
  for (size_t position = 0; position < format.size();) {
    const char character = format[position];
    const bool is_brace = character == '{' || character == '}';
    const bool is_doubled = format.substr(position + 1).starts_with(character);
    if (is_brace && is_doubled) {  // "{{" and "}}" stand for one brace
      text += character;
      position += 2;
      continue;
    }
    const size_t end = character == '{' ? format.find('}', position) : format.npos;
    if (end != format.npos && AppendValue(text, format.substr(position + 1, end - position - 1), values)) {
      position = end + 1;
      continue;
    }
    text += character;
    ++position;
  }
  return text;
}

}  // namespace engine
