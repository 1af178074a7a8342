#pragma once
// Scenes: object trees that are loaded and destroyed as a whole.
#include "engine/scene.h"

namespace engine {

// A scene that is being loaded over several frames.
struct SceneLoad {
  float progress = 0;  // 0 ... 1
  bool done = false;
  bool failed = false;  // its template was faulty; the old scenes stay
};

// A scene is a template whose children are the scene's objects. It is a built-in asset, or lies in an open bundle.
class Scenes {
 public:
  // Replaces all scenes at once. The old objects are destroyed before any callback of the new ones runs. Returns false
  // when there is no such scene. Throws when its template is faulty; the old scenes stay then.
  static bool Load(const std::string& name);
  // Returns null when there is no such scene.
  static Shared<SceneLoad> LoadOverFrames(const std::string& name, bool additive = false);
  static SceneObject& Active();  // the parent for new objects that belong nowhere else
  static const std::string& ActiveName() { return Active().name; }
  static void Merge(const std::string& name);  // moves the scene's objects to the active scene
  static List<std::string> Loaded();
  static List<std::string> BuiltIn();  // in the order of their index
  static bool CanLoad(const std::string& name);
  static inline int open_count = 0;  // number of scenes that were opened

  // Moves the whole tree that contains the object out of its scene, so that it survives scene changes.
  static void Keep(SceneObject& object);
};

}  // namespace engine
