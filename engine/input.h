#pragma once
// Touches and keys, and the components that receive them.
#include "engine/scene.h"

namespace engine {

enum class Key { None, Escape, Enter, Backspace, Delete, Left, Right, Home, End, Space, Tab };

struct PointerEvent {
  Vector2 position;          // screen pixels, counted from the bottom left
  Vector2 delta;             // since the last event; when a drag begins, since the press
  Vector2 pressed;           // where the pointer was pressed
  Ref<SceneObject> dragged;  // the object that is being dragged, if any

  bool dragging() const { return dragged != nullptr; }
};

// Components derive from the following classes to receive pointer events. An event goes to the topmost touchable
// graphic at the pointer, or else to the nearest parent that has a target for it; all such targets of that object
// receive it. An object that was pressed, dragged or entered receives OnRelease, OnDrag, OnEndDrag and OnExit even if
// it was hidden or disabled meanwhile.
class PointerTarget {
 public:
  virtual ~PointerTarget() = default;
  virtual void OnPress(const PointerEvent&) {}
  virtual void OnRelease(const PointerEvent&) {}    // also when the press becomes a drag of another object
  virtual void OnClick(const PointerEvent&) {}      // pressed and released on the same object
  virtual void OnLongPress(const PointerEvent&) {}  // held in place for Input::LongPress seconds
};

class DragTarget {
 public:
  virtual ~DragTarget() = default;
  virtual void OnGrab(const PointerEvent&) {}  // a press, which may become a drag
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) {}
  virtual void OnEndDrag(const PointerEvent&) {}  // after OnClick and OnDrop, before OnExit
};

class DropTarget {
 public:
  virtual ~DropTarget() = default;
  virtual void OnDrop(const PointerEvent&) {}  // something was dragged here and released
};

// For objects that the pointer enters and leaves while it is down, also while another object is dragged. It leaves them
// when it is released, too. Parents of the touched object are entered as well.
class HoverTarget {
 public:
  virtual ~HoverTarget() = default;
  virtual void OnEnter(const PointerEvent&) {}
  virtual void OnExit(const PointerEvent&) {}
};

// A component that is selected by a press. It receives all keys until it is hidden or a press lands elsewhere.
class KeyTarget {
 public:
  virtual ~KeyTarget() = default;
  virtual void OnSelected(bool /*selected*/) {}
  virtual void OnKey(Key) {}
  virtual void OnText(const std::string&) {}
  virtual void OnCompose(const std::string&) {}  // unfinished letters of an input method, as for Hangul
  virtual bool TakesText() const { return false; }
};

// The player's input, from a window or from a test. It takes effect in the next frame. There is only one pointer: while
// it is down, further presses are ignored.
class Input {
 public:
  static constexpr float DragThreshold = 10;  // pixels, where the screen is 1080 wide
  static constexpr float LongPress = 0.5f;    // real seconds
  static constexpr float DoublePress = 0.3f;  // real seconds after a click in which other objects there ignore presses

  static void Press(Vector2 position);
  static void Move(Vector2 position);
  static void Release(Vector2 position);
  static void Tap(const SceneObject& widget);  // a press and a release at its centre, in one frame
  static Vector2 ScreenCenter(const SceneObject& widget);
  static void KeyDown(Key key);  // also called for each automatic repetition
  static void KeyUp(Key key);
  static void Text(std::string typed);
  static void Compose(std::string unfinished);  // empty when the composition has ended

  // The current state, for any code to read. Changes are reported during one whole frame and, to code in OnFixedStep,
  // during one whole fixed step.
  static bool PressedThisFrame();
  static bool ReleasedThisFrame();
  static Vector2 Movement();  // of the pressed pointer in this frame
  static bool WentDown(Key key);
  static bool WentUp(Key key);
  static bool IsDown();  // whether the pointer is pressed
  static bool IsDown(Key key);
  static Vector2 Position();

  static SceneObject* Selected();
  static void Select(SceneObject* object);
  static bool TakesText();  // whether the selected object does; a phone then shows its keyboard
  static SceneObject* TouchableAt(Vector2 position);                // the topmost touchable object
  static bool IsOver(const SceneObject& widget, Vector2 position);  // even if something else covers it
};

}  // namespace engine
