#include "content/tool/described.h"

#include <fstream>
#include <sstream>

#include <fmt/format.h>

#include <nlohmann/json.hpp>

namespace content {
namespace {

// The names of an object's members. The items of a list are members without a name.
struct Shape {
  std::string name;
  std::vector<Shape> members;
};

// Reads the shape of a JSON text.
void Describe(Shape& self, engine::Description& description) {
  description.EachMember("", 0,
      [&](std::string& name, engine::Description& member) { Describe(self.members.emplace_back(name), member); });
  description.Each("", 0, [&](engine::Description& item) { Describe(self.members.emplace_back(), item); });
}

// Collects the shape of a described record.
class Fields : public engine::Description {
 public:
  explicit Fields(Shape& shape) : shape_(shape) {}
  bool Has(std::string_view) override { return true; }
  void Field(std::string_view name, std::int64_t&) override { Add(name); }
  void Field(std::string_view name, double&) override { Add(name); }
  void Field(std::string_view name, bool&) override { Add(name); }
  void Field(std::string_view name, std::string&) override { Add(name); }
  void Record(std::string_view name, engine::Callback<engine::Description&> members) override {
    Fields fields(Add(name));
    members(fields);
  }
  void Each(std::string_view name, size_t, engine::Callback<engine::Description&> item) override {
    Fields fields(Add(name));
    item(fields);
  }

 private:
  Shape& Add(std::string_view name) { return name.empty() ? shape_ : shape_.members.emplace_back(std::string(name)); }
  Shape& shape_;
};

// Throws when `text` has a member that `record` lacks.
void CheckShape(const Shape& text, const Shape& record) {
  for (const Shape& member : text.members) {
    if (member.name.empty()) {
      CheckShape(member, record);
      continue;
    }
    const auto found = std::ranges::find(record.members, member.name, &Shape::name);
    if (found == record.members.end()) throw std::runtime_error("there is no field " + member.name);
    CheckShape(member, *found);
  }
}

}  // namespace

std::string ReadText(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error(path + " cannot be read");
  std::string text = (std::ostringstream() << file.rdbuf()).str();
  if (!nlohmann::json::accept(text)) try {
      (void)nlohmann::json::parse(text);  // throws an error that names the line
    } catch (const std::exception& fault) {
      throw std::runtime_error(path + ": " + fault.what());
    }
  return text;
}

void CheckMembers(std::string_view text, engine::Callback<engine::Description&> describe) {
  Shape known;
  Fields fields(known);
  describe(fields);
  CheckShape(engine::FromJson<Shape>(text, engine::Faulty::Skipped), known);
}

static void CheckObject(const nlohmann::json& object, const std::filesystem::path& folder) {
  const nlohmann::json none = nlohmann::json::object();
  const nlohmann::json animator = object.value("components", none).value("Animator", none);
  nlohmann::json animations = animator.value("animations", none);
  constexpr std::string_view MotionFolder = "Motion/";
  if (const std::string asset = animator.value("asset", ""); asset.starts_with(MotionFolder))
    animations.update(nlohmann::json::parse(ReadText((folder / asset.substr(MotionFolder.size())).string() + ".json"))
            .value("animations", none));
  const nlohmann::json states = animator.value("states", none);
  for (const auto& [_, state] : states.items())
    if (const std::string name = state.value("animation", ""); !name.empty() && !animations.contains(name))
      throw std::runtime_error(fmt::format("{} has no animation {}", object.value("name", ""), name));
  for (const nlohmann::json& child : object.value("children", nlohmann::json::array())) CheckObject(child, folder);
}

void CheckAnimations(std::string_view template_json, const std::filesystem::path& folder) {
  CheckObject(nlohmann::json::parse(template_json), folder);
}

}  // namespace content
