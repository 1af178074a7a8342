#pragma once
// Scene objects, their components, and the JSON templates from which they are made. The macros COMPONENT and RECORD
// make the members of a class available to templates and other JSON.
#include <map>
#include <typeindex>

#include "engine/routine.h"
#include "engine/values.h"

namespace engine {

class Painter;
class SceneObject;
struct Asset;
using AssetRef = Shared<const Asset>;
struct ComponentType;
struct PointerEvent;
struct Look;

// A part of a scene object that gives it a behaviour or a look. Derived classes override the callbacks that they need.
class Component : public Object {
 public:
  SceneObject& object() const { return *object_; }
  const ComponentType& type() const { return *type_; }

  // Runs the routine up to its first wait, and continues it in later frames. Hiding the object stops the routine, but
  // disabling the component doesn't. While the object is hidden, no routine is started, and the result is empty.
  Ref<RunningRoutine> StartRoutine(Routine routine);
  void StopRoutines();

  // A disabled component is not drawn, and callbacks such as OnFrame are not called. While its object is shown,
  // disabling the component calls OnHidden, and enabling it calls OnShown.
  void SetEnabled(bool enabled);
  bool enabled() const { return enabled_; }
  bool shown() const { return shown_; }     // whether it is enabled and its object is shown
  void SetObjectActive(bool active) const;  // shows or hides the whole object
  // Returns by how many seconds the component's animations advance in this frame. This is game time, which can stand
  // still or pass faster than real time. Returns 0 in the frame in which the component appears.
  float elapsed() const { return shown_frame_ == Clock::frame ? 0 : Clock::delta; }

  virtual void OnCreated() {}    // once, before it is first shown, and after a template has set its FIELDS
  virtual void OnShown() {}      // each time it appears in the scene
  virtual void OnStart() {}      // once, before the first OnFrame; other code can set members between Add and OnStart
  virtual void OnFixedStep() {}  // 50 times per second of real time
  virtual void OnFrame() {}
  virtual void OnAnimate() {}    // after all OnFrame callbacks, routines and motions of the frame
  virtual void OnLateFrame() {}  // after OnAnimate of all components
  virtual void OnLayout() {}     // before drawing, when anything visible has changed; repeated until nothing changes
  virtual void OnHidden() {}
  virtual void OnDestroyed() {}     // once, but only if OnCreated was called
  virtual void OnQuit() {}          // when the application ends, for each component that was ever shown
  virtual void OnDraw(Painter&) {}  // when anything visible has changed
  // Can change how the object and its descendants are drawn, such as their transparency. Also called while the
  // component is disabled.
  virtual void AdjustLook(Look&) {}
  // Gives the component a plain look. Called when the engine has created the component because a field needs it, but
  // the template doesn't contain it (see the macro FIELDS). `field_name` is the field's name.
  virtual void ApplyDefaultLook(const std::string& /*field_name*/) {}

 private:
  friend class SceneObject;
  friend class Steps;
  friend class Template;
  void UpdateShown();
  void ShutDown();

  SceneObject* object_ = nullptr;
  const ComponentType* type_ = nullptr;
  int start_order_ = 0;  // in a frame, OnStart is called in ascending order of this number
  bool enabled_ = true, created_ = false, shown_ = false, started_ = false, has_routines_ = false, destroying_ = false;
  std::uint8_t listed_steps_ = 0;  // the lists of the class Steps that contain this component, as a set of Steps::Bit
  int shown_frame_ = -1;           // the frame in which it last appeared
};

// Widgets and animation events can call functions of components by name (see the macro CALLS). This is the argument of
// such a call. The function gets the value below that fits the type of its parameter.
struct CallArgument {
  int number = 0;
  float value = 0;
  std::string text = {};
  const PointerEvent* pointer = nullptr;
  bool none = false;  // the caller passes no argument

