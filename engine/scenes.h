#pragma once
// Scenes: trees below the root that come and go together, and what survives them.
#include "engine/scene.h"

namespace engine {

// A scene that is being loaded over several frames.
struct SceneLoad {
  float progress = 0;  // 0 ... 1
  bool done = false;
  bool failed = false;  // its template was faulty, and the old scenes are still there
};

// A scene is a template whose children are the scene's objects. It is built in, or lies in an open bundle.
class Scenes {
 public:
  // Takes the place of all scenes at once. Their destroy steps run before any step of the new one's objects. False
  // when there is no such scene; when its template is faulty this throws, and the old ones stay.
  static bool Load(const std::string& name);
  // Null when it can't be started.
  static Shared<SceneLoad> LoadOverFrames(const std::string& name, bool additive = false);
  static SceneObject& Active();  // objects without a parent belong below it
  static const std::string& ActiveName() { return Active().name; }
  static void Merge(const std::string& name);  // its objects move to the active scene
  static List<std::string> Loaded();
  static List<std::string> BuiltIn();  // in the order of their index
  static bool CanLoad(const std::string& name);
  static inline int opened = 0;  // counts them

  // Moves the object, with the top of the tree it is in, to where scene changes don't reach.
  static void Keep(SceneObject& object);
};

}  // namespace engine
