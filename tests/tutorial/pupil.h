#pragma once
#include "engine/engine.h"

namespace tests {

// Does what the tutorial shows next: drags or presses where its finger points, or else reads on. False when no tutorial
// is open.
bool FollowsLesson();

Vector2 OnScreen(const SceneObject& shown, const Vector3& place = {});  // `place` counts from its middle.
void PressAt(Vector2 on_screen);

}  // namespace tests