  template <class T>
  T As() const {
    if constexpr (std::same_as<T, CallArgument>)
      return *this;
    else if constexpr (std::same_as<T, std::string>)
      return text;
    else if constexpr (std::same_as<T, PointerEvent>)
      return pointer ? *pointer : T{};
    else if constexpr (std::floating_point<T>)
      return value;
    else if constexpr (std::integral<T> || std::is_enum_v<T>)
      return static_cast<T>(number);
    else
      return T{};  // for types that JSON can't express, such as Action, the function gets an empty value
  }
};

class Rectangle;

// A node of the tree that makes up the scene. It owns its components and children.
class SceneObject : public Object {
 public:
  explicit SceneObject(std::string name) : name(std::move(name)) {}
  ~SceneObject() override;
  static SceneObject& Root();  // the parent of all scenes

  SceneObject& AddChild(std::string child_name);
  // Find and the Get functions return an empty reference when there is nothing to be found.
  Ref<SceneObject> Find(std::string_view path) const;  // such as "Panel/Text" or "../Other"; finds hidden objects, too
  SceneObject* parent() const { return parent_; }
  const std::vector<SceneObject*>& children() const { return children_; }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // clamped to the number of siblings; the last sibling is drawn on top

  // Makes the object the last child of `parent`. With `keep_world`, the object keeps its place in the world.
  // Otherwise its position, rotation and scale keep their values, which are now relative to the new parent.
  void SetParent(SceneObject& parent, bool keep_world = false);
  void SetActive(bool active);
  bool active() const { return active_; }  // as set by SetActive, even if a parent is inactive
  bool Shown() const { return shown_; }    // whether the object and all its ancestors are active
  bool alive() const { return !destroying_; }
  void Destroy();  // makes all references to the object empty; its memory is freed at the end of the frame

  Component& Add(const ComponentType& type);
  void Remove(Component& component);  // destroys the component; throws for a Rectangle, which can't be removed
  template <class T>
  T& Add();
  template <class T>
  Ref<T> Get() const {
    for (const auto& component : components_)
      if (auto* found = dynamic_cast<T*>(component.get())) return found;
    return nullptr;
  }
  // GetInChildren and EachInChildren search this object and all objects below it, also hidden ones, in the order in
  // which they are drawn. If an object has several components of the type T, only the first one is found.
  template <class T>
  Ref<T> GetInChildren() const {
    if (const Ref found = Get<T>()) return found;
    for (const SceneObject* child : children_)
      if (const Ref found = child->template GetInChildren<T>()) return found;
    return nullptr;
  }
  template <class T>
  void EachInChildren(Callback<T&> call) const {
    if (const Ref found = Get<T>()) call(*found);
    for (const SceneObject* child : std::vector(children_)) child->EachInChildren(call);
  }
  // Searches this object, then its parent, and so on up to the root.
  template <class T>
  Ref<T> GetInParent() const {
    for (const SceneObject* ancestor = this; ancestor; ancestor = ancestor->parent_)
      if (const Ref found = ancestor->Get<T>()) return found;
    return nullptr;
  }
  const std::vector<std::unique_ptr<Component>>& components() const { return components_; }
  Ref<Rectangle> rectangle() const { return rectangle_; }

  // Calls the function with this name, which must be listed in CALLS. The function is searched for in the components of
  // this object, and then of its ancestors. Returns false if none has it.
  bool Call(std::string_view function_name, const CallArgument& argument = {.none = true});

  std::string name;
  // The position is relative to the parent's pivot or, if the object has a Rectangle, to the Rectangle's anchors. The y
  // axis points up. The rotation is in degrees.
  Drawn<Vector3> position, rotation, scale = Vector3{1, 1, 1};

 private:
  friend class Template;
  void UpdateShown();
  void SetShownOfTree(bool shown, std::vector<Ref<Component>>& changed);
  void ShutDown();
  void InvalidateAllRefs();
  void Detach();

