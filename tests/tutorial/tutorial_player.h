#pragma once
#include "engine/engine.h"

namespace tests {

// Drags or presses as the tutorial's finger shows. Without a finger, presses the text to read on. Without a text, waits
// a moment. Returns false if no tutorial is open.
bool DoNextTutorialStep();

void PressAt(Vector2 screen_position);

// Returns the screen position of the object's pivot, or of the point at `offset` from the pivot.
Vector2 OnScreen(const SceneObject& object, const Vector3& offset = {});

}  // namespace tests
