#pragma once
// Touches and keys, and who they go to.
#include "engine/scene.h"

namespace engine {

enum class Key { None, Escape, Enter, Backspace, Delete, Left, Right, Home, End, Space, Tab };

struct PointerEvent {
  Vector2 position;          // screen pixels, counted from the bottom left
  Vector2 delta;             // since the last event; of a drag that begins, since the press
  Vector2 pressed;           // where the press began
  Ref<SceneObject> dragged;  // what is being dragged, also when others hear of it

  bool dragging() const { return dragged != nullptr; }
};

// What a component adds to its bases to hear of the pointer. An event goes to the topmost touchable graphic below the
// pointer, or else to the nearest object above it that has such a target; all such targets of that object hear it.
// Who was pressed, dragged or entered hears the end of it, even when it was hidden or disabled meanwhile; a drag goes
// on being heard, too.
class PointerTarget {
 public:
  virtual ~PointerTarget() = default;
  virtual void OnPress(const PointerEvent&) {}
  virtual void OnRelease(const PointerEvent&) {}    // also when the press turns into another object's drag
  virtual void OnClick(const PointerEvent&) {}      // released above the object on which it was pressed
  virtual void OnLongPress(const PointerEvent&) {}  // held in place for Input::LongPress seconds
};

class DragTarget {
 public:
  virtual ~DragTarget() = default;
  virtual void OnGrab(const PointerEvent&) {}  // a press, which may become a drag
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) {}
  virtual void OnEndDrag(const PointerEvent&) {}  // after the click or the drop, before what was entered is left
};

class DropTarget {
 public:
  virtual ~DropTarget() = default;
  virtual void OnDrop(const PointerEvent&) {}  // something dragged was released above it
};

// The pointer is above nothing while it is up. All objects from the touched one upwards are entered, during others'
// drags too.
class HoverTarget {
 public:
  virtual ~HoverTarget() = default;
  virtual void OnEnter(const PointerEvent&) {}
  virtual void OnExit(const PointerEvent&) {}
};

// Something that a press selects: until it is hidden or a press lands elsewhere, keys go to it.
class KeyTarget {
 public:
  virtual ~KeyTarget() = default;
  virtual void OnSelected(bool /*selected*/) {}
  virtual void OnKey(Key) {}
  virtual void OnText(const std::string&) {}
  virtual void OnCompose(const std::string&) {}  // letters that the keyboard still changes, as it does in Hangul
  virtual bool TakesText() const { return false; }
};

// What the player does, whether it comes from a window or from a test. It takes effect in the next frame. There is one
// pointer: while it is down, a second press is not heard.
class Input {
 public:
  static constexpr float DragThreshold = 10;  // pixels, where the screen is 1080 wide
  static constexpr float LongPress = 0.5f;    // real seconds
  static constexpr float DoublePress = 0.3f;  // real seconds; who is so quick means the same object again

  static void Press(Vector2 position);
  static void Move(Vector2 position);
  static void Release(Vector2 position);
  static void Tap(const SceneObject& widget);  // a press and a release at its middle, in one frame
  static Vector2 Middle(const SceneObject& widget);
  static void KeyDown(Key key);  // again for each repetition
  static void KeyUp(Key key);
  static void Text(std::string typed);
  static void Compose(std::string unfinished);  // empty when it is finished or given up

  // Polled by anyone, who can't use them up. A change is seen throughout one frame and, by those who ask in fixed
  // steps, throughout one step.
  static bool PressedThisFrame();
  static bool ReleasedThisFrame();
  static Vector2 Movement();  // of the pointer while it was down, in this frame
  static bool WentDown(Key key);
  static bool WentUp(Key key);
  static bool IsDown();  // the pointer
  static bool IsDown(Key key);
  static Vector2 Position();

  static SceneObject* Selected();
  static void Select(SceneObject* object);
  static bool TakesText();                   // whether what is selected does: a phone shows its keyboard
  static SceneObject* At(Vector2 position);  // the topmost touchable object
  static bool IsOver(const SceneObject& widget, Vector2 position);  // whatever lies above it
};

}  // namespace engine
