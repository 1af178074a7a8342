#pragma once
// Reads the short descriptions from which table rows are made. They give enumerators by name.
#include <array>
#include <filesystem>

#include "engine/scene.h"

namespace content {

using engine::List;

// An enumeration whose value a description gives by its name: "type": "Stun".
template <class E>
struct Named {
  E value{};
  operator E() const { return value; }
};

template <class E, size_t... Values>
constexpr auto NamesOf(std::index_sequence<Values...>) {
  // __PRETTY_FUNCTION__ ends in "E_BUFFTYPE::Stun]", or in "(E_BUFFTYPE)63]" for a number without a name.
  constexpr auto spelled = []<E V>() { return std::string_view(__PRETTY_FUNCTION__); };
  return std::array {
    [](std::string_view text) {
    text.remove_suffix(1);
    const size_t colon = text.rfind("::"), bracket = text.rfind(')');
    return bracket != text.npos && (colon == text.npos || bracket > colon) ? std::string_view()
                                                                           : text.substr(colon + 2);
  }(spelled.template operator()<static_cast<E>(Values)>())...
  };
}
// The names of the enumerators 0 to 63; empty for a number without an enumerator.
template <class E>
constexpr auto names = NamesOf<E>(std::make_index_sequence<64>());

template <class E>
void Describe(Named<E>& self, engine::Description& description) {
  std::string name(names<E>[static_cast<size_t>(self.value)]);
  description.Field("", name);
  const auto found = std::ranges::find(names<E>, name);
  if (name.empty() && self.value == E{}) return;
  if (found == names<E>.end()) throw std::runtime_error("there is no " + name);
  self.value = static_cast<E>(found - names<E>.begin());
}

std::string ReadText(const std::string& path);  // throws if the file is not valid JSON

// Throws when the text has a member that the record lacks.
void CheckMembers(std::string_view text, engine::Callback<engine::Description&> describe);

template <class T>
T ReadDescription(const std::string& path) {
  const std::string text = ReadText(path);
  try {
    T blank;
    CheckMembers(text, [&](engine::Description& fields) { fields.Field("", blank); });
    return engine::FromJson<T>(text);
  } catch (const std::exception& fault) {
    throw std::runtime_error(path + ": " + fault.what());
  }
}

// Throws if a state of an Animator plays an animation that neither the template nor its file in the folder has.
void CheckAnimations(std::string_view template_json, const std::filesystem::path& folder);

}  // namespace content
