// Reads and writes JSON, and makes objects from templates.
#include <algorithm>

#include <fmt/format.h>
#include <simdjson.h>

#include "engine/assets.h"
#include "engine/engine.h"

RECORD(engine::Vector2, x, y)
RECORD(engine::Vector3, x, y, z)
RECORD(engine::Color, r, g, b, a)
RECORD(engine::Rect, x, y, width, height)

namespace engine {
namespace {

using Json = simdjson::dom::element;
using JsonObject = simdjson::dom::object;

// Reads one JSON value. Each record and each list item within the value gets a Reader of its own. A field with an empty
// name stands for the value itself, not for one of its members.
class Reader : public Description {
 public:
  Reader(Json value, FaultyMembers faulty) : value_(value), faulty_(faulty) {
    if (!value.is_object()) return;
    const JsonObject object = value.get_object().value_unsafe();
    next_ = object.begin();
    end_ = object.end();
  }

  bool Has(std::string_view name) override {
    const std::optional<Json> value = ValueOf(name);
    return value && !value->is_null();
  }
  void Field(std::string_view name, std::int64_t& value) override {
    Read(name, [&](const Json& json) { value = ToInteger(json); });
  }
  void Field(std::string_view name, double& value) override {
    Read(name, [&](const Json& json) { value = json.get_double(); });
  }
  void Field(std::string_view name, bool& value) override {
    Read(name, [&](const Json& json) { value = json.get_bool(); });
  }
  void Field(std::string_view name, std::string& value) override {
    Read(name, [&](const Json& json) { value = std::string_view(json.get_string()); });
  }
  // If the asset doesn't exist, the field becomes empty and an error is logged, even with FaultyMembers::Throws.
  void Field(std::string_view name, AssetRef& asset) override {
    Read(name, [&](const Json& json) {
      const std::string_view path = json.get_string();
      asset = FindAsset(path);
      if (!asset && !path.empty()) Report(fmt::format("{}: there is no asset {}", name, path));
    });
  }
  size_t item_count() override { return value_.is_array() ? value_.get_array().value_unsafe().size() : 0; }
  void Field(std::string_view name, List<int>& items) override {
    if (faulty_ != FaultyMembers::Throws) {  // reads each item on its own, so that only faulty items become 0
      Items(name, items);
      return;
    }
    Read(name, [&](const Json& json) {
      const simdjson::dom::array numbers = json.get_array();
      List<int> read;
      read.reserve(numbers.size());
      for (const Json number : numbers) {
        const std::int64_t wide = ToInteger(number);
        if (!std::in_range<int>(wide)) throw std::range_error("an item is out of range");
        read.push_back(static_cast<int>(wide));
      }
      items = std::move(read);
    });
  }
  void Record(std::string_view name, Callback<Description&> read) override {
    Read(name, [&](const Json& json) { ReadItem(json, read); });
  }
  void Each(std::string_view name, size_t, Callback<Description&> read) override {
    Read(name, [&](const Json& json) {
      int number = 0;
      for (const Json item : simdjson::dom::array(json.get_array())) {
        ++number;
        try {
          ReadItem(item, read);
        } catch (const std::exception& fault) {
          throw std::runtime_error(fmt::format("entry {}: {}", number, fault.what()));
        }
      }
    });
  }
  void EachMember(std::string_view name, size_t, Callback<std::string&, Description&> read) override {
    Read(name, [&](const Json& json) {
      for (const auto& [member_name, item] : JsonObject(json.get_object())) {
        std::string key(member_name);
        ReadItem(item, [&](Description& member) { read(key, member); });
      }
    });
  }

 protected:
  virtual void ReadItem(const Json& item, Callback<Description&> read) {
    Reader reader(item, faulty_);
    read(reader);
  }

