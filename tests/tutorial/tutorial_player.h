#pragma once
#include "engine/engine.h"

namespace tests {

// Makes the drag or the press that the finger on the screen demonstrates. If no finger is shown, presses the text to
// continue it. If no text is shown either, waits a moment. Returns false if no tutorial is open.
bool DoNextTutorialStep();

void PressAt(Vector2 screen_position);

// Returns the screen position of the object's pivot, or of the point at `offset` from the pivot.
Vector2 ScreenPosition(const SceneObject& object, const Vector3& offset = {});

}  // namespace tests
