#pragma once
#include "core/singleton.h"
#include "engine/assets.h"
#include "engine/engine.h"
#include "engine/scenes.h"

// Process-wide manager that is a component of a scene object. The first use looks for it in the scene; if it is not
// there, its object is created, from the manager's template if there is one, and then survives scene changes.
template <class T>
class CSingletonMono : public Component {
 public:
  static std::string Title() {
    std::string name = engine::ComponentType::Of(typeid(T)).name;
    if (const size_t at = name.find("::"); at != name.npos) name.replace(at, 2, ".");
    return name;
  }
  static T& Instance() {
    if (!instance) instance = SceneObject::Root().GetInChildren<T>();
    if (!instance) instance = &Make();
    return *instance;
  }
  static bool IsInstancing() { return bool(instance); }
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
    Singletons::Made(&Reset);
    const engine::AssetRef stored = engine::Resources::Load("Manager/" + Title(), engine::AssetKind::Template);
    SceneObject& made =
        stored ? stored->AsTemplate().Instantiate(SceneObject::Root()) : SceneObject::Root().AddChild(Title());
    engine::Scenes::Keep(made);
    if (!stored) return made.Add<T>();
    if (const Ref manager = made.Get<T>()) return *manager;
    made.Destroy();
    throw std::logic_error("the template of " + Title() + " has no such manager");
  }

  static inline Ref<T> instance;
  static inline bool applicationIsQuitting = false;
};
