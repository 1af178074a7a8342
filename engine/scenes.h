#pragma once
// Scenes: object trees that are loaded and destroyed as a whole.
#include "engine/scene.h"

namespace engine {

// A scene that is being loaded over several frames.
struct SceneLoad {
  float progress = 0;   // 0 ... 1
  bool done = false;    // also true if the load was cancelled because a later load replaced all scenes
  bool failed = false;  // the scene's template was faulty, and the old scenes were kept
};

// Each scene is created from the template of the same name in the built-in assets or in an open bundle.
class Scenes {
 public:
  // Immediately replaces all scenes by this one. If there is no such scene, returns false. If its template is faulty,
  // throws. In both cases, the old scenes stay.
  static bool Load(const std::string& name);
  // Loads a scene during the next frames. Then it replaces all other scenes, unless `additive` is true. Returns null if
  // there is no such scene.
  static Shared<SceneLoad> LoadOverFrames(const std::string& name, bool additive = false);
  // The scene to which new objects are added. This is usually the last one that was loaded without `additive`.
  static SceneObject& Active();
  static const std::string& ActiveName() { return Active().name; }
  static void Merge(const std::string& name);  // moves the scene's objects to the active scene
  static List<std::string> Loaded();
  static List<std::string> BuiltIn();  // the scenes of the built-in assets, in the order in which they were packed
  static bool CanLoad(const std::string& name);
  static inline int opened_count = 0;  // how many scenes were opened since the program started

  // Moves the object out of its scene, so that it survives scene changes. If it isn't a direct child of the scene, the
  // direct child that contains it is moved as a whole.
  static void Keep(SceneObject& object);
};

}  // namespace engine
