#include "engine/input.h"

#include <algorithm>
#include <array>

#include "engine/device.h"
#include "engine/draw.h"
#include "engine/phases.h"

namespace engine {
namespace {

struct InputEvent {
  enum Kind { Press, Move, Release, KeyDown, KeyUp, Text, Compose } kind;
  Vector2 position = {};
  Key key = Key::None;
  std::string text = {};
};
std::vector<InputEvent>& pending_events = *new std::vector<InputEvent>;

// A change of a button or key, which is visible in the frame in which it happens and in the next fixed step.
struct Change {
  int frame = -1, step = -1;
  void Mark() {
    frame = Clock::frame;
    step = Clock::step + 1;
  }
  bool Now() const { return Clock::in_step ? step == Clock::step : frame == Clock::frame; }
};
struct ButtonState {
  Change down, up;
  bool is_down = false;
  void Set(bool pressed) {
    if (std::exchange(is_down, pressed) != pressed) (pressed ? down : up).Mark();
  }
};
std::array<ButtonState, static_cast<size_t>(Key::Tab) + 1> keys;

Ref<SceneObject>& selected = *new Ref<SceneObject>;

template <class Target>
SceneObject* Nearest(SceneObject* object) {
  for (; object; object = object->parent())
    for (const auto& component : object->components())
      if (component->shown() && dynamic_cast<Target*>(component.get())) return object;
  return nullptr;
}

// Calls all targets of this kind that the object has; hidden ones only with `include_hidden`.
template <class Target, class Event>
void Notify(Ref<SceneObject> object, void (Target::*call)(Event), std::type_identity_t<Event> event,
    bool include_hidden = false) {
  if (!object) return;
  std::vector<Ref<Component>> components;
  for (const auto& component : object->components()) components.emplace_back(component.get());
  for (const Ref<Component>& component : components)
    if (auto* target = dynamic_cast<Target*>(component.get()); target && (include_hidden || component->shown()))
      Guarded([&] { (target->*call)(event); });
}

// Converts pixels of a screen that is 1080 wide to pixels of this screen.
float Scaled(float pixels) { return pixels * std::min(Device::screen.x, Device::screen.y) / 1080; }

class Pointer {
 public:
  Vector2 position;
  ButtonState button;

  void Press(Vector2 new_position) {
    if (button.is_down) return;
    button.Set(true);
    position = press_position_ = new_position;
    movement_ = {};
    press_time_ = Clock::real;
    unmoved_ = true;
    long_press_sent_ = false;
    SceneObject* touched = Input::TouchableAt(new_position);
    Hover(touched);
    drag_target_ = Nearest<DragTarget>(touched);
    if (SceneObject* const target = Nearest<PointerTarget>(touched); !IsStrayDoublePress(target)) {
      Input::Select(Nearest<KeyTarget>(touched));
      pressed_ = target;
    }
    Notify(pressed_, &PointerTarget::OnPress, Event());
    Notify(drag_target_, &DragTarget::OnGrab, Event());
  }

  void Move(Vector2 new_position) {
    const Vector2 delta = new_position - position;
    position = new_position;
    if (!button.is_down || delta == Vector2()) return;
    frame_movement_ = Movement() + delta;
    movement_ = delta;
    movement_frame_ = Clock::frame;
    const Vector2 distance = position - press_position_;
    const bool starts_drag = unmoved_ && std::hypot(distance.x, distance.y) >= Scaled(Input::DragThreshold);
    if (starts_drag) {
      unmoved_ = false;
      movement_ = distance;
      if (drag_target_) BeginDrag();
    }
    Hover(Input::TouchableAt(new_position));
    if (dragging_) Notify(drag_target_, &DragTarget::OnDrag, Event(), true);
  }

