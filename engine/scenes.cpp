#include "engine/scenes.h"

#include <algorithm>

#include "engine/bundle.h"
#include "engine/engine.h"

namespace engine {
namespace {

std::vector<Ref<SceneObject>>& scenes = *new std::vector<Ref<SceneObject>>;  // top objects of the loaded scenes
Ref<SceneObject>& active = *new Ref<SceneObject>;
std::vector<Shared<SceneLoad>>& running_loads = *new std::vector<Shared<SceneLoad>>;

bool IsScene(const SceneObject* object) { return std::ranges::count(scenes, object, &Ref<SceneObject>::get); }

AssetRef FindScene(const std::string& name) {
  if (const Bundle* built_in = Resources::BuiltInBundle())
    if (const std::string path = built_in->FindScene(name); !path.empty())
      return Resources::Load(path.substr(0, path.rfind('.')), AssetKind::Scene);
  for (const auto& bundle : Bundle::All())
    if (const std::string path = bundle->FindScene(name); !path.empty()) return bundle->Load(path, AssetKind::Scene);
  return nullptr;
}

void Open(const Asset& asset, bool additive) {
  // The new scene is created below this object, which is never shown. So the callbacks of the new scene only run after
  // the old scenes have been destroyed.
  static SceneObject& backstage = *new SceneObject("backstage");
  SceneObject& scene = asset.AsTemplate().Instantiate(backstage);
  scene.name = asset.name();
  ++Scenes::opened_count;
  std::vector<Ref<SceneObject>> old_scenes;
  if (!additive) old_scenes = std::exchange(scenes, {});
  scenes.push_back(&scene);
  if (!additive || !active) active = &scene;
  for (const Ref<SceneObject>& old_scene : old_scenes)
    if (old_scene) old_scene->Destroy();
  // An OnDestroyed callback may have loaded another scene, and so destroyed this one.
  if (scene.alive()) scene.SetParent(SceneObject::Root());
}

// Called when a newer request replaces all scenes, so that the scenes of older requests don't appear afterwards.
void CancelLoads() {
  for (const Shared<SceneLoad>& load : std::exchange(running_loads, {})) load->done = true;
}

Routine OpenOverFrames(AssetRef scene, bool additive, Shared<SceneLoad> load) {
  co_await NextFrame{};
  if (load->done) co_return;
  Guarded([&] {
    scene->AsTemplate();  // parses the template, which Open instantiates in the next frame
    load->progress = 0.5f;
  });
  co_await NextFrame{};
  if (load->done) co_return;
  std::erase(running_loads, load);
  load->failed = true;
  Guarded([&] {
    Open(*scene, additive);
    load->failed = false;
  });
  load->progress = 1;
  load->done = true;
}

}  // namespace

bool Scenes::Load(const std::string& name) {
  const AssetRef scene = FindScene(name);
  if (!scene) return false;
  CancelLoads();
  Open(*scene, /*additive=*/false);
  return true;
}

Shared<SceneLoad> Scenes::LoadOverFrames(const std::string& name, bool additive) {
  static Object& owner = *new Object;  // never destroyed: a routine runs only while its owner exists
  const AssetRef scene = FindScene(name);
  if (!scene) return nullptr;
  if (!additive) CancelLoads();
  running_loads.push_back(std::make_shared<SceneLoad>());
  const Shared<SceneLoad> load = running_loads.back();
  Routines::Start(OpenOverFrames(scene, additive, load), &owner);
  return load;
}

SceneObject& Scenes::Active() {
  if (!active) {
    active = &SceneObject::Root().AddChild("");  // creates an empty scene, since no scene is active
    scenes.push_back(active);
  }
  return *active;
}

void Scenes::Merge(const std::string& name) {
  for (const Ref<SceneObject>& scene : std::vector(scenes)) {
    if (!scene || scene->name != name || scene == active) continue;
    for (SceneObject* object : std::vector(scene->children())) object->SetParent(*active);
    scene->Destroy();
    std::erase(scenes, nullptr);
  }
}

List<std::string> Scenes::Loaded() {
  List<std::string> names;
  for (const Ref<SceneObject>& scene : scenes)
    if (scene) names.push_back(scene->name);
  return names;
}

List<std::string> Scenes::BuiltIn() {
  List<std::string> names;
  const Bundle* built_in = Resources::BuiltInBundle();
  for (const std::string_view path : built_in ? built_in->paths() : List<std::string_view>())
    if (path.ends_with(Extensions(AssetKind::Scene)[0]))
      names.emplace_back(path.substr(path.rfind('/') + 1, path.rfind('.') - path.rfind('/') - 1));
  return names;
}

bool Scenes::CanLoad(const std::string& name) { return FindScene(name) != nullptr; }

void Scenes::Keep(SceneObject& object) {
  SceneObject* top = &object;  // becomes the direct child of the scene that contains the object
  while (top->parent() && top->parent() != &SceneObject::Root() && !IsScene(top->parent())) top = top->parent();
  if (IsScene(top->parent())) top->SetParent(SceneObject::Root());
}

}  // namespace engine
