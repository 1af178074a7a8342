// Copies objects of the scene.
#include <unordered_map>
#include <variant>

#include "engine/scene.h"

namespace engine {
namespace {

// One value that a component's description visited.
struct RecordedValue {
  std::string name;
  std::variant<std::monostate, std::int64_t, double, bool, std::string, AssetRef, size_t, Object*> value;
};

class Recorder : public Description {
 public:
  std::vector<RecordedValue> values;

  bool writes() const override { return true; }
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
    for (Add(name, count); count > 0; --count) write(*this);
  }
  void EachMember(std::string_view name, size_t count, Callback<std::string&, Description&> write) override {
    for (Add(name, count); count > 0; --count) {
      const size_t index = values.size();
      values.push_back({});
      std::string key;
      write(key, *this);
      values[index].value = key;
    }
  }

 private:
  void Reference(std::string_view name, Object* part) override { Add(name, part); }
  template <class T>
  void Add(std::string_view name, const T& value) {
    values.push_back({std::string(name), value});
  }
};

using Copies = std::unordered_map<const Object*, Object*>;

class Replayer : public Description {
 public:
  Replayer(const std::vector<RecordedValue>& values, const Copies& copies)
      : next_(values.begin()), end_(values.end()), copies_(copies) {}

  bool Has(std::string_view name) override { return next_ != end_ && next_->name == name; }
  void Field(std::string_view name, std::int64_t& value) override { Take(name, value); }
  void Field(std::string_view name, double& value) override { Take(name, value); }
  void Field(std::string_view name, bool& value) override { Take(name, value); }
  void Field(std::string_view name, std::string& value) override { Take(name, value); }
  void Field(std::string_view name, AssetRef& asset) override { Take(name, asset); }
  void Record(std::string_view name, Callback<Description&> read) override {
    if (std::monostate any; Take(name, any)) read(*this);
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
    value = std::get<T>((next_++)->value);
    return true;
  }
  template <class T>
  T* FindCopy(std::string_view name) {
    Object* part = nullptr;
    if (!Take(name, part)) return nullptr;
    const auto copy = copies_.find(part);
    return dynamic_cast<T*>(copy == copies_.end() ? part : copy->second);
  }
  SceneObject* Part(std::string_view name) override { return FindCopy<SceneObject>(name); }
  Component* Part(std::string_view name, std::type_index, Component* (*)(SceneObject&)) override {
    return FindCopy<Component>(name);
  }

  std::vector<RecordedValue>::const_iterator next_, end_;
  const Copies& copies_;
};

class Copier : public Template {
 public:
  explicit Copier(const SceneObject& original) : original_(original) {}

  SceneObject& Instantiate(SceneObject& parent) override {
    SceneObject& made = Limbo().AddChild(original_.name);
    Copies copies;
    CopyTree(original_, made, copies);
    Fill(original_, copies);
    made.SetParent(parent);
    return made;
  }
  std::string name() const override { return original_.name; }

 private:
  static void CopyTree(const SceneObject& from, SceneObject& to, Copies& copies) {
    copies.emplace(&from, &to);
    to.SetActive(from.active());
    to.position = from.position;
    to.rotation = from.rotation;
    to.scale = from.scale;
    for (const auto& component : from.components()) {
      Component& made = to.Add(component->type());
      SetUp(made, Order(*component), component->enabled());
      copies.emplace(component.get(), &made);
    }
    for (const SceneObject* child : from.children()) CopyTree(*child, to.AddChild(child->name), copies);
  }

  static void Fill(const SceneObject& from, const Copies& copies) {
    for (const auto& component : from.components()) {
      Recorder recorder;
      component->type().describe(*component, recorder);
      Replayer replayer(recorder.values, copies);
      component->type().describe(static_cast<Component&>(*copies.at(component.get())), replayer);
    }
    for (const SceneObject* child : from.children()) Fill(*child, copies);
  }

  const SceneObject& original_;
};

}  // namespace

SceneObject& Instantiate(const SceneObject& original, SceneObject& parent) {
  return Copier(original).Instantiate(parent);
}

}  // namespace engine
