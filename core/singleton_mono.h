#pragma once
#include "core/singleton.h"
#include "engine/assets.h"
#include "engine/engine.h"
#include "engine/scenes.h"

// Base of managers that are components. Instance returns the manager that is in the scene. If there is none, Instance
// creates a manager, which is kept when the scene changes.
template <class T>
class CSingletonMono : public Component {
 public:
  // The name of the manager's object, and of the template from which the object is created. It is the name of the
  // class, with a dot in place of "::".
  static std::string Title() {
    std::string name = engine::ComponentType::Of(typeid(T)).name;
    if (const size_t index = name.find("::"); index != name.npos) name.replace(index, 2, ".");
    return name;
  }
  static T& Instance() {
    if (!instance) instance = SceneObject::Root().GetInChildren<T>();
    if (!instance) instance = &Make();
    return *instance;
  }
  static bool IsInstancing() { return bool(instance); }  // whether there is an instance already
  static bool ApplicationIsQuitting() { return applicationIsQuitting; }
  static void Reset() {
    if (const Ref<T> old = std::exchange(instance, nullptr)) old->object().Destroy();
  }

  virtual void Clear() {}
  void OnQuit() override {
    instance = nullptr;
    applicationIsQuitting = true;
  }

 private:
  static T& Make() {
    Singletons::Register(&Reset);
    const engine::AssetRef manager_template =
        engine::Resources::Load("Manager/" + Title(), engine::AssetKind::Template);
    SceneObject& holder = manager_template ? manager_template->AsTemplate().Instantiate(SceneObject::Root())
                                           : SceneObject::Root().AddChild(Title());
    engine::Scenes::Keep(holder);
    if (!manager_template) return holder.Add<T>();
    if (const Ref manager = holder.Get<T>()) return *manager;
    holder.Destroy();
    throw std::logic_error("the template of the manager " + Title() + " lacks its component");
  }

  static inline Ref<T> instance;
  static inline bool applicationIsQuitting = false;
};
