#pragma once
// Pointer and keyboard input, and the base classes of components that receive it.
#include "engine/scene.h"

namespace engine {

enum class Key { None, Escape, Enter, Backspace, Delete, Left, Right, Home, End, Space, Tab };

struct PointerEvent {
  Vector2 position;  // in screen pixels, counted from the bottom left
  // The pointer's last movement; 0 if the pointer rested before its release. When a drag begins, this is the whole
  // movement since the press.
  Vector2 delta;
  Vector2 press_position;
  Ref<SceneObject> dragged;  // the object that is being dragged, if any

  bool dragging() const { return dragged != nullptr; }
};

// Components derive from the following classes to receive pointer events. An event goes to the object with the topmost
// touchable graphic at the pointer. If none of its components derives from the class that has this event, it goes to
// the nearest ancestor with such a component. All such components of that object receive it. An object that was
// pressed, dragged or entered receives OnRelease, OnDrag, OnEndDrag and OnExit even if it was hidden or disabled
// meanwhile.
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

// Notices when the pressed pointer enters and leaves the object, also while another object is dragged. Pressing the
// pointer on the object counts as entering, and releasing it as leaving. While the pointer is on a descendant of the
// object, it is on the object, too.
class HoverTarget {
 public:
  virtual ~HoverTarget() = default;
  virtual void OnEnter(const PointerEvent&) {}
  virtual void OnExit(const PointerEvent&) {}
};

// For objects that receive keys. A press on such an object, or on a descendant, selects it. It then receives all keys
// until it is hidden or something else is pressed.
class KeyTarget {
 public:
  virtual ~KeyTarget() = default;
  virtual void OnSelected(bool /*selected*/) {}
  virtual void OnKey(Key) {}
  virtual void OnText(const std::string&) {}
  virtual void OnCompose(const std::string&) {}  // text that is still being composed, such as a Hangul syllable
  virtual bool TakesText() const { return false; }
};

// The player's input. A window or a test reports it with the functions from Press to Compose, and it takes effect in
// the next frame. There is only one pointer: while it is down, further presses are ignored.
class Input {
 public:
  static constexpr float DragThreshold = 10;  // pixels on a screen whose shorter side has 1080
  static constexpr float LongPress = 0.5f;    // real seconds
  // For this many real seconds after a click, no other object at the same place can be pressed. So the second press of
  // a double press doesn't hit an object that the first press has uncovered.
  static constexpr float DoublePress = 0.3f;

  static void Press(Vector2 position);
  static void Move(Vector2 position);
  static void Release(Vector2 position);
  static void Tap(const SceneObject& widget);  // a press and a release at its centre, in one frame
  static Vector2 ScreenCenter(const SceneObject& widget);
  static void KeyDown(Key key);  // also called for each automatic repetition of a held key
  static void KeyUp(Key key);
  static void Text(std::string typed);
  static void Compose(std::string unfinished_text);  // empty when the composition has ended

  // The current state. PressedThisFrame, ReleasedThisFrame, WentDown and WentUp are true in the frame of the change. In
  // OnFixedStep they are true during the next fixed step instead, so that it neither misses a change nor sees it twice.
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
  static bool TakesText();  // whether the selected object takes text; a phone then shows its keyboard
  static SceneObject* TouchableAt(Vector2 position);                // the topmost touchable object
  static bool IsOver(const SceneObject& widget, Vector2 position);  // also true where something else covers the widget
};

}  // namespace engine
