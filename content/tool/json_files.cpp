#include "content/tool/json_files.h"

#include <fstream>
#include <set>
#include <sstream>

#include <fmt/format.h>

#include <nlohmann/json.hpp>

namespace content {
namespace {

// The name of a JSON value, and the names of its members, of their members, and so on. The values are not stored.
struct Shape {
  std::string name;
  std::vector<Shape> members;
};

// Reads the shape of a JSON text. The items of a list become members without a name.
void Describe(Shape& self, engine::Description& description) {
  description.EachMember("", 0,
      [&](std::string& name, engine::Description& member) { Describe(self.members.emplace_back(name), member); });
  description.Each("", 0, [&](engine::Description& item) { Describe(self.members.emplace_back(), item); });
}

// Collects the names of all members that a record can have in JSON. The items of a list have no names, so their members
// are stored directly below the list. For "cards": [{"id": 1}], `id` is stored as a member of `cards`.
class ShapeCollector : public engine::Description {
 public:
  explicit ShapeCollector(Shape& shape) : shape_(shape) {}
  bool Has(std::string_view) override { return true; }  // makes records describe their optional members, too
  void Field(std::string_view name, std::int64_t&) override { Add(name); }
  void Field(std::string_view name, double&) override { Add(name); }
  void Field(std::string_view name, bool&) override { Add(name); }
  void Field(std::string_view name, std::string&) override { Add(name); }
  void Record(std::string_view name, engine::Callback<engine::Description&> members) override {
    ShapeCollector collector(Add(name));
    members(collector);
  }
  void Each(std::string_view name, size_t, engine::Callback<engine::Description&> item) override {
    ShapeCollector collector(Add(name));
    item(collector);
  }

 private:
  Shape& Add(std::string_view name) { return name.empty() ? shape_ : shape_.members.emplace_back(std::string(name)); }
  Shape& shape_;
};

// Throws if the JSON text has a member that the record lacks.
void CheckShape(const Shape& json, const Shape& record) {
  for (const Shape& member : json.members) {
    // `member` is an item of a list if it has no name. ShapeCollector has stored the members of such items directly
    // below the list, which is `record` here.
    if (member.name.empty()) {
      CheckShape(member, record);
      continue;
    }
    const auto found = std::ranges::find(record.members, member.name, &Shape::name);
    if (found == record.members.end()) throw std::runtime_error("unknown field \"" + member.name + "\"");
    CheckShape(member, *found);
  }
}

}  // namespace

void CheckSyntax(std::string_view json) {
  // accept() is fast, but doesn't say where the mistake is. parse() throws an exception that contains the line.
  if (!nlohmann::json::accept(json)) (void)nlohmann::json::parse(json);
}

std::string ReadJsonFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error(path + " can't be read");
  std::string text = (std::ostringstream() << file.rdbuf()).str();
  WithNameInErrors(path, [&] { CheckSyntax(text); });
  return text;
}

void CheckMembers(std::string_view json, engine::Callback<engine::Description&> describe_record) {
  Shape record;
  ShapeCollector collector(record);
  describe_record(collector);
  CheckShape(engine::FromJson<Shape>(json, engine::FaultyMembers::Skipped), record);
}

void CheckRowsHaveSameMembers(std::string_view json) {
  const auto rows = nlohmann::ordered_json::parse(json);
  std::set<std::string> names;
  for (const auto& row : rows)
    for (const auto& [name, _] : row.items()) names.insert(name);
  for (const auto& row : rows)
    for (const std::string& name : names)
      if (!row.contains(name)) throw std::runtime_error(fmt::format("there is no \"{}\" in {}", name, row.dump()));
}

void WithNameInErrors(const std::string& subject, engine::Callback<> action) {
  try {
    action();
  } catch (const std::out_of_range&) {  // thrown by List::operator[]
    throw std::runtime_error(subject + ": a list has too few entries");
  } catch (const std::exception& fault) {
    throw std::runtime_error(subject + ": " + fault.what());
  }
}

// Returns the animations of an Animator: its own, and those in the file that its member "asset" names.
static nlohmann::json AnimationsOf(const nlohmann::json& animator, const std::filesystem::path& folder) {
  const nlohmann::json none = nlohmann::json::object();
  nlohmann::json animations = animator.value("animations", none);
  constexpr std::string_view MotionFolder = "Motion/";
  const std::string asset = animator.value("asset", "");
  if (asset.starts_with(MotionFolder)) {
    const std::string file = (folder / asset.substr(MotionFolder.size())).string() + ".json";
    animations.update(nlohmann::json::parse(ReadJsonFile(file)).value("animations", none));
  }
  return animations;
}

static void CheckAnimationsOf(const nlohmann::json& object, const std::filesystem::path& folder) {
  const nlohmann::json none = nlohmann::json::object();
  const nlohmann::json animator = object.value("components", none).value("Animator", none);
  const nlohmann::json animations = AnimationsOf(animator, folder);
  const nlohmann::json states = animator.value("states", none);
  for (const auto& [_, state] : states.items())
    if (const std::string name = state.value("animation", ""); !name.empty() && !animations.contains(name))
      throw std::runtime_error(fmt::format("the Animator of {} has no animation {}", object.value("name", ""), name));
  for (const nlohmann::json& child : object.value("children", nlohmann::json::array()))
    CheckAnimationsOf(child, folder);
}

void CheckAnimations(std::string_view json, const std::filesystem::path& folder) {
  CheckAnimationsOf(nlohmann::json::parse(json), folder);
}

}  // namespace content
