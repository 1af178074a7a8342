// Copies objects of the scene, with their components and children.
#include <unordered_map>
#include <variant>

#include "engine/scene.h"

namespace engine {
namespace {

// One value of a component. The values inside a struct, list or map follow as further RecordedValues.
struct RecordedValue {
  std::string name;
  // For a struct: std::monostate. For a list or a map: its size.
  std::variant<std::monostate, std::int64_t, double, bool, std::string, AssetRef, size_t, Object*> value;
};

// Records the fields of a component.
class Recorder : public Description {
 public:
  std::vector<RecordedValue> values;

  bool sets_fields() const override { return false; }
  bool Has(std::string_view) override { return true; }
  void Field(std::string_view name, std::int64_t& value) override { Add(name, value); }
  void Field(std::string_view name, double& value) override { Add(name, value); }
  void Field(std::string_view name, bool& value) override { Add(name, value); }
  void Field(std::string_view name, std::string& value) override { Add(name, value); }
  void Field(std::string_view name, AssetRef& asset) override { Add(name, asset); }
  void Record(std::string_view name, Callback<Description&> write) override {
    Add(name, std::monostate());
    write(*this);
  }
  void Each(std::string_view name, size_t count, Callback<Description&> write) override {
    Add(name, count);
    for (; count > 0; --count) write(*this);
  }
  void EachMember(std::string_view name, size_t count, Callback<std::string&, Description&> write) override {
    Add(name, count);
    for (; count > 0; --count) {
      const size_t index = values.size();
      values.push_back({});  // for the key, which is known only after `write` has recorded the entry's value
      std::string key;
      write(key, *this);
      values[index].value = key;
    }
  }

 private:
  void WriteReference(std::string_view name, Object* object) override { Add(name, object); }
  template <class T>
  void Add(std::string_view name, const T& value) {
    values.push_back({std::string(name), value});
  }
};

using Copies = std::unordered_map<const Object*, Object*>;  // maps each original object or component to its copy

// Sets the fields of a copied component to recorded values. References to copied objects become references to their
// copies. References to other objects stay the same.
class Replayer : public Description {
 public:
  Replayer(const std::vector<RecordedValue>& values, const Copies& copies)
      : next_value_(values.begin()), values_end_(values.end()), copies_(copies) {}

  bool Has(std::string_view name) override { return next_value_ != values_end_ && next_value_->name == name; }
  void Field(std::string_view name, std::int64_t& value) override { Take(name, value); }
  void Field(std::string_view name, double& value) override { Take(name, value); }
  void Field(std::string_view name, bool& value) override { Take(name, value); }
  void Field(std::string_view name, std::string& value) override { Take(name, value); }
  void Field(std::string_view name, AssetRef& asset) override { Take(name, asset); }
  void Record(std::string_view name, Callback<Description&> read) override {
    if (std::monostate nothing; Take(name, nothing)) read(*this);
  }
  void Each(std::string_view name, size_t count, Callback<Description&> read) override {
    if (Take(name, count))
      for (; count > 0; --count) read(*this);
  }
  void EachMember(std::string_view name, size_t count, Callback<std::string&, Description&> read) override {
    if (!Take(name, count)) return;
    for (; count > 0; --count) {
      std::string key;
      Take("", key);
      read(key, *this);
    }
  }

 private:
  template <class T>
  bool Take(std::string_view name, T& value) {
    if (!Has(name)) return false;
    value = std::get<T>((next_value_++)->value);
    return true;
  }
  template <class T>
  T* FindCopy(std::string_view name) {
    Object* object = nullptr;
    if (!Take(name, object)) return nullptr;
    const auto copy = copies_.find(object);
    return dynamic_cast<T*>(copy == copies_.end() ? object : copy->second);
  }
  SceneObject* ReadReference(std::string_view name) override { return FindCopy<SceneObject>(name); }
  // The last two parameters are not needed, since the recorded value points directly to the component.
  Component* ReadReference(std::string_view name, std::type_index, Component* (*)(SceneObject&)) override {
    return FindCopy<Component>(name);
  }

  std::vector<RecordedValue>::const_iterator next_value_, values_end_;
  const Copies& copies_;
};

// Derives from Template to use its protected functions ConstructionRoot, SetUp and Order.
class Copier : public Template {
 public:
  explicit Copier(const SceneObject& original) : original_(original) {}

  SceneObject& Instantiate(SceneObject& parent) override {
    // The copy stays outside the scene until it is complete.
    SceneObject& copy = ConstructionRoot().AddChild(original_.name);
    Copies copies;
    CopyTree(original_, copy, copies);
    CopyFields(original_, copies);
    copy.SetParent(parent);
    return copy;
  }
  std::string name() const override { return original_.name; }

 private:
  static void CopyTree(const SceneObject& original, SceneObject& copy, Copies& copies) {
    copies.emplace(&original, &copy);
    copy.SetActive(original.active());
    copy.position = original.position;
    copy.rotation = original.rotation;
    copy.scale = original.scale;
    for (const auto& component : original.components()) {
      Component& component_copy = copy.Add(component->type());
      SetUp(component_copy, Order(*component), component->enabled());
      copies.emplace(component.get(), &component_copy);
    }
    for (const SceneObject* child : original.children()) CopyTree(*child, copy.AddChild(child->name), copies);
  }

  static void CopyFields(const SceneObject& original, const Copies& copies) {
    for (const auto& component : original.components()) {
      Recorder recorder;
      component->type().describe(*component, recorder);
      Replayer replayer(recorder.values, copies);
      component->type().describe(static_cast<Component&>(*copies.at(component.get())), replayer);
    }
    for (const SceneObject* child : original.children()) CopyFields(*child, copies);
  }

  const SceneObject& original_;
};

}  // namespace

SceneObject& Instantiate(const SceneObject& original, SceneObject& parent) {
  return Copier(original).Instantiate(parent);
}

}  // namespace engine
