#pragma once
#include "engine/engine.h"

namespace tests {

// Performs the next step of the tutorial. If a finger on the screen shows where to drag or press, does the same. If no
// finger is shown, presses the tutorial's text, so that the next text appears. If no text is shown either, waits a
// moment. Returns false if no tutorial is open.
bool DoNextTutorialStep();

void TapAt(Vector2 screen_position);

// Returns the screen position of the object's pivot, or of the point at `offset` from the pivot.
Vector2 ScreenPosition(const SceneObject& object, const Vector3& offset = {});

}  // namespace tests