  SceneObject* parent_ = nullptr;
  Ref<Rectangle> rectangle_;
  bool active_ = true, shown_ = false;
  bool destroying_ = false;
  bool is_shut_down_ = false;
  std::vector<std::unique_ptr<Component>> components_;
  std::vector<SceneObject*> children_;  // owned
};

// ---- descriptions of classes ----

class Description;
template <class T>
void Describe(T& self, Description& description);

// A JSON object whose keys can be any text. The entries keep the order of the JSON text.
template <class T>
struct StringMap : List<std::pair<std::string, T>> {
  using List<std::pair<std::string, T>>::List;
  T* Find(std::string_view key) {
    for (auto& [name, value] : *this)
      if (name == key) return &value;
    return nullptr;
  }
};

// Visits the fields and functions of an object. For each class, the macro COMPONENT or RECORD defines a function
// Describe. It passes each field that the macro lists to Field, and each listed function to Call.
//
// Derived classes read the fields from JSON, write them to JSON, or copy them. The class Description itself ignores the
// fields, and only calls the function whose name was passed to the constructor.
class Description {
 public:
  explicit Description(std::string_view function_name = {}, const CallArgument* argument = nullptr)
      : function_name_(function_name), argument_(argument) {}
  virtual ~Description() = default;

  // The first argument of the following functions is the field's name. It is empty for an item of a list, and for the
  // outermost value.
  // Whether the field has a value; always true when writing. The macro OPTIONAL skips fields without a value.
  virtual bool Has(std::string_view) { return false; }
  virtual void Field(std::string_view, std::int64_t&) {}
  virtual void Field(std::string_view, double&) {}
  virtual void Field(std::string_view, bool&) {}
  virtual void Field(std::string_view, std::string&) {}
  virtual void Field(std::string_view, AssetRef&) {}                // in JSON, this is the asset's path
  virtual void Record(std::string_view, Callback<Description&>) {}  // visits the members of a record
  // Visits the items of a list. The size_t is the number of items to write. It is ignored when reading.
  virtual void Each(std::string_view, size_t, Callback<Description&>) {}
  // Does the same for the members of a JSON object. The std::string is the member's key. When reading, the callback
  // gets the key. When writing, the callback must set it.
  virtual void EachMember(std::string_view, size_t, Callback<std::string&, Description&>) {}
  // Whether this Description may assign to the fields. False when writing JSON.
  virtual bool sets_fields() const { return true; }
  // Handles a value that can't be read.
  virtual void Refuse(std::string_view name, const char* why) {
    throw std::runtime_error(std::string(name) + ": " + why);
  }
  virtual size_t item_count() { return 0; }  // the length of the JSON list that is being read

  // If sets_fields() is false, the following functions must not assign to the fields, since ToJson also passes const
  // objects.
  template <std::integral T>
  void Field(std::string_view name, T& value) {
    std::int64_t wide = static_cast<std::int64_t>(value);
    Field(name, wide);
    if (!sets_fields()) return;
    if (std::in_range<T>(wide))
      value = static_cast<T>(wide);
    else
      Refuse(name, "is out of range");
  }
  void Field(std::string_view name, float& value) {
    double wide = value;
    Field(name, wide);
    if (sets_fields()) value = static_cast<float>(wide);
  }
  template <class T>
  void Field(std::string_view name, Drawn<T>& value) {
    T plain = value;
    Field(name, plain);
    if (sets_fields()) value = std::move(plain);
  }
  // Virtual, so that a derived class can read these lists faster. Data tables have many of them.
  virtual void Field(std::string_view name, List<int>& items) { Items(name, items); }
  template <class T>
  void Field(std::string_view name, List<T>& items) {
    Items(name, items);
  }
  template <class T>
  void Items(std::string_view name, List<T>& items) {
    if (sets_fields() && Has(name)) items.clear();
    size_t index = 0;
    Each(name, items.size(), [&](Description& item) {
      if (sets_fields()) items.emplace_back();
      item.Field("", static_cast<std::vector<T>&>(items)[index++]);  // without the index check of List
    });
  }
  template <class T>
  void Field(std::string_view name, StringMap<T>& members) {
    if (sets_fields() && Has(name)) members.clear();
    size_t index = 0;
    EachMember(name, members.size(), [&](std::string& key, Description& item) {
      if (sets_fields())
        members.emplace_back(key, T{});
      else
        key = members[index].first;
      item.Field("", members[index++].second);
    });
  }
  template <class T>
  void Field(std::string_view name, Shared<T>& record) {
    if (!sets_fields() && !record) return;
    Record(name, [&](Description& members) {
      if (sets_fields()) record = std::make_shared<T>();
      Describe(*record, members);
    });
  }
  template <class T>
  void Field(std::string_view name, std::optional<T>& value) {
    if (sets_fields() ? !Has(name) : !value) return;
    if (!value) value.emplace();
    Field(name, *value);
  }
  template <class T>
  void Field(std::string_view name, T& value) {
    if constexpr (std::is_enum_v<T>) {
      auto number = static_cast<std::int64_t>(value);
      Field(name, number);
      if (sets_fields()) value = static_cast<T>(number);
    } else {
      Record(name, [&](Description& members) { Describe(value, members); });
    }
  }
  void Field(std::string_view name, Ref<SceneObject>& part) {
    if (!sets_fields())
      WriteReference(name, part.get());
    else if (auto* object = ReadReference(name))
      part = object;
  }
  template <class T>
  void Field(std::string_view name, Ref<T>& part) {
    if (!sets_fields()) {
      WriteReference(name, part.get());
      return;
    }
    auto get = [](SceneObject& object) -> Component* { return object.Get<T>().get(); };
    if (Component* found = ReadReference(name, typeid(T), get)) part = static_cast<T*>(found);
  }

