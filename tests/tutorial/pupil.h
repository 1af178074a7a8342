#pragma once
#include "engine/engine.h"

namespace tests {

// What somebody does who has never seen the game: drags where the finger leads, presses where it points, or else reads
// on. False when nobody teaches.
bool FollowsLesson();

Vector2 OnScreen(const SceneObject& shown, const Vector3& place = {});  // place: from its middle
void PressAt(Vector2 on_screen);

}  // namespace tests
