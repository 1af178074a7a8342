#pragma once
// Buttons and other components that react to touches, and functions that create the parts of widgets.
#include "engine/graphics.h"
#include "engine/input.h"

namespace engine {

// The function that a widget calls, as written in the widget's template: "OnClickDeck(3)" or "OnClickDeck". The
// function must belong to a component on the widget's object or on one of its ancestors. The class of this component
// must list the function with the macro CALLS.
class Operation {
 public:
  Operation() = default;
  Operation(std::string text) : text_(std::move(text)) {}
  Operation(const char* text) : text_(text) {}

  // Calls the function with `argument`, such as a slider's value. If the template contains an argument, as in
  // "OnClickDeck(3)", passes that argument instead.
  void Call(SceneObject& widget, CallArgument argument = {.none = true}) const;

 private:
  friend void Describe<Operation>(Operation&, Description&);
  std::string text_;
};

// A widget that can be pressed. It gets darker while it is pressed, and half transparent while it is not interactable.
class Control : public Component, public PointerTarget, public KeyTarget {
 public:
  Drawn<bool> interactable = true;

  void OnPress(const PointerEvent&) override { pressed_ = true; }
  void OnRelease(const PointerEvent&) override { pressed_ = false; }
  void AdjustLook(Look& look) override;

 protected:
  Vector2 Local(const PointerEvent& event) const;  // the event's position, relative to the object's pivot

 private:
  Drawn<bool> pressed_ = false;
};

class Button : public Control {
 public:
  Operation calls;  // the function that a click calls
  Event<> Clicked;  // raised by a click, after the function in `calls` has run
  // Whether a click spends money or anything else that the player must not lose by mistake. Such a button ignores a
  // press if another object was clicked at the same place just before (Input::TimeToNotice).
  bool spends = false;

  void Click();  // does what a click does, even if the button is covered or not interactable
  // Removes everything that a click would call.
  void RemoveListeners() {
    calls = {};
    Clicked.Clear();
  }

  void OnClick(const PointerEvent&) override;
  void ApplyDefaultLook(const std::string& field_name) override;
};

// ---- triggers: components that let an object react to touches without being a Control ----

class PointerTrigger : public Component, public PointerTarget {
 public:
  Operation press, release, click, longPress;
  Event<PointerEvent> Pressed, Released, Clicked, LongPressed;

  void OnPress(const PointerEvent& event) override;
  void OnRelease(const PointerEvent& event) override;
  void OnClick(const PointerEvent& event) override;
  void OnLongPress(const PointerEvent& event) override;
};

class DragTrigger : public Component, public DragTarget {
 public:
  Operation beginDrag, drag, endDrag;
  Event<PointerEvent> Began, Dragged, Ended;

  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
};

class HoverTrigger : public Component, public HoverTarget {
 public:
  Operation enter, exit;
  Event<PointerEvent> Entered, Left;

  void OnEnter(const PointerEvent& event) override;
  void OnExit(const PointerEvent& event) override;
};

// ---- for widgets whose parts are made by code instead of a template ----

// Adds a child that covers the parent from `bottom_left` to `top_right`, as fractions of the parent's size.
SceneObject& AddPart(SceneObject& parent, std::string name, Vector2 bottom_left = {0, 0}, Vector2 top_right = {1, 1});
Picture& AddPicture(SceneObject& object, const Color& color);
Label& AddLabel(SceneObject& object, std::string text, Align align = Align::Center);

}  // namespace engine

using engine::Button;