  // CALLS(OnClick) becomes Call("OnClick", self, &Class::OnClick, &Class::OnClick, 0). The compiler then selects one of
  // the following three versions of Call.

  // For functions with two overloads, OnClick() and OnClick(argument). The other two versions of Call also accept them,
  // but the compiler prefers this one, because its last parameter is an int, like the 0.
  template <class T, class Base, class R, class S, class A>
  void Call(std::string_view name, T& self, R (Base::*without_argument)(), S (Base::*with_argument)(A), int) {
    auto* argument = TakeArgument(name);
    if (argument && argument->none)
      (self.*without_argument)();
    else if (argument)
      (self.*with_argument)(argument->As<std::remove_cvref_t<A>>());
  }
  // For functions that exist only without an argument.
  template <class T, class Base, class R>
  void Call(std::string_view name, T& self, R (Base::*function)(), R (Base::*)(), long) {
    if (TakeArgument(name)) (self.*function)();
  }
  // For functions that exist only with one argument.
  template <class T, class Base, class R, class A>
  void Call(std::string_view name, T& self, R (Base::*function)(A), R (Base::*)(A), long) {
    if (auto* argument = TakeArgument(name)) (self.*function)(argument->As<std::remove_cvref_t<A>>());
  }
  bool called() const { return !argument_; }  // whether the function was found and called

 protected:
  virtual void WriteReference(std::string_view, Object*) {}  // writes a field that refers to an object or component
  // Return the object or component to which a field refers, or null to leave the field unchanged. The function pointer
  // returns an object's component of the field's type: for a Ref<Label>, the object's Label.
  virtual SceneObject* ReadReference(std::string_view) { return nullptr; }
  virtual Component* ReadReference(std::string_view, std::type_index, Component* (*)(SceneObject&)) { return nullptr; }

 private:
  const CallArgument* TakeArgument(std::string_view name) {
    return name == function_name_ ? std::exchange(argument_, nullptr) : nullptr;
  }
  std::string_view function_name_;
  const CallArgument* argument_;
};

struct ComponentType {
  std::string name;
  std::type_index kind;
  std::unique_ptr<Component> (*make)();
  void (*describe)(Component&, Description&);  // visits the members of the base classes first
  std::uint8_t steps;  // a Steps::Bit for each callback, such as OnFrame, that the class overrides

  static std::map<std::type_index, ComponentType>& All();
  static const ComponentType& Of(std::type_index kind);
  // Finds a type by its name in templates, such as "Label" or "Console::DevConsole". Returns null if there is none.
  static const ComponentType* Named(std::string_view name);
};

// Steps are the callbacks that the engine calls for all components at certain times, such as OnFrame. For each step,
// this class keeps a list of the components that override the callback.
class Steps {
 public:
  enum Bit : std::uint8_t { Start = 1, Fixed = 2, Frame = 4, Late = 8, Quit = 16, Layout = 32, Animate = 64 };

