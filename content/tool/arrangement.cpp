#include "content/tool/arrangement.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace content {
namespace {

using Json = nlohmann::ordered_json;
using Paint = std::function<std::string(std::string_view)>;

constexpr int ClickSound = 100003;  // row of SOUNDDATA

// Merges both; `over` overrides `base`, and children with the same name are merged.
Json Merge(Json base, const Json& over) {
  if (!base.is_object() || !over.is_object()) return over;
  for (const auto& [name, value] : over.items()) {
    if (name != "children") {
      base[name] = base.contains(name) ? Merge(base[name], value) : value;
      continue;
    }
    Json& children = base["children"];
    for (const Json& child : value) {
      auto same = std::ranges::find_if(
          children, [&](const Json& existing) { return existing.value("name", "") == child.value("name", ""); });
      if (same == children.end()) {
        children.push_back(child);
      } else {
        *same = Merge(*same, child);
      }
    }
  }
  return base;
}

Json Vector(std::initializer_list<float> numbers) {
  Json vector = Json::object();
  for (const char* name = "xyz"; const float number : numbers) vector[std::string(1, *name++)] = number;
  return vector;
}

// Turns the name of a point, such as "Top", "BottomLeft" or "Center", into fractions of the parent's width and height.
std::pair<float, float> Point(const std::string& from) {
  const bool top = from.starts_with("Top"), bottom = from.starts_with("Bottom");
  const std::string side = from.substr(top ? 3 : bottom ? 6 : 0);  // the part after "Top" or "Bottom"
  const bool left = side == "Left", right = side == "Right", middle = side == (top || bottom ? "" : "Center");
  if (!left && !right && !middle) throw std::runtime_error("no point is called " + from);
  const float x = left ? 0.f : right ? 1.f : 0.5f;
  const float y = top ? 1.f : bottom ? 0.f : 0.5f;
  return {x, y};
}

class Expander {
 public:
  Expander(const Json& widgets, const Paint& paint) : widgets_(widgets), paint_(paint) {}

  Json ExpandObject(Json source, int depth = 0) const {
    ExpandUse(source, depth);
    Json object = Json::object(), components = source.value("components", Json::object());
    Json children = source.value("children", Json::array());
    Json rectangle = Json::object();  // values from the short form
    for (const auto& [name, value] : source.items()) {
      if (name == "components" || name == "children") continue;
      if (std::isupper(static_cast<unsigned char>(name[0])))
        components[name] = components.contains(name) ? Merge(components[name], value) : value;
      else if (name == "at")
        object["position"] = Numbers(value);
      else if (name == "size")
        rectangle["sizeDelta"] = Numbers(value);
      else if (name == "from")
        Anchor(rectangle, value);
      else if (name == "fill")
        Fill(object, rectangle, value);
      else if (name == "sprite")
        components["Picture"]["sprite"] = "Picture/" + value.get<std::string>();
      else if (name != "text" && name != "key")
        object[name] = value;
    }
    if (source.contains("key")) SetKey(components, children, source["key"]);
    if (source.contains("text")) SetText(components, children, source["text"]);
    if (!rectangle.empty())
      components["Rectangle"] =
          components.contains("Rectangle") ? Merge(rectangle, components["Rectangle"]) : rectangle;
    for (const char* component : {"Button", "Toggle", "Dropdown"})
      if (components.contains(component) && !components.contains("UIButtonSound"))
        components["UIButtonSound"]["SoundID"] = ClickSound;
    ExpandValues(components, depth);
    if (!components.empty()) object["components"] = components;
    for (Json& child : children) child = ExpandObject(child, depth + 1);
    if (!children.empty()) object["children"] = children;
    return object;
  }

 private:
  static Json Numbers(const Json& list) {
    Json vector = Json::object();
    for (const char* name = "xyz"; const Json& number : list) vector[std::string(1, *name++)] = number;
    return vector;
  }
  static void Anchor(Json& rectangle, const Json& from) {
    const auto [x, y] = Point(from.get<std::string>());
    rectangle["anchorMin"] = rectangle["anchorMax"] = Vector({x, y});
  }
  static void Fill(Json& object, Json& rectangle, const Json& margins) {
    const auto margin = [&](size_t side) {
      return margins.is_array() ? margins.at(side).get<float>() : margins.get<float>();
    };
    rectangle["anchorMin"] = Vector({0, 0});
    rectangle["anchorMax"] = Vector({1, 1});
    rectangle["sizeDelta"] = Vector({-margin(0) - margin(2), -margin(1) - margin(3)});
    object["position"] = Vector({(margin(0) - margin(2)) / 2, (margin(3) - margin(1)) / 2});
  }
  static void SetText(Json& components, Json& children, const Json& text) {
    if (components.contains("Label")) {
      components["Label"]["text"] = text;
      return;
    }
    for (Json& child : children)
      if (child.value("name", "") == "Text") {
        child["text"] = text;
        return;
      }
    components["Label"]["text"] = text;
  }
  static void SetKey(Json& components, Json& children, const Json& key) {
    if (!components.contains("Label"))
      for (Json& child : children)
        if (child.value("name", "") == "Text") {
          child["key"] = key;
          return;
        }
    components["StringLocalization"]["TableID"] = key;
  }
  void ExpandUse(Json& source, int depth) const {
    constexpr int MaxDepth = 50;
    while (source.contains("use")) {
      const auto name = source["use"].get<std::string>();
      if (++depth > MaxDepth) throw std::runtime_error(name + " uses itself");
      if (!widgets_.contains(name)) throw std::runtime_error("widgets.json has no " + name);
      source.erase("use");
      source = Merge(widgets_.at(name), source);
    }
  }
  void ExpandValues(Json& value, int depth) const {
    if (value.is_object()) ExpandUse(value, depth);
    if (value.is_structured()) {
      for (Json& member : value) ExpandValues(member, depth + 1);
    } else if (value.is_string() && value.get_ref<const std::string&>().starts_with('$')) {
      const auto name = value.get<std::string>();
      const size_t slash = name.find('/');
      const std::string rgb = paint_(name.substr(0, slash));
      if (rgb.size() != 7) throw std::runtime_error("no colour is called " + name);
      const auto channel = [&](size_t index) {
        return std::round(static_cast<float>(std::stoi(rgb.substr(index, 2), nullptr, 16)) / 255 * 1000) / 1000;
      };
      value = {{"r", channel(1)}, {"g", channel(3)}, {"b", channel(5)},
          {"a", slash == name.npos ? 1 : std::stof(name.substr(slash + 1))}};
    }
  }

  const Json& widgets_;
  const Paint& paint_;
};

}  // namespace

Arrangement::Arrangement(std::string_view widgets, Paint paint) : widgets_(widgets), paint_(std::move(paint)) {}

std::string Arrangement::Expand(std::string_view text) const {
  const Json widgets = Json::parse(widgets_);
  return Expander(widgets, paint_).ExpandObject(Json::parse(text)).dump();
}

}  // namespace content