  static std::int64_t ToInteger(const Json& json) {
    if (json.is_int64()) return json.get_int64().value_unsafe();
    const double number = json.get_double();
    if (number != std::trunc(number) || std::abs(number) > 9e18) throw std::runtime_error("is no whole number");
    return static_cast<std::int64_t>(number);
  }

  std::optional<Json> ValueOf(std::string_view name) {
    if (name.empty()) return value_;
    return MoveTo(name) ? std::optional(next_.value()) : std::nullopt;
  }
  // Sets next_ to the member with this name, or returns false if there is none. Tries next_ first, since most JSON has
  // the members in the order in which they are read.
  bool MoveTo(std::string_view name) { return (next_ != end_ && next_.key() == name) || SearchFromStart(name); }
  [[gnu::noinline]] bool SearchFromStart(std::string_view name) {
    auto found = value_.is_object() ? value_.get_object().value_unsafe().begin() : end_;
    while (found != end_ && found.key() != name) ++found;
    if (found == end_) return false;
    next_ = found;
    return true;
  }

  template <class F>
  void Read(std::string_view name, F read) {
    if (!name.empty() && !MoveTo(name)) return;
    const Json value = name.empty() ? value_ : next_.value();
    if (!name.empty()) ++next_;
    if (value.is_null()) return;
    try {
      read(value);
    } catch (const std::exception& fault) {
      Refuse(name, fault.what());
    }
  }
  void Refuse(std::string_view name, const char* reason) override {
    const std::string message = name.empty() ? reason : fmt::format("{}: {}", name, reason);
    if (faulty_ == FaultyMembers::Throws) throw std::runtime_error(message);
    if (faulty_ == FaultyMembers::Logged) LogError("skipped " + message);
  }

  const Json value_;
  const FaultyMembers faulty_;

 private:
  JsonObject::iterator next_, end_;  // equal after the last member, and always if value_ isn't an object
};

// Returns the JSON value null. When Binder::ReadReference creates a component that the template doesn't contain, it
// fills the component from this value. Null has no members, so all fields of the component count as missing.
Json NullValue() {
  static auto& parser = *new simdjson::dom::parser;
  static const Json value = parser.parse(simdjson::padded_string(std::string_view("null")));
  return value;
}

// An object in a template.
struct Node {
  std::string name;
  std::optional<Json> position, rotation, scale;
  bool active = true;
  struct ComponentValues {
    const ComponentType* type;
    Json values;
  };
  std::vector<ComponentValues> components;
  std::vector<Node> children;
};

// Fills the fields of a component with the values that its template contains.
class Binder : public Reader {
 public:
  // `known_names` collects the names of all fields that the component or record has. CheckNames throws if the template
  // contains any other name. If `known_names` is null, the names aren't checked.
  Binder(SceneObject& object, Json values, std::vector<std::string_view>* known_names,
      std::vector<std::type_index> types_being_made = {}, bool in_record = false)
      : Reader(values, FaultyMembers::Throws),
        object_(object),
        known_names_(known_names),
        types_being_made_(std::move(types_being_made)),
        in_record_(in_record) {}

  static void Bind(Component& component, Json values, bool check_names) {
    std::vector<std::string_view> known_names;
    Binder binder(component.object(), values, check_names ? &known_names : nullptr);
    component.type().describe(component, binder);
    if (check_names) binder.CheckNames();
  }

  bool Has(std::string_view name) override {
    AddKnownName(name);
    return Reader::Has(name);
  }
  void Field(std::string_view name, std::int64_t& value) override {
    AddKnownName(name);
    Reader::Field(name, value);
  }
  void Field(std::string_view name, double& value) override {
    AddKnownName(name);
    Reader::Field(name, value);
  }
  void Field(std::string_view name, bool& value) override {
    AddKnownName(name);
    Reader::Field(name, value);
  }
  void Field(std::string_view name, std::string& value) override {
    AddKnownName(name);
    Reader::Field(name, value);
  }
  void Field(std::string_view name, AssetRef& asset) override {
    AddKnownName(name);
    Reader::Field(name, asset);
  }
  void Field(std::string_view name, List<int>& items) override {
    AddKnownName(name);
    Reader::Field(name, items);
  }
  void Record(std::string_view name, Callback<Description&> read) override {
    AddKnownName(name);
    Reader::Record(name, read);
  }
  void Each(std::string_view name, size_t count, Callback<Description&> read) override {
    AddKnownName(name);
    Reader::Each(name, count, read);
  }
  void EachMember(std::string_view name, size_t count, Callback<std::string&, Description&> read) override {
    AddKnownName(name);
    Reader::EachMember(name, count, read);
  }

