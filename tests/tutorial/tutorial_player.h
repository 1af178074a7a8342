#pragma once
#include "engine/engine.h"

namespace tests {

// Performs the next step of the tutorial. Returns false if no tutorial is open.
// If the tutorial shows a finger, this function presses or drags where the finger points. If there is only a text, it
// presses the text to continue. If there is neither, it waits a moment.
bool DoNextTutorialStep();

void TapAt(Vector2 screen_position);

// Returns the screen position of the object's pivot, or of the point at `offset` from the pivot.
Vector2 ScreenPosition(const SceneObject& object, const Vector3& offset = {});

}  // namespace tests
