#pragma once
// Pointer and keyboard input, and the base classes of components that receive it.
#include "engine/scene.h"

namespace engine {

enum class Key { None, Escape, Enter, Backspace, Delete, Left, Right, Home, End, Space, Tab };

struct PointerEvent {
  Vector2 position;  // in screen pixels, counted from the bottom left
  // The pointer's latest movement. In OnBeginDrag, this is the whole movement since the press. In OnEndDrag, it is 0 if
  // the pointer had stopped before its release.
  Vector2 delta;
  Vector2 press_position;
  Ref<SceneObject> dragged;  // the object that is being dragged, if any

  bool dragging() const { return dragged != nullptr; }
};

// Components derive from the following classes to receive pointer events. A press or a drop goes to the topmost
// touchable object at the pointer. If this object has no component of the matching class, the event goes to the nearest
// ancestor that has one. So a press on the text of a button reaches the button.
//
// Drags and the release go to the object that was pressed, wherever the pointer is then. OnRelease, OnDrag, OnEndDrag
// and OnExit are called even if the object was hidden or disabled since the press.
class PointerTarget {
 public:
  virtual ~PointerTarget() = default;
  virtual void OnPress(const PointerEvent&) {}
  // Called when the pointer is released, or when the press becomes a drag of another object. For example, the player
  // presses a button, and then scrolls the list that contains the button.
  virtual void OnRelease(const PointerEvent&) {}
  virtual void OnClick(const PointerEvent&) {}      // pressed and released on the same object
  virtual void OnLongPress(const PointerEvent&) {}  // held in place for Input::LongPress seconds
};

class DragTarget {
 public:
  virtual ~DragTarget() = default;
  virtual void OnGrab(const PointerEvent&) {}  // a press, which may become a drag
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) {}
  virtual void OnEndDrag(const PointerEvent&) {}  // called at the release, after OnClick and OnDrop, before OnExit
};

class DropTarget {
 public:
  virtual ~DropTarget() = default;
  virtual void OnDrop(const PointerEvent&) {}  // something was dragged here and released
};

// Notices when the pressed pointer enters and leaves the object, also during a drag. A press counts as entering, and a
// release as leaving. All descendants count as parts of the object.
class HoverTarget {
 public:
  virtual ~HoverTarget() = default;
  virtual void OnEnter(const PointerEvent&) {}
  virtual void OnExit(const PointerEvent&) {}
};

// For objects that receive keys. A press on such an object or on one of its descendants selects the object. The object
// then receives all keys until it is hidden or something else is pressed.
class KeyTarget {
 public:
  virtual ~KeyTarget() = default;
  virtual void OnSelected(bool /*selected*/) {}
  virtual void OnKey(Key) {}
  virtual void OnText(const std::string&) {}
  virtual void OnCompose(const std::string&) {}  // text that is still being composed, such as a Hangul syllable
  virtual bool TakesText() const { return false; }
};

// The player's input. There is only one pointer: while it is pressed, further presses are ignored.
class Input {
 public:
  // A press becomes a drag when the pointer has moved this many pixels. The number is for screens whose shorter side
  // has 1080 pixels, and is scaled for others.
  static constexpr float DragThreshold = 10;
  static constexpr float LongPress = 0.5f;  // real seconds
  // After a click, or a press that has hidden what it touched, no other object at the same place can be pressed for
  // this many real seconds. So the second press of a double press doesn't hit an object that the first press has
  // uncovered.
  static constexpr float DoublePress = 0.3f;
  // Replaces DoublePress for buttons that spend something (Button::spends). The player may press several times at the
  // same place before noticing that such a button has appeared there.
  static constexpr float TimeToNotice = 0.9f;

  // These functions report input, which takes effect in the next frame. The class Window and the tests call them.
  static void Press(Vector2 position);
  static void Move(Vector2 position);
  static void Release(Vector2 position);
  static void Tap(const SceneObject& widget);  // a press and a release at its centre, in one frame
  static void KeyDown(Key key);                // also called for each automatic repetition of a held key
  static void KeyUp(Key key);
  static void Text(std::string typed);
  static void Compose(std::string unfinished_text);  // empty when the composition has ended

  // PressedThisFrame, ReleasedThisFrame, WentDown and WentUp return true during the frame of the input. This frame may
  // have no fixed step. So within OnFixedStep, these functions return true during the first fixed step after the input.
  static bool PressedThisFrame();
  static bool ReleasedThisFrame();
  static Vector2 Movement();  // how far the pressed pointer has moved in this frame
  static bool WentDown(Key key);
  static bool WentUp(Key key);
  static bool IsDown();  // whether the pointer is pressed
  static bool IsDown(Key key);
  static Vector2 Position();

  static SceneObject* Selected();
  static void Select(SceneObject* object);
  static bool TakesText();  // whether text can be typed into the selected object; if so, phones show their keyboard
  static Vector2 ScreenCenter(const SceneObject& widget);
  static SceneObject* TouchableAt(Vector2 position);                // the topmost touchable object
  static bool IsOver(const SceneObject& widget, Vector2 position);  // also true where something else covers the widget
};

}  // namespace engine
