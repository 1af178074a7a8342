#pragma once
// Writes a message's contents as text for debugging. Don't write this text to the log, since some messages contain
// login tokens.
#include <fmt/format.h>

#include "protocol/maybe.h"

namespace NetworkVeltrane {

template <class List>
void UnpackLengthString(std::string& text, const List& list, int tabs);

// Calls function(name, value) for each field of the record.
template <class Table, class Function>
void ForEachField(const Table& table, const Function& function) {
  const auto visit_fields = [&]<size_t... Index>(std::index_sequence<Index...>) {
    (function(Table::Traits::field_names[Index], table.template get_field<Index>()), ...);
  };
  visit_fields(std::make_index_sequence<Table::Traits::fields_number>());
}

// Writes numbers and texts as " (name: value)". Nested records and lists follow, each on a line of its own.
template <class Table>
void UnpackDataString(std::string& text, const Table& table, int tabs = 0) {
  std::string records, lists;
  ForEachField(table, [&](const char* name, const auto field) {
    if constexpr (std::is_enum_v<decltype(field)>) {
      text += fmt::format(" ({}: {})", name, static_cast<int>(field));
    } else if constexpr (std::is_arithmetic_v<decltype(field)>) {
      text += fmt::format(" ({}: {})", name, field);
    } else if constexpr (std::convertible_to<decltype(field), std::string_view>) {
      if (field) text += fmt::format(" ({}: {})", name, std::string_view(field));
    } else if constexpr (requires { field.size(); }) {
      if (!field.empty()) UnpackLengthString(lists, field, tabs);
    } else if (field) {
      records += '\n' + std::string(tabs + 1, '\t');
      UnpackDataString(records, *field, tabs + 1);
    }
  });
  text += records + lists;
}

// Writes a list of numbers on one new line, as " [1, 2]". Writes a list of records with a new line for each record.
template <class List>
void UnpackLengthString(std::string& text, const List& list, int tabs) {
  const std::string line_start = '\n' + std::string(tabs + 1, '\t');
  if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(list[0])>>) {
    text += fmt::format("{} [{}]", line_start, fmt::join(list, ", "));
  } else {
    for (const auto* record : list) {
      text += line_start;
      UnpackDataString(text, *record, tabs + 1);
    }
  }
}

}  // namespace NetworkVeltrane
