#pragma once
// Reads the JSON files of content/, and checks them for mistakes.
#include <filesystem>

#include "engine/format.h"
#include "engine/scene.h"

namespace content {

using engine::List;

// Holds a value of the enumeration E. JSON files contain the enumerator's name instead of its number, as in
// "type": "Stun".
template <class E>
struct Named {
  E value{};
  operator E() const { return value; }
};

// The names of the enumerators with the values 0 to 63; empty for a value without an enumerator.
template <class E>
constexpr auto enumerator_names = engine::EnumeratorNames<E>(std::make_index_sequence<64>());

template <class E>
void Describe(Named<E>& self, engine::Description& description) {
  std::string name(enumerator_names<E>[static_cast<size_t>(self.value)]);
  description.Field("", name);  // writes `name` to the JSON text, or replaces it by the name in the JSON text
  // `name` is only empty if the JSON text contains no name, and no enumerator has the value 0. The value then stays 0.
  if (name.empty() && self.value == E{}) return;
  const auto found = std::ranges::find(enumerator_names<E>, name);
  if (found == enumerator_names<E>.end()) throw std::runtime_error("unknown name \"" + name + "\"");
  self.value = static_cast<E>(found - enumerator_names<E>.begin());
}

void CheckSyntax(std::string_view json);            // throws if the text is not valid JSON
std::string ReadJsonFile(const std::string& path);  // returns the file's text; throws if it is not valid JSON

// Throws if the JSON text has a member that the expected type of record lacks. `describe_record` tells which type is
// expected: it must call description.Field("", record) with a record of this type, or with a list of such records.
void CheckMembers(std::string_view json, engine::Callback<engine::Description&> describe_record);

// Throws if a row of a table lacks a member that another row has. The game would silently read the missing member as 0
// or empty.
void CheckRowsHaveSameMembers(std::string_view json);

// Calls `action`. If `action` throws an exception, adds `subject` to the exception's text. `subject` is the name of the
// file or entry that `action` reads or processes.
void WithNameInErrors(const std::string& subject, engine::Callback<> action);

// Reads a file into a record, or a list of records. Throws if the file has members that the record lacks.
template <class T>
T ReadJsonFileAs(const std::string& path) {
  const std::string json = ReadJsonFile(path);
  T record;
  WithNameInErrors(path, [&] {
    CheckMembers(json, [&](engine::Description& description) { description.Field("", record); });
    record = engine::FromJson<T>(json);
  });
  return record;
}

// Reads a file like the function above, and passes the record to `use`. If `use` throws, the exception's text names the
// file.
template <class T, class Use>
void ReadJsonFileAs(const std::string& path, Use use) {
  const T record = ReadJsonFileAs<T>(path);
  WithNameInErrors(path, [&] { use(record); });
}

// Calls `add` for each plan in a list. A plan is an entry of a JSON file from which the tool makes rows of the data
// tables. If `add` throws, the exception's text names the plan.
template <class Plan, class Add>
void ForEachPlan(const List<Plan>& plans, Add add) {
  int number = 0;
  for (const Plan& plan : plans) {
    std::string name = "entry " + std::to_string(++number);
    if constexpr (requires { plan.name; }) name = plan.name;
    WithNameInErrors(name, [&] { add(plan); });
  }
}
template <class Plan, class Add>
void ForEachPlan(const std::string& path, Add add) {
  ReadJsonFileAs<List<Plan>>(path, [&](const List<Plan>& plans) { ForEachPlan(plans, add); });
}

// Checks the JSON text of a template or scene. Throws if one of its Animators uses an animation that doesn't exist.
// `folder` contains the animation files.
void CheckAnimations(std::string_view json, const std::filesystem::path& folder);

}  // namespace content