 private:
  void AddKnownName(std::string_view name) {
    if (known_names_) known_names_->push_back(name);
  }
  void CheckNames() const {
    if (!value_.is_object()) return;
    // All components can have "enabled" and "order", which AddComponentsAndChildren reads.
    for (const auto& [name, _] : JsonObject(value_.get_object()))
      if (name != "enabled" && name != "order" && !std::ranges::count(*known_names_, name))
        throw std::runtime_error(fmt::format("has no field {}", name));
  }
  void ReadItem(const Json& item, Callback<Description&> read) override {
    std::vector<std::string_view> known_names;
    constexpr bool InRecord = true;
    Binder binder(object_, item, known_names_ ? &known_names : nullptr, types_being_made_, InRecord);
    read(binder);
    const bool has_named_fields = !known_names.empty() && !std::ranges::count(known_names, "");
    if (known_names_ && has_named_fields) binder.CheckNames();
  }

  // Returns the object to which a field refers. In the template, the field's value is the object's path, "." for the
  // component's own object, or null for no object. If the template doesn't contain the field, returns the object that
  // has the field's name, and creates this object if necessary. In records and lists, a missing field stays empty.
  SceneObject* ReadReference(std::string_view name) override {
    AddKnownName(name);
    const std::optional<Json> value = ValueOf(name);
    const bool stays_empty = value ? value->is_null() : in_record_;
    if (stays_empty) return nullptr;
    const std::string_view path = value ? std::string_view(value->get_string()) : name;
    if (path.empty() || path == ".") return &object_;
    if (const Ref existing = object_.Find(path)) return existing.get();
    if (value) throw std::runtime_error(fmt::format("the template has no {}", path));
    return &MakePart(path);
  }
  Component* ReadReference(std::string_view name, std::type_index kind, Component* (*get)(SceneObject&)) override {
    if (std::ranges::count(types_being_made_, kind)) return nullptr;
    SceneObject* holder = ReadReference(name);
    if (!holder) return nullptr;
    if (Component* existing = get(*holder)) return existing;
    const ComponentType& type = ComponentType::Of(kind);
    Component& made = holder->Add(type);
    Binder part_binder(*holder, NullValue(), nullptr, types_being_made_);
    part_binder.types_being_made_.push_back(kind);
    type.describe(made, part_binder);
    made.ApplyDefaultLook(std::string(name));
    return &made;
  }

  // Creates an object that a field needs, but that the template doesn't contain. So a new screen can be used before its
  // template is complete. The created objects lie side by side, three in a row.
  SceneObject& MakePart(std::string_view name) {
    constexpr float Columns = 3, Rows = 10;
    const auto index = static_cast<float>(object_.children().size());
    SceneObject& made = object_.AddChild(std::string(name));
    auto& area = made.Add<Rectangle>();
    const Vector2 corner{
        std::fmod(index, Columns) / Columns, 1 - (std::fmod(std::floor(index / Columns), Rows) + 1) / Rows};
    area.anchorMin = corner;
    area.anchorMax = corner + Vector2{1 / Columns, 1 / Rows};
    area.sizeDelta = Vector2{-10, -10};
    return made;
  }

