#pragma once
// Touches and keys, and who they go to.
#include "engine/scene.h"

namespace engine {

enum class Key { None, Escape, Enter, Backspace, Delete, Left, Right, Home, End, Space, Tab };

struct PointerEvent {
  Vector2 position;  // screen pixels, counted from the bottom left
  Vector2 delta;     // since the last event
  Vector2 pressed;   // where the press began
  bool dragging = false;
  Ref<SceneObject> dragged;  // what is being dragged, also when others hear of it
};

// What a component adds to its bases to hear of the pointer. Presses go to the topmost touchable graphic below the
// pointer, and from there to the nearest target above it. Enter and Exit come during others' drags too.
class PointerTarget {
 public:
  virtual ~PointerTarget() = default;
  virtual void OnPress(const PointerEvent&) {}
  virtual void OnRelease(const PointerEvent&) {}
  virtual void OnClick(const PointerEvent&) {}      // released above the object on which it was pressed
  virtual void OnLongPress(const PointerEvent&) {}  // held in place for Input::LongPress seconds
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) {}
  virtual void OnEndDrag(const PointerEvent&) {}
  virtual void OnDrop(const PointerEvent&) {}  // something dragged was released above it
  virtual void OnEnter(const PointerEvent&) {}
  virtual void OnExit(const PointerEvent&) {}
  virtual void OnSelected(bool) {}
  virtual void OnKey(Key) {}
  virtual void OnText(const std::string&) {}
  // Whether drags are for this target; else they go on to the next one above.
  virtual bool TakesDrag() const { return false; }
};

// What the player does, whether it comes from a window or from a test. It takes effect in the next frame.
class Input {
 public:
  static constexpr float DragThreshold = 10;  // pixels
  static constexpr float LongPress = 0.5f;    // seconds

  static void Press(Vector2 position);
  static void Move(Vector2 position);
  static void Release(Vector2 position);
  static void Tap(const SceneObject& widget);  // a press and a release at the widget's place on the screen
  static void KeyDown(Key key);
  static void KeyUp(Key key);
  static void Text(std::string typed);

  // Polled by anyone within the frame; nobody can use them up.
  static bool PressedThisFrame();
  static Vector2 Position();
  static bool IsDown();
  static bool WentDown(Key key);  // a key's changes since the last frame, or, asked in a fixed step, the last step
  static bool WentUp(Key key);

  static Ref<SceneObject> Selected();
  static void Select(Ref<SceneObject> object);
  static SceneObject* At(Vector2 position);  // the topmost touchable object
};

}  // namespace engine
