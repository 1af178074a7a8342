#include "content/tool/template_expander.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace content {
namespace {

using Json = nlohmann::ordered_json;
using ColorToHex = std::function<std::string(std::string_view)>;

constexpr int ClickSound = 100003;  // SoundID of a button's click in the table SOUNDDATA

// Returns the first child with this name, or null if there is none.
Json* FindChild(Json& children, const std::string& name) {
  for (Json& child : children)
    if (child.value("name", "") == name) return &child;
  return nullptr;
}

// Adds the members of `overrides` to `base`, and returns the result. If both have a member, objects are merged, and
// other values are replaced. A child is merged with the child of the same name, or added if there is none.
Json Merge(Json base, const Json& overrides) {
  if (!base.is_object() || !overrides.is_object()) return overrides;
  for (const auto& [name, value] : overrides.items()) {
    if (name != "children") {
      base[name] = base.contains(name) ? Merge(base[name], value) : value;
      continue;
    }
    Json& children = base["children"];
    for (const Json& child : value) {
      if (Json* const same_name = FindChild(children, child.value("name", ""))) {
        *same_name = Merge(*same_name, child);
      } else {
        children.push_back(child);
      }
    }
  }
  return base;
}

// Converts a list of numbers to {"x": …, "y": …}.
Json ToVector(const auto& numbers) {
  Json vector = Json::object();
  for (size_t axis = 0; const auto& number : numbers) vector[std::string(1, "xyz"[axis++])] = number;
  return vector;
}

// Converts the name of a point, such as "Top", "BottomLeft" or "Center", to fractions of the parent's width and height,
// counted from the bottom left.
std::pair<float, float> ToAnchor(const std::string& point) {
  const bool top = point.starts_with("Top"), bottom = point.starts_with("Bottom");
  const std::string side = point.substr(top ? 3 : bottom ? 6 : 0);  // the part after "Top" or "Bottom"
  const bool left = side == "Left", right = side == "Right";
  const bool middle = (top || bottom) ? side.empty() : side == "Center";
  if (!left && !right && !middle) throw std::runtime_error("\"from\" can't be " + point);
  const float x = left ? 0.f : right ? 1.f : 0.5f;
  const float y = top ? 1.f : bottom ? 0.f : 0.5f;
  return {x, y};
}

class ObjectExpander {
 public:
  ObjectExpander(const Json& widgets, const ColorToHex& color_to_hex)
      : widgets_(widgets), color_to_hex_(color_to_hex) {}

  Json Expand(Json source, int depth = 0) const {
    InsertUsedWidget(source, depth);
    Json object = Json::object(), components = source.value("components", Json::object());
    Json children = source.value("children", Json::array());
    // The fields of the component Rectangle that follow from "size", "from" and "fill". If `source` also contains a
    // Rectangle, the fields in it take precedence.
    Json rectangle = Json::object();
    for (const auto& [name, value] : source.items()) {
      if (name == "components" || name == "children") continue;
      // The names of components begin with a capital letter.
      const bool is_component = std::isupper(static_cast<unsigned char>(name[0]));
      if (is_component)
        components[name] = components.contains(name) ? Merge(components[name], value) : value;
      else if (name == "at")
        object["position"] = ToVector(value);
      else if (name == "size")
        rectangle["sizeDelta"] = ToVector(value);
      else if (name == "from")
        SetAnchors(rectangle, value);
      else if (name == "fill")
        FillParent(object, rectangle, value);
      else if (name == "sprite")
        components["Picture"]["sprite"] = "Picture/" + value.get<std::string>();
      else if (name != "text" && name != "key")  // SetText handles these two
        object[name] = value;
    }
    SetText(source, components, children);
    if (!rectangle.empty())
      components["Rectangle"] =
          components.contains("Rectangle") ? Merge(rectangle, components["Rectangle"]) : rectangle;
    for (const char* component : {"Button", "Toggle", "Dropdown"})
      if (components.contains(component) && !components.contains("UIButtonSound"))
        components["UIButtonSound"]["SoundID"] = ClickSound;
    InsertWidgetsAndColors(components, depth);
    if (!components.empty()) object["components"] = components;
    for (Json& child : children) child = Expand(child, depth + 1);
    if (!children.empty()) object["children"] = children;
    return object;
  }