  SceneObject& object_;
  std::vector<std::string_view>* known_names_;
  // The types of the components that ReadReference is creating now, from the outermost to the innermost. ReadReference
  // leaves fields of these types empty. Otherwise, a component that has a field of its own type would cause an endless
  // recursion.
  std::vector<std::type_index> types_being_made_;
  const bool in_record_;  // true for the fields of a record or of an item in a list
};

void ReadVector(const std::optional<Json>& json, Drawn<Vector3>& value) {
  if (!json) return;
  Reader reader(*json, FaultyMembers::Throws);
  Vector3 read = value;
  Describe(read, reader);
  value = read;
}

class ParsedTemplate : public Template {
 public:
  ParsedTemplate(std::string_view text, std::string path) : path_(std::move(path)) {
    try {
      node_ = Read(parser_.parse(simdjson::padded_string(text)));
    } catch (const std::exception& fault) {
      throw std::runtime_error(fmt::format("template {}: {}", path_, fault.what()));
    }
  }

  SceneObject& Instantiate(SceneObject& parent) override {
    SceneObject& made = ConstructionRoot().AddChild(node_.name);
    std::vector<std::pair<Component*, const Json*>> bindings;
    AddComponentsAndChildren(made, node_, bindings);
    // The fields are only filled now that all objects exist, since a field can refer to any object of the template.
    for (const auto& [component, values] : bindings) {
      try {
        Binder::Bind(*component, *values, !names_checked_);
      } catch (const std::exception& fault) {
        const std::string message = fmt::format(
            "template {}: {} of {}: {}", path_, component->type().name, component->object().name, fault.what());
        made.Destroy();
        throw std::runtime_error(message);
      }
    }
    names_checked_ = true;
    made.SetParent(parent);
    return made;
  }
  std::string name() const override { return node_.name; }

 private:
  static Node Read(const Json& source) {
    Node node;
    for (const auto& [name, value] : JsonObject(source.get_object())) {
      if (name == "name")
        node.name = std::string_view(value.get_string());
      else if (name == "position")
        node.position = value;
      else if (name == "rotation")
        node.rotation = value;
      else if (name == "scale")
        node.scale = value;
      else if (name == "active")
        node.active = value.get_bool();
      else if (name == "components") {
        for (const auto& [type, values] : JsonObject(value.get_object())) {
          const ComponentType* found = ComponentType::Named(type);
          if (!found) throw std::runtime_error(fmt::format("no component is named {}", type));
          node.components.push_back({found, values});
        }
      } else if (name == "children") {
        for (const Json child : value.get_array()) node.children.push_back(Read(child));
      } else {
        throw std::runtime_error(fmt::format("an object has no {}", name));
      }
    }
    return node;
  }

  static void AddComponentsAndChildren(
      SceneObject& object, const Node& node, std::vector<std::pair<Component*, const Json*>>& bindings) {
    object.SetActive(node.active);
    ReadVector(node.position, object.position);
    ReadVector(node.rotation, object.rotation);
    ReadVector(node.scale, object.scale);
    for (const Node::ComponentValues& component : node.components) {
      Component& made = object.Add(*component.type);
      std::int64_t order = 0;
      bool enabled = true;
      Reader reader(component.values, FaultyMembers::Throws);
      reader.Field("order", order);
      reader.Field("enabled", enabled);
      SetUp(made, static_cast<int>(order), enabled);
      bindings.emplace_back(&made, &component.values);
    }
    for (const Node& child : node.children) AddComponentsAndChildren(object.AddChild(child.name), child, bindings);
  }

  simdjson::dom::parser parser_;
  const std::string path_;
  Node node_;
  bool names_checked_ = false;
};

class Writer : public Description {
 public:
  Writer(std::string& out, bool indented, int depth) : out_(out), indented_(indented), depth_(depth) {}

