#pragma once
#include "engine/engine.h"

namespace tests {

// Does what the tutorial asks for next. If the tutorial shows a finger, drags or presses as the finger shows. If it
// shows only a text, presses to continue the text. If it shows neither, waits. Returns false if no tutorial is open.
bool DoNextTutorialStep();

void PressAt(Vector2 screen_position);

// Returns the screen position of the object's pivot, or of the point at `offset` from the pivot.
Vector2 OnScreen(const SceneObject& object, const Vector3& offset = {});

}  // namespace tests
