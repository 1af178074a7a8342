#pragma once
// Fills in the placeholders of texts, such as "{0}", and returns the names of enumerators.
#include <array>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>

namespace engine {

// The name of the enumerator with this value, without its type. Empty if the value has no name, or isn't from 0 to 127.
template <class E>
std::string_view NameOf(E value);

// A value to be inserted into a text.
class FormatArgument {
 public:
  template <class T>
  FormatArgument(const T& value) : value_(ToValue(value)) {}

  // Appends the value to `text`. Returns false if the value is a number that can't be written in this format. If the
  // value is a text, `format` has no effect. Examples of formats for numbers:
  //   "D2"    an integer with at least 2 digits: 07
  //   "G5"    at most 5 significant digits: 1.2346
  //   "#,0"   with thousands separators: 1,234
  //   "0.0#"  with one or two decimals: 1.0 or 1.25
  bool Append(std::string& text, std::string_view format) const;

 private:
  using Value = std::variant<std::int64_t, std::uint64_t, float, double, std::string_view>;
  template <class T>
  static Value ToValue(const T& value) {
    if constexpr (std::same_as<T, bool>)
      return std::string_view(value ? "True" : "False");
    else if constexpr (std::same_as<T, char>)
      return std::string_view(&value, 1);
    else if constexpr (std::is_enum_v<T>) {
      const std::string_view name = NameOf(value);
      return name.empty() ? Value(static_cast<std::int64_t>(value)) : Value(name);
    } else if constexpr (std::signed_integral<T>)
      return static_cast<std::int64_t>(value);
    else if constexpr (std::unsigned_integral<T>)
      return static_cast<std::uint64_t>(value);
    else if constexpr (std::floating_point<T>)
      return value;
    else
      return std::string_view(value);
  }
  Value value_;
};

// Replaces the placeholders of a text such as "{0} of {1:#,0}" by the values. Invalid placeholders stay in the text and
// cause no error, since the text may come from a data table, where a mistake must not stop the game. Floats are written
// with at most 7 significant digits.
std::string Format(std::string_view format, std::initializer_list<FormatArgument> values);
template <class... Args>
std::string Format(std::string_view format, const Args&... values) {
  return Format(format, {FormatArgument(values)...});
}
template <class T>
std::string ToText(const T& value) {
  return Format("{0}", value);
}

// ---- names of enumerators ----

template <auto Value>
consteval std::string_view EnumeratorName() {
  // __PRETTY_FUNCTION__ ends with "Value = Space::Type::Name]", or with "Value = (Space::Type)5]" if no enumerator has
  // this value.
  std::string_view text = __PRETTY_FUNCTION__;
  text.remove_suffix(1);  // the bracket
  const size_t last = text.find_last_of(":)");
  return text[last] == ':' ? text.substr(last + 1) : "";
}
template <class E, size_t... Values>
constexpr std::array<std::string_view, sizeof...(Values)> EnumeratorNames(std::index_sequence<Values...>) {
  return {EnumeratorName<static_cast<E>(Values)>()...};
}
template <class E>
std::string_view NameOf(E value) {
  static constexpr auto Names = EnumeratorNames<E>(std::make_index_sequence<128>());
  const auto index = static_cast<std::int64_t>(value);
  return index >= 0 && index < static_cast<std::int64_t>(Names.size()) ? Names[index] : "";
}

}  // namespace engine