  bool sets_fields() const override { return false; }
  bool Has(std::string_view) override { return true; }
  void Field(std::string_view name, std::int64_t& value) override {
    WriteName(name);
    out_ += std::to_string(value);
  }
  void Field(std::string_view name, double& value) override {
    // `value` often comes from a field of type float. As a float, it has the same value and needs fewer digits.
    const auto as_float = static_cast<float>(value);
    WriteName(name);
    if (!std::isfinite(value))
      out_ += "0";  // JSON has no infinity or NaN
    else
      out_ += as_float == value ? fmt::format("{}", as_float) : fmt::format("{}", value);
  }
  void Field(std::string_view name, bool& value) override {
    WriteName(name);
    out_ += value ? "true" : "false";
  }
  void Field(std::string_view name, std::string& value) override {
    WriteName(name);
    WriteQuoted(value);
  }
  void Field(std::string_view name, AssetRef& asset) override {
    WriteName(name);
    WriteQuoted(asset ? asset->path : "");
  }
  void Record(std::string_view name, Callback<Description&> write) override {
    WriteName(name);
    out_ += '{';
    Writer members(out_, indented_, depth_ + 1);
    write(members);
    members.WriteEnd('}');
  }
  void Each(std::string_view name, size_t count, Callback<Description&> write) override {
    WriteName(name);
    out_ += '[';
    Writer items(out_, indented_, depth_ + 1);
    for (; count > 0; --count) {
      items.BeginItem();
      write(items);
    }
    items.WriteEnd(']');
  }
  void EachMember(std::string_view name, size_t count, Callback<std::string&, Description&> write) override {
    WriteName(name);
    out_ += '{';
    Writer members(out_, indented_, depth_ + 1);
    for (; count > 0; --count) {
      // `write` sets the key and also writes the value, which must come after the key. So it first writes to `value`.
      std::string key, value;
      Writer member(value, indented_, depth_ + 1);
      write(key, member);
      members.WriteName(key);
      out_ += value;
    }
    members.WriteEnd('}');
  }

 private:
  void WriteEnd(char bracket) {
    if (!is_empty_) NewLine(depth_ - 1);
    out_ += bracket;
  }
  void WriteName(std::string_view name) {
    if (name.empty()) return;
    BeginItem();
    WriteQuoted(name);
    out_ += indented_ ? ": " : ":";
  }
  void BeginItem() {
    if (!std::exchange(is_empty_, false)) out_ += ',';
    NewLine(depth_);
  }
  void NewLine(int depth) {
    if (indented_) {
      out_ += '\n';
      out_.append(static_cast<size_t>(depth) * 2, ' ');
    }
  }
  void WriteQuoted(std::string_view text) {
    out_ += '"';
    for (const char c : text) {
      if (c == '"' || c == '\\') {
        out_ += '\\';
        out_ += c;
      } else if (c == '\n')
        out_ += "\\n";
      else if (static_cast<unsigned char>(c) < 0x20)
        out_ += fmt::format("\\u{:04x}", c);
      else
        out_ += c;
    }
    out_ += '"';
  }

  std::string& out_;
  const bool indented_;
  const int depth_;
  bool is_empty_ = true;
};

}  // namespace

void ReadJson(std::string_view text, Callback<Description&> read, FaultyMembers faulty) {
  simdjson::dom::parser parser;
  Reader reader(parser.parse(simdjson::padded_string(text)), faulty);
  read(reader);
}

std::string WriteJson(Callback<Description&> write, bool indented) {
  std::string text;
  Writer writer(text, indented, 0);
  write(writer);
  return text;
}

SceneObject& Template::ConstructionRoot() {
  static SceneObject& root = *new SceneObject("limbo");
  return root;
}

std::shared_ptr<Template> Template::Parse(std::string_view text, std::string path) {
  return std::make_shared<ParsedTemplate>(text, std::move(path));
}

SceneObject& Instantiate(std::string_view text, SceneObject& parent) {
  return Template::Parse(text, "")->Instantiate(parent);
}

}  // namespace engine
