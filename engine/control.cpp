#include "engine/control.h"

#include <charconv>

#include "engine/draw.h"

template <>
void engine::Describe(engine::Operation& self, engine::Description& description) {
  description.Field("", self.text_);
}
COMPONENT(engine::Control, Component) { FIELDS(interactable) }
COMPONENT(engine::Button, engine::Control) { FIELDS(calls, spends) }
COMPONENT(engine::PointerTrigger, Component) { FIELDS(press, release, click, longPress) }
COMPONENT(engine::DragTrigger, Component) { FIELDS(beginDrag, drag, endDrag) }
COMPONENT(engine::HoverTrigger, Component) { FIELDS(enter, exit) }

namespace engine {

// Reads the argument of an operation such as "OnClickDeck(3)". `text` is the part between the parentheses. Sets both
// `number` (int) and `value` (float), since the called function may take either type.
static CallArgument ReadArgument(std::string_view text) {
  CallArgument argument{.text = std::string(text), .none = text.empty()};
  std::from_chars(text.data(), text.data() + text.size(), argument.number);
  std::from_chars(text.data(), text.data() + text.size(), argument.value);
  if (text == "true") argument.number = 1;
  return argument;
}

void Operation::Call(SceneObject& widget, CallArgument argument) const {
  if (text_.empty()) return;
  const size_t parenthesis = text_.find('(');
  const std::string name = text_.substr(0, parenthesis);
  if (parenthesis != text_.npos)
    argument = ReadArgument(std::string_view(text_).substr(parenthesis + 1, text_.rfind(')') - parenthesis - 1));
  if (!widget.Call(name, argument))
    throw std::logic_error(widget.name + " calls " + name + ", but neither it nor its parents have this function");
}

static constexpr float PressDepth = 8;  // how far a pressed widget moves down, in its own coordinate system

void Control::AdjustLook(Look& look) {
  if (!interactable)
    look.alpha *= 0.5f;
  else if (pressed_) {
    look.brightness *= 0.9f;
    look.press_offset = look.projection.y_axis * -PressDepth;
  }
}

Vector2 Control::Local(const PointerEvent& event) const {
  const Ref canvas = object().GetInParent<Canvas>();
  return canvas ? canvas->ToLocal(object(), event.position) : Vector2();
}

void Button::Click() {
  Guarded([&] { calls.Call(object()); });
  Clicked();
}

void Button::OnClick(const PointerEvent&) {
  if (interactable) Click();
}

void Button::ApplyDefaultLook(const std::string& field_name) {
  AddPicture(object(), {0.25f, 0.4f, 0.62f, 1});
  AddLabel(AddPart(object(), "Text"), field_name);
}

// ---- triggers ----

static void Notify(const Component& trigger, const Operation& operation, const Event<PointerEvent>& listeners,
    const PointerEvent& event) {
  Guarded([&] { operation.Call(trigger.object(), {.pointer = &event}); });
  listeners(event);
}

void PointerTrigger::OnPress(const PointerEvent& event) { Notify(*this, press, Pressed, event); }
void PointerTrigger::OnRelease(const PointerEvent& event) { Notify(*this, release, Released, event); }
void PointerTrigger::OnClick(const PointerEvent& event) { Notify(*this, click, Clicked, event); }
void PointerTrigger::OnLongPress(const PointerEvent& event) { Notify(*this, longPress, LongPressed, event); }
void DragTrigger::OnBeginDrag(const PointerEvent& event) { Notify(*this, beginDrag, Began, event); }
void DragTrigger::OnDrag(const PointerEvent& event) { Notify(*this, drag, Dragged, event); }
void DragTrigger::OnEndDrag(const PointerEvent& event) { Notify(*this, endDrag, Ended, event); }
void HoverTrigger::OnEnter(const PointerEvent& event) { Notify(*this, enter, Entered, event); }
void HoverTrigger::OnExit(const PointerEvent& event) { Notify(*this, exit, Left, event); }

// ---- functions that build widgets ----

SceneObject& AddPart(SceneObject& parent, std::string name, Vector2 bottom_left, Vector2 top_right) {
  SceneObject& part = parent.AddChild(std::move(name));
  auto& area = part.Add<Rectangle>();
  area.anchorMin = bottom_left;
  area.anchorMax = top_right;
  area.sizeDelta = Vector2{0, 0};
  return part;
}

Picture& AddPicture(SceneObject& object, const Color& color) {
  auto& picture = object.Add<Picture>();
  picture.color = color;
  return picture;
}

Label& AddLabel(SceneObject& object, std::string text, Align align) {
  auto& label = object.Add<Label>();
  label.text = std::move(text);
  label.align = align;
  label.fit = true;
  return label;
}

}  // namespace engine