  void Release(Vector2 new_position) {
    if (!button.is_down) return;
    Move(new_position);
    button.Set(false);
    if (movement_frame_ < Clock::frame - 1) movement_ = {};  // the pointer rested before its release
    SceneObject* touched = Input::TouchableAt(new_position);
    const PointerEvent event = Event();
    const Ref<SceneObject> pressed = std::exchange(pressed_, nullptr);
    const bool clicked = pressed && pressed->Shown() && Nearest<PointerTarget>(touched) == pressed.get();
    const Ref<SceneObject> dropped_on = dragging_ ? Nearest<DropTarget>(touched) : nullptr;
    Notify(pressed, &PointerTarget::OnRelease, event, true);
    if (clicked) {
      clicked_ = pressed;
      click_position_ = new_position;
      click_time_ = Clock::real;
      click_frame_ = Clock::frame;
      Notify(pressed, &PointerTarget::OnClick, event);
    }
    Notify(dropped_on, &DropTarget::OnDrop, event);
    if (std::exchange(dragging_, false)) Notify(drag_target_, &DragTarget::OnEndDrag, event, true);
    drag_target_ = nullptr;
    Hover(nullptr);
  }

  Vector2 Movement() const { return movement_frame_ == Clock::frame ? frame_movement_ : Vector2(); }

  // Called each frame, since objects may move while the pointer rests, and for long presses.
  void Update() {
    if (!button.is_down) return;
    Hover(Input::TouchableAt(position));
    if (!unmoved_ || long_press_sent_ || Clock::real - press_time_ < Input::LongPress) return;
    long_press_sent_ = true;
    Notify(pressed_, &PointerTarget::OnLongPress, Event());
  }

 private:
  // Whether this is the second press of a double press, but on another object, which the first press has opened or
  // uncovered. A press in the very next frame counts, too: the player couldn't see the change yet.
  bool IsStrayDoublePress(const SceneObject* touched) const {
    constexpr float MaxDistance = 60;
    const Vector2 distance = position - click_position_;
    const bool soon = Clock::real - click_time_ < Input::DoublePress || Clock::frame - click_frame_ < 2;
    return soon && std::hypot(distance.x, distance.y) < Scaled(MaxDistance) && clicked_.get() != touched;
  }

  PointerEvent Event() const { return {position, movement_, press_position_, dragging_ ? drag_target_ : nullptr}; }

  void BeginDrag() {
    dragging_ = true;
    if (pressed_ != drag_target_) Notify(std::exchange(pressed_, nullptr), &PointerTarget::OnRelease, Event(), true);
    Notify(drag_target_, &DragTarget::OnBeginDrag, Event());
  }

  void Hover(SceneObject* touched) {
    std::vector<Ref<SceneObject>> current;
    for (; touched; touched = touched->parent()) current.emplace_back(touched);
    if (current == hovered_) return;
    const std::vector<Ref<SceneObject>> previous = std::exchange(hovered_, current);
    for (const Ref<SceneObject>& object : previous)
      if (object && !std::ranges::count(current, object)) Notify(object, &HoverTarget::OnExit, Event(), true);
    for (const Ref<SceneObject>& object : current)
      if (object && !std::ranges::count(previous, object)) Notify(object, &HoverTarget::OnEnter, Event());
  }

