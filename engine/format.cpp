#include "engine/format.h"

#include <charconv>
#include <cmath>
#include <optional>

#include <fmt/format.h>

#include "engine/device.h"

namespace engine {
namespace {

constexpr int FloatDigits = 7, DoubleDigits = 15;

// The number 0.DIGITS times ten to the power of `point`. `digits` is empty for 0.
struct Decimal {
  bool negative = false;
  std::string digits;
  int point = 0;

  void Round(int places) {  // keeps this many digits; halves are rounded away from 0
    if (places >= static_cast<int>(digits.size())) return;
    const bool up = places >= 0 && digits[places] >= '5';
    digits.resize(static_cast<size_t>(std::max(places, 0)));
    if (up) {
      while (!digits.empty() && digits.back() == '9') digits.pop_back();
      if (digits.empty()) {
        digits = "1";
        ++point;
      } else
        ++digits.back();
    }
    Trim();
  }
  void Trim() {
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.empty()) {
      negative = false;
      point = 0;
    }
  }
  std::string Whole(size_t min_digits) const {
    std::string text = digits.substr(0, static_cast<size_t>(std::max(point, 0)));
    if (point > 0) text.resize(static_cast<size_t>(point), '0');
    return text.size() < min_digits ? std::string(min_digits - text.size(), '0') + text : text;
  }
  std::string Fraction(size_t min_digits) const {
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
  decimal.Trim();
  return decimal;
}

Decimal ToDecimal(double value, int digits) {
  const std::string text = fmt::format("{:.{}e}", std::abs(value), digits - 1);  // such as 1.234560e+02
  const size_t exponent = text.find('e');
  Decimal decimal{std::signbit(value), text[0] + text.substr(2, exponent - 2)};
  decimal.point = std::stoi(text.substr(exponent + 1)) + 1;
  decimal.Trim();
  return decimal;
}

std::string FormatGeneral(Decimal number, int precision) {
  number.Round(precision);
  const std::string sign = number.negative ? "-" : "";
  if (number.point > precision || number.point <= -4) {
    const std::string rest = number.digits.substr(1);
    const int exponent = number.point - 1;
    return fmt::format("{}{}{}{}E{}{:02}", sign, number.digits[0], rest.empty() ? "" : ".", rest,
        exponent < 0 ? '-' : '+', std::abs(exponent));
  }
  const std::string fraction = number.Fraction(0);
  return sign + number.Whole(1) + (fraction.empty() ? "" : "." + fraction);
}

// In a pattern, 0 is a digit that is always written, # one that is written if needed, and a comma groups thousands.
std::optional<std::string> FormatPattern(Decimal number, std::string_view pattern) {
  if (pattern.find_first_not_of("0#,.") != pattern.npos) return std::nullopt;
  const std::string_view whole = pattern.substr(0, pattern.find('.'));
  const std::string_view fraction = whole.size() < pattern.size() ? pattern.substr(whole.size() + 1) : "";
  if (fraction.find_first_of(".,") != fraction.npos) return std::nullopt;

  number.Round(number.point + static_cast<int>(fraction.size()));
  const size_t zero = whole.find('0');
  std::string text = number.Whole(
      zero == whole.npos ? 0 : whole.size() - zero - static_cast<size_t>(std::ranges::count(whole.substr(zero), ',')));
  if (whole.find(',') != whole.npos)
    for (int at = static_cast<int>(text.size()) - 3; at > 0; at -= 3)
      text.insert(static_cast<size_t>(at), Device::group_separator);
  const std::string rest = number.Fraction(fraction.find_last_of('0') + 1);
  return (number.negative ? "-" : "") + text + (rest.empty() ? "" : "." + rest);
}

std::optional<int> ReadNumber(std::string_view digits, int fallback) {
  if (digits.empty()) return fallback;
  if (digits.size() > 2 || digits.find_first_not_of("0123456789") != digits.npos) return std::nullopt;
  return std::stoi(std::string(digits));
}

std::optional<std::string> Write(const Decimal& number, int digits, bool whole, std::string_view format) {
  const char kind = format.empty() ? 'G' : format[0];
  if (kind == 'G') {
    const std::optional<int> precision = ReadNumber(format.empty() ? format : format.substr(1), digits);
    return precision ? std::optional(FormatGeneral(number, *precision ? *precision : digits)) : std::nullopt;
  }
  if (kind == 'D' && whole) {
    const std::optional<int> min_digits = ReadNumber(format.substr(1), 1);
    return min_digits ? std::optional(
                            (number.negative ? "-" : "") + number.Whole(static_cast<size_t>(std::max(*min_digits, 1))))
                      : std::nullopt;
  }
  return FormatPattern(number, format);
}

std::optional<std::string> Write(std::string_view text, std::string_view) { return std::string(text); }
template <std::integral T>
std::optional<std::string> Write(T value, std::string_view format) {
  constexpr int AllDigits = 20;
  return Write(ToDecimal(value), AllDigits, true, format);
}
template <std::floating_point T>
std::optional<std::string> Write(T value, std::string_view format) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
  constexpr int Digits = std::same_as<T, float> ? FloatDigits : DoubleDigits;
  return Write(ToDecimal(value, Digits), Digits, false, format);
}

}  // namespace

bool FormatArgument::Append(std::string& text, std::string_view format) const {
  const std::optional<std::string> written = std::visit([&](auto value) { return Write(value, format); }, value_);
  if (written) text += *written;
  return written.has_value();
}

std::string Format(std::string_view format, std::initializer_list<FormatArgument> values) {
  std::string text;
  for (size_t at = 0; at < format.size();) {
    const char letter = format[at];
    const bool brace = letter == '{' || letter == '}';
    if (brace && at + 1 < format.size() && format[at + 1] == letter) {  // a doubled brace stands for one brace
      text += letter;
      at += 2;
      continue;
    }
    const size_t end = letter == '{' ? format.find('}', at) : format.npos;
    if (end != format.npos) {
      const std::string_view placeholder = format.substr(at + 1, end - at - 1);
      const size_t colon = std::min(placeholder.find(':'), placeholder.size());
      const std::optional<int> index = colon ? ReadNumber(placeholder.substr(0, colon), 0) : std::nullopt;
      if (index && static_cast<size_t>(*index) < values.size() &&
          values.begin()[*index].Append(text, colon < placeholder.size() ? placeholder.substr(colon + 1) : "")) {
        at = end + 1;
        continue;
      }
    }
    text += letter;
    ++at;
  }
  return text;
}

}  // namespace engine
