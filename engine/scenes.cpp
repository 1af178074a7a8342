#include "engine/scenes.h"

namespace engine {

void Scenes::Keep(SceneObject&) {}

}  // namespace engine
