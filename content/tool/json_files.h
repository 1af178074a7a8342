#pragma once
// Reads the JSON files of content/, and checks them for mistakes.
#include <array>
#include <filesystem>

#include "engine/scene.h"

namespace content {

using engine::List;

// An enumerator that JSON files give by its name, as in "type": "Stun".
template <class E>
struct Named {
  E value{};
  operator E() const { return value; }
};

// Returns "Stun" for a __PRETTY_FUNCTION__ that ends in "E_BUFFTYPE::Stun]". Returns an empty text for one that ends in
// "(E_BUFFTYPE)63]", which stands for a number without an enumerator.
constexpr std::string_view EnumeratorIn(std::string_view function) {
  function.remove_suffix(1);
  const size_t colon = function.rfind("::"), bracket = function.rfind(')');
  const bool is_number = bracket != function.npos && (colon == function.npos || bracket > colon);
  return is_number ? std::string_view() : function.substr(colon + 2);
}
template <auto Value>
constexpr std::string_view EnumeratorName() {
  return EnumeratorIn(__PRETTY_FUNCTION__);
}
template <class E, size_t... Values>
constexpr auto EnumeratorNames(std::index_sequence<Values...>) {
  return std::array{EnumeratorName<static_cast<E>(Values)>()...};
}
// The names of the enumerators with the values 0 to 63; empty for a value without an enumerator.
template <class E>
constexpr auto enumerator_names = EnumeratorNames<E>(std::make_index_sequence<64>());

template <class E>
void Describe(Named<E>& self, engine::Description& description) {
  std::string name(enumerator_names<E>[static_cast<size_t>(self.value)]);
  description.Field("", name);
  if (name.empty() && self.value == E{}) return;  // the file gives no name, so the value stays 0
  const auto found = std::ranges::find(enumerator_names<E>, name);
  if (found == enumerator_names<E>.end()) throw std::runtime_error("unknown name \"" + name + "\"");
  self.value = static_cast<E>(found - enumerator_names<E>.begin());
}

std::string ReadJsonFile(const std::string& path);  // returns the file's text; throws if it is not valid JSON

// Throws if the JSON text has a member that the record lacks. `describe` passes the record's members to its argument.
void CheckMembers(std::string_view json, engine::Callback<engine::Description&> describe);

// Reads a file into a record, or a list of records. Throws if the file has members that the record lacks.
template <class T>
T ReadDescription(const std::string& path) {
  const std::string json = ReadJsonFile(path);
  try {
    T blank;
    CheckMembers(json, [&](engine::Description& members) { members.Field("", blank); });
    return engine::FromJson<T>(json);
  } catch (const std::exception& fault) {
    throw std::runtime_error(path + ": " + fault.what());
  }
}

// Throws if a state of an Animator in the template names an animation that doesn't exist. Animations are in the
// Animator itself, or in a file of `folder` that the Animator names.
void CheckAnimations(std::string_view template_json, const std::filesystem::path& folder);

}  // namespace content
