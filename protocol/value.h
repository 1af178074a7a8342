#pragma once
// Writing the values of a message's fields.
#include <functional>
#include <ranges>
#include <string_view>
#include <tuple>
#include <vector>

#include "flatbuffers/flatbuffers.h"

namespace NetworkVeltrane {

// Writes a text, a list or a record, and returns its position in the message. Returns any other value as it is.
template <class T>
auto WriteField(flatbuffers::FlatBufferBuilder& builder, const T& value) {
  if constexpr (std::is_null_pointer_v<T>) {
    return 0;
  } else if constexpr (std::convertible_to<T, std::string_view>) {
    return builder.CreateString(std::string_view(value));
  } else if constexpr (std::invocable<T, flatbuffers::FlatBufferBuilder&>) {  // a Value, or a struct of fields
    return value(builder);
  } else if constexpr (std::ranges::range<const T>) {
    std::vector<decltype(WriteField(builder, *std::ranges::begin(value)))> elements;
    for (const auto& element : value) elements.push_back(WriteField(builder, element));
    return builder.CreateVector(elements);
  } else if constexpr (std::same_as<T, char16_t>) {
    return static_cast<std::uint16_t>(value);
  } else {
    return value;
  }
}

// Writes a record or message with these values for its fields. `nullptr` leaves a field out.
template <class Table, class... Values>
flatbuffers::Offset<Table> Write(flatbuffers::FlatBufferBuilder& builder, const Values&... values) {
  // The format requires that texts, lists and nested records are written before the record that contains them.
  return std::apply([&](auto... written) { return Table::Traits::Create(builder, written...); },
      std::tuple{WriteField(builder, values)...});
}
template <class Table>
flatbuffers::Offset<Table> Write(flatbuffers::FlatBufferBuilder& builder, const typename Table::Fields& fields) {
  return fields(builder);
}

// The value of a field that is a text, a list or a record. `nullptr` leaves the field out.
template <class T>
class Value {
 public:
  Value(std::nullptr_t = nullptr) {}
  // `value` can have any type that WriteField writes as a T, such as std::string for a text.
  template <class V>
  requires std::same_as<decltype(WriteField(std::declval<flatbuffers::FlatBufferBuilder&>(), std::declval<V>())),
      flatbuffers::Offset<T>>
  Value(V value) : write_([value = std::move(value)](auto& builder) { return WriteField(builder, value); }) {}

  flatbuffers::Offset<T> operator()(flatbuffers::FlatBufferBuilder& builder) const {
    return write_ ? write_(builder) : 0;
  }

 private:
  std::function<flatbuffers::Offset<T>(flatbuffers::FlatBufferBuilder&)> write_;
};

}  // namespace NetworkVeltrane
