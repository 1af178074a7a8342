// Copies objects of the scene.
#include <unordered_map>
#include <variant>

#include "engine/scene.h"

namespace engine {
namespace {

// One value that a component's description visited.
struct Noted {
  std::string name;
  std::variant<std::monostate, std::int64_t, double, bool, std::string, AssetRef, size_t, Object*> value;
};

class Noting : public Description {
 public:
  std::vector<Noted> notes;

  bool writes() const override { return true; }
  bool Has(std::string_view) override { return true; }
  void Field(std::string_view name, std::int64_t& value) override { Note(name, value); }
  void Field(std::string_view name, double& value) override { Note(name, value); }
  void Field(std::string_view name, bool& value) override { Note(name, value); }
  void Field(std::string_view name, std::string& value) override { Note(name, value); }
  void Field(std::string_view name, AssetRef& asset) override { Note(name, asset); }
  void Record(std::string_view name, Callback<Description&> write) override {
    Note(name, std::monostate());
    write(*this);
  }
  void Each(std::string_view name, size_t count, Callback<Description&> write) override {
    for (Note(name, count); count > 0; --count) write(*this);
  }
  void EachMember(std::string_view name, size_t count, Callback<std::string&, Description&> write) override {
    for (Note(name, count); count > 0; --count) {
      const size_t place = notes.size();
      notes.push_back({});
      std::string key;
      write(key, *this);
      notes[place].value = key;
    }
  }

 private:
  void Refers(std::string_view name, Object* part) override { Note(name, part); }
  template <class T>
  void Note(std::string_view name, const T& value) {
    notes.push_back({std::string(name), value});
  }
};

using Copies = std::unordered_map<const Object*, Object*>;

class Filling : public Description {
 public:
  Filling(const std::vector<Noted>& notes, const Copies& copies)
      : next_(notes.begin()), end_(notes.end()), copies_(copies) {}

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
  T* Same(std::string_view name) {
    Object* part = nullptr;
    if (!Take(name, part)) return nullptr;
    const auto copy = copies_.find(part);
    return dynamic_cast<T*>(copy == copies_.end() ? part : copy->second);
  }
  SceneObject* Part(std::string_view name) override { return Same<SceneObject>(name); }
  Component* Part(std::string_view name, std::type_index, Component* (*)(SceneObject&)) override {
    return Same<Component>(name);
  }

  std::vector<Noted>::const_iterator next_, end_;
  const Copies& copies_;
};

class Copier : public Template {
 public:
  explicit Copier(const SceneObject& original) : original_(original) {}

  SceneObject& Instantiate(SceneObject& parent) override {
    SceneObject& made = Limbo().AddChild(original_.name);
    Copies copies;
    Grow(original_, made, copies);
    Fill(original_, copies);
    made.SetParent(parent);
    return made;
  }
  std::string name() const override { return original_.name; }

 private:
  static void Grow(const SceneObject& from, SceneObject& to, Copies& copies) {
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
    for (const SceneObject* child : from.children()) Grow(*child, to.AddChild(child->name), copies);
  }

  static void Fill(const SceneObject& from, const Copies& copies) {
    for (const auto& component : from.components()) {
      Noting noting;
      component->type().describe(*component, noting);
      Filling filling(noting.notes, copies);
      component->type().describe(static_cast<Component&>(*copies.at(component.get())), filling);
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
