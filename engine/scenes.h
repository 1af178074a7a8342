#pragma once
// Scenes: trees below the root that come and go together, and what survives them.
#include "engine/scene.h"

namespace engine {

// A scene that is being loaded over several frames.
class SceneLoad : public Object {
 public:
  float progress = 0;  // 0 ... 1
  bool done = false;
};

class Scenes {
 public:
  // Takes the place of all scenes at once; their objects' destroy steps run before the new one's are made. False when
  // there is no such scene.
  static bool Load(const std::string& name);
  // Null when it can't be started.
  static Ref<SceneLoad> LoadOverFrames(const std::string& name, bool additive = false);
  static SceneObject& Active();
  static const std::string& ActiveName();
  static void Merge(const std::string& name);  // its objects move to the active scene
  static List<std::string> Loaded();
  static List<std::string> BuiltIn();  // in the order of their index
  static bool CanLoad(const std::string& name);

  // Moves the object, with the top of the tree it is in, to where scene changes don't reach.
  static void Keep(SceneObject& object);
};

}  // namespace engine