  Vector2 press_position_;
  Vector2 movement_;        // the last movement
  Vector2 frame_movement_;  // sum of the movements in the frame `movement_frame_`
  int movement_frame_ = 0;
  double press_time_ = 0;
  bool unmoved_ = false, long_press_sent_ = false;
  bool dragging_ = false;
  Ref<SceneObject> pressed_, drag_target_;
  Ref<SceneObject> clicked_;  // the object that was clicked last
  Vector2 click_position_;
  double click_time_ = -Input::DoublePress;
  int click_frame_ = -2;
  std::vector<Ref<SceneObject>> hovered_;  // the innermost object first
};
Pointer& pointer = *new Pointer;

void Handle(const InputEvent& event) {
  switch (event.kind) {
    case InputEvent::Press: pointer.Press(event.position); break;
    case InputEvent::Move: pointer.Move(event.position); break;
    case InputEvent::Release: pointer.Release(event.position); break;
    case InputEvent::KeyUp: keys[static_cast<size_t>(event.key)].Set(false); break;
    case InputEvent::KeyDown:
      keys[static_cast<size_t>(event.key)].Set(true);
      Notify(Input::Selected(), &KeyTarget::OnKey, event.key);
      break;
    case InputEvent::Text: Notify(Input::Selected(), &KeyTarget::OnText, event.text); break;
    case InputEvent::Compose: Notify(Input::Selected(), &KeyTarget::OnCompose, event.text); break;
  }
}

}  // namespace

void RunInput() {
  for (const InputEvent& event : std::exchange(pending_events, {})) Handle(event);
  pointer.Update();
  if (selected && !selected->Shown()) Input::Select(nullptr);
}

void Input::Press(Vector2 position) { pending_events.push_back({InputEvent::Press, position}); }
void Input::Release(Vector2 position) { pending_events.push_back({InputEvent::Release, position}); }

// Merges the movements of one frame into one, so that its length tells a flick from a slow drag.
void Input::Move(Vector2 position) {
  if (!pending_events.empty() && pending_events.back().kind == InputEvent::Move) pending_events.pop_back();
  pending_events.push_back({InputEvent::Move, position});
}

void Input::KeyDown(Key key) { pending_events.push_back({.kind = InputEvent::KeyDown, .key = key}); }
void Input::KeyUp(Key key) { pending_events.push_back({.kind = InputEvent::KeyUp, .key = key}); }
void Input::Text(std::string typed) { pending_events.push_back({.kind = InputEvent::Text, .text = std::move(typed)}); }
void Input::Compose(std::string unfinished) {
  pending_events.push_back({.kind = InputEvent::Compose, .text = std::move(unfinished)});
}

bool Input::PressedThisFrame() { return pointer.button.down.Now(); }
bool Input::ReleasedThisFrame() { return pointer.button.up.Now(); }
Vector2 Input::Movement() { return pointer.Movement(); }
bool Input::WentDown(Key key) { return keys[static_cast<size_t>(key)].down.Now(); }
bool Input::WentUp(Key key) { return keys[static_cast<size_t>(key)].up.Now(); }
bool Input::IsDown() { return pointer.button.is_down; }
bool Input::IsDown(Key key) { return keys[static_cast<size_t>(key)].is_down; }
Vector2 Input::Position() { return pointer.position; }

SceneObject* Input::Selected() { return selected && selected->Shown() ? selected.get() : nullptr; }

void Input::Select(SceneObject* object) {
  if (selected.get() == object) return;
  Notify(std::exchange(selected, object), &KeyTarget::OnSelected, false, true);
  if (selected.get() == object) Notify(selected, &KeyTarget::OnSelected, true);
}

SceneObject* Input::TouchableAt(Vector2 position) {
  SceneObject* found = nullptr;
  const auto visit = [&](Component& component, const Look& look) {
    if (!look.touchable || !look.Covers(position)) return;
    if (const auto* graphic = dynamic_cast<Graphic*>(&component); graphic && graphic->touchable)
      found = &component.object();
  };
  const auto& canvases = Canvas::InOrder();
  for (size_t i = canvases.size(); i-- > 0 && !found;) Walk(*canvases[i], visit);
  return found;
}

bool Input::IsOver(const SceneObject& widget, Vector2 position) {
  const Look look = LookOf(widget);
  const std::optional<Vector2> place = look.projection.Local(position);
  return place && look.area.Contains(*place);
}

Vector2 Input::ScreenCenter(const SceneObject& widget) {
  const Ref canvas = widget.GetInParent<Canvas>();
  if (!canvas) throw std::logic_error(widget.name + " is on no canvas");
  const Rect area = widget.rectangle() ? widget.rectangle()->rect() : Rect();
  return canvas->ToScreen(WorldPoint(widget, {area.x + area.width / 2, area.y + area.height / 2, 0}));
}

void Input::Tap(const SceneObject& widget) {
  const Vector2 center = ScreenCenter(widget);
  Press(center);
  Release(center);
}

bool Input::TakesText() {
  if (SceneObject* object = Selected())
    for (const auto& component : object->components())
      if (const auto* target = dynamic_cast<KeyTarget*>(component.get()); target && target->TakesText()) return true;
  return false;
}

}  // namespace engine