  template <class T>
  static constexpr std::uint8_t Of() {
    return (IsOverridden(&T::OnStart, &Component::OnStart) ? Start : 0) |
           (IsOverridden(&T::OnFixedStep, &Component::OnFixedStep) ? Fixed : 0) |
           (IsOverridden(&T::OnFrame, &Component::OnFrame) ? Frame : 0) |
           (IsOverridden(&T::OnAnimate, &Component::OnAnimate) ? Animate : 0) |
           (IsOverridden(&T::OnLateFrame, &Component::OnLateFrame) ? Late : 0) |
           (IsOverridden(&T::OnQuit, &Component::OnQuit) ? Quit : 0) |
           (IsOverridden(&T::OnLayout, &Component::OnLayout) ? Layout : 0);
  }

  static void Add(Component& component);
  static void RunStarts();
  static void Run(Bit step, void (Component::*callback)());
  // Removes hidden and destroyed components from the lists. Only the list of OnQuit keeps hidden ones, since OnQuit is
  // also called for them. Must be called before destroyed components are freed, since the lists contain plain pointers.
  static void DropHidden();

 private:
  // Whether a class overrides a callback. If it only inherits OnFrame, the types of &T::OnFrame and &Component::OnFrame
  // are the same.
  template <class A, class B>
  static constexpr bool IsOverridden(A, B) {
    return !std::same_as<A, B>;
  }
};

template <class T, class Base>
bool Register(const char* name) {
  auto make = []() -> std::unique_ptr<Component> {
    if constexpr (std::default_initializable<T>)
      return std::make_unique<T>();
    else
      throw std::logic_error("this component is only a base of others");
  };
  auto describe = [](Component& self, Description& description) {
    if constexpr (!std::same_as<Base, Component>) ComponentType::Of(typeid(Base)).describe(self, description);
    Describe(static_cast<T&>(self), description);
  };
  return ComponentType::All().emplace(typeid(T), ComponentType{name, typeid(T), make, describe, Steps::Of<T>()}).second;
}
// COMPONENT defines this variable for its class, so that Register is called when the program starts.
template <class T>
const bool registered = false;

inline void Component::SetObjectActive(bool active) const { object_->SetActive(active); }

template <class T>
T& SceneObject::Add() {
  return static_cast<T&>(Add(ComponentType::Of(typeid(T))));
}

// Converts to any type, so that MemberCount can use it as the value of any member.
struct Anything {
  template <class T>
  operator T() const;
};
// Counts the members of a plain struct, by trying how many values its initializer accepts.
template <class T, class... Given>
consteval int MemberCount() {
  if constexpr (requires { T{Given()..., Anything()}; })
    return MemberCount<T, Given..., Anything>();
  else
    return sizeof...(Given);
}

// EACH(do_, a, b, ...) becomes do_(a) do_(b) ... The nested macros let the preprocessor expand up to 92 arguments.
#define EACH_PARENS ()
#define EACH_AGAIN() EACH_STEP
#define EACH_STEP(do_, x, ...) do_(x) __VA_OPT__(EACH_AGAIN EACH_PARENS(do_, __VA_ARGS__))
#define EACH_3(...) __VA_ARGS__
#define EACH_2(...) EACH_3(EACH_3(EACH_3(EACH_3(EACH_3(EACH_3(EACH_3(EACH_3(EACH_3(__VA_ARGS__)))))))))
#define EACH_1(...) EACH_2(EACH_2(EACH_2(EACH_2(EACH_2(EACH_2(EACH_2(EACH_2(EACH_2(__VA_ARGS__)))))))))
#define EACH(do_, ...) __VA_OPT__(EACH_1(EACH_STEP(do_, __VA_ARGS__)))

#define DESCRIBE_FIELD(f) description.Field(#f, self.f);
#define DESCRIBE_OPTIONAL(f) \
  if (description.Has(#f)) description.Field(#f, self.f);
#define DESCRIBE_CALL(c) \
  description.Call(      \
      #c, self, &std::remove_reference_t<decltype(self)>::c, &std::remove_reference_t<decltype(self)>::c, 0);
// Lists up to 92 members that templates and other JSON can set. If the template of a component omits a Ref, the engine
// uses the child object with the member's name: `Ref<Label> Title` refers to the Label of the child "Title". If the
// child or its Label is missing, the engine creates it. In a RECORD, an omitted Ref stays empty instead.
#define FIELDS(...) EACH(DESCRIBE_FIELD, __VA_ARGS__)
// Like FIELDS, but the members stay empty if the template doesn't set them.
#define OPTIONAL(...) EACH(DESCRIBE_OPTIONAL, __VA_ARGS__)
// Lists functions that widgets and animations call by name.
#define CALLS(...) EACH(DESCRIBE_CALL, __VA_ARGS__)

// Makes a component class available to templates. Used in the class's .cpp, outside namespaces:
//   COMPONENT(Class, Base) { FIELDS(a, b) CALLS(OnClickX) }
#define COMPONENT(Class, Base)                                                      \
  template <>                                                                       \
  void ::engine::Describe(Class&, ::engine::Description&);                          \
  template <>                                                                       \
  const bool ::engine::registered<Class> = ::engine::Register<Class, Base>(#Class); \
  template <>                                                                       \
  void ::engine::Describe([[maybe_unused]] Class& self, [[maybe_unused]] ::engine::Description& description)

#define COUNT_ONE(f) +1  // for counting: `0 EACH(COUNT_ONE, a, b)` becomes `0 +1 +1`
// Describes a plain struct for JSON and templates. All its members must be listed.
#define RECORD(Class, ...)                                                                                \
  static_assert(::engine::MemberCount<Class>() == 0 EACH(COUNT_ONE, __VA_ARGS__), "a member is missing"); \
  template <>                                                                                             \
  void ::engine::Describe(Class& self, ::engine::Description& description) {                              \
    FIELDS(__VA_ARGS__)                                                                                   \
  }

// ---- JSON and templates ----

// What happens when a member can't be read: reading throws, or the member is skipped silently, or skipped and logged.
enum class FaultyMembers { Throws, Skipped, Logged };

void ReadJson(std::string_view text, Callback<Description&> read, FaultyMembers faulty = FaultyMembers::Throws);
std::string WriteJson(Callback<Description&> write, bool indented = false);
template <class T>
T FromJson(std::string_view text, FaultyMembers faulty = FaultyMembers::Throws) {
  T value{};
  ReadJson(text, [&](Description& description) { description.Field("", value); }, faulty);
  return value;
}
// The const_cast is needed since Field can also set the value. It never does so when it writes JSON.
template <class T>
std::string ToJson(const T& value, bool indented = false) {
  return WriteJson([&](Description& description) { description.Field("", const_cast<T&>(value)); }, indented);
}

// A tree of objects that is described in JSON. It is parsed once and can be instantiated many times. In this
// example, the component RenamePopup has a member `Message`, which refers to the Label of the object Panel/Text:
//   {"name": "Rename", "position": {...}, "active": true,
//    "components": {"RenamePopup": {"Message": "Panel/Text"}}, "children": [...]}
class Template {
 public:
  // Throws if the JSON text is invalid or has an unknown component. For unknown fields and wrong references, only
  // Instantiate throws. The path is only used in error messages.
  static std::shared_ptr<Template> Parse(std::string_view text, std::string path);
  virtual ~Template() = default;
  virtual SceneObject& Instantiate(SceneObject& parent) = 0;
  virtual std::string name() const = 0;

 protected:
  static SceneObject& ConstructionRoot();  // the hidden parent of new objects until they are complete
  static int Order(const Component& component) { return component.start_order_; }
  static void SetUp(Component& component, int order, bool enabled) {
    component.start_order_ = order;
    component.enabled_ = enabled;
  }
};

// Parses a template that is needed only once, and instantiates it.
SceneObject& Instantiate(std::string_view text, SceneObject& parent);
// Copies an object and all objects below it. Members that are not in FIELDS or OPTIONAL, such as callbacks, are not
// copied. References within the tree refer to the copies. The copy of an inactive object is inactive.
SceneObject& Instantiate(const SceneObject& original, SceneObject& parent);

}  // namespace engine
