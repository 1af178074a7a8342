#pragma once
#include "engine/engine.h"

namespace tests {

// Drags or presses as the tutorial's finger shows, or else continues the text. If there is neither a finger nor a text,
// only waits a moment. Returns false if no tutorial is open.
bool DoNextTutorialStep();

void PressAt(Vector2 screen_position);

// Returns the screen position of the object's pivot, or of the point at `offset` from the pivot.
Vector2 OnScreen(const SceneObject& object, const Vector3& offset = {});

}  // namespace tests