 private:
  static void SetAnchors(Json& rectangle, const Json& point) {
    const auto [x, y] = ToAnchor(point.get<std::string>());
    rectangle["anchorMin"] = rectangle["anchorMax"] = ToVector(std::array{x, y});
  }
  static void FillParent(Json& object, Json& rectangle, const Json& margins) {
    const auto margin = [&](size_t side) {
      return margins.is_array() ? margins.at(side).get<float>() : margins.get<float>();
    };
    const float left = margin(0), top = margin(1), right = margin(2), bottom = margin(3);
    rectangle["anchorMin"] = ToVector(std::array{0.f, 0.f});
    rectangle["anchorMax"] = ToVector(std::array{1.f, 1.f});
    rectangle["sizeDelta"] = ToVector(std::array{-left - right, -top - bottom});
    object["position"] = ToVector(std::array{(left - right) / 2, (bottom - top) / 2});
  }
  // If the object has no Label, but a child with the name "Text", this child gets the object's "text" and "key". In all
  // other cases, the object shows the text itself.
  static void SetText(const Json& source, Json& components, Json& children) {
    Json* const text_child = components.contains("Label") ? nullptr : FindChild(children, "Text");
    if (source.contains("key")) {
      if (text_child)
        (*text_child)["key"] = source["key"];
      else
        components["StringLocalization"]["TableID"] = source["key"];
    }
    if (source.contains("text")) {
      if (text_child)
        (*text_child)["text"] = source["text"];
      else
        components["Label"]["text"] = source["text"];
    }
  }
  void InsertUsedWidget(Json& source, int depth) const {
    constexpr int MaxDepth = 50;
    while (source.contains("use")) {
      const auto name = source["use"].get<std::string>();
      if (++depth > MaxDepth) throw std::runtime_error("the widget " + name + " uses itself");
      if (!widgets_.contains(name)) throw std::runtime_error("widgets.json has no " + name);
      source.erase("use");
      source = Merge(widgets_.at(name), source);
    }
  }
  void InsertWidgetsAndColors(Json& value, int depth) const {
    if (value.is_object()) InsertUsedWidget(value, depth);
    if (value.is_structured()) {
      for (Json& member : value) InsertWidgetsAndColors(member, depth + 1);
    } else if (value.is_string() && value.get_ref<const std::string&>().starts_with('$')) {
      value = ToColor(value.get<std::string>());
    }
  }
  // Converts the name of a colour, such as "$ink" or "$ink/0.5" (half transparent), to its components r, g, b and a.
  Json ToColor(const std::string& name) const {
    const size_t slash = name.find('/');
    const std::string rgb = color_to_hex_(name.substr(0, slash));
    if (rgb.size() != 7) throw std::runtime_error(name + " is not a colour");
    const auto channel = [&](size_t index) {
      return std::round(static_cast<float>(std::stoi(rgb.substr(index, 2), nullptr, 16)) / 255 * 1000) / 1000;
    };
    return {{"r", channel(1)}, {"g", channel(3)}, {"b", channel(5)},
        {"a", slash == name.npos ? 1 : std::stof(name.substr(slash + 1))}};
  }

  const Json& widgets_;
  const ColorToHex& color_to_hex_;
};

}  // namespace

TemplateExpander::TemplateExpander(std::string_view widgets_json, ColorToHex color_to_hex)
    : widgets_json_(widgets_json), color_to_hex_(std::move(color_to_hex)) {}

std::string TemplateExpander::Expand(std::string_view json) const {
  const Json widgets = Json::parse(widgets_json_);
  return ObjectExpander(widgets, color_to_hex_).Expand(Json::parse(json)).dump();
}

}  // namespace content
