#include "engine/input.h"

#include <algorithm>
#include <array>

#include "engine/control.h"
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

// The frame and the fixed step of a press or a release.
struct Change {
  int frame = -1, step = -1;
  void Mark() {
    frame = Clock::frame;
    step = Clock::step + 1;  // the next fixed step is the first that sees the change
  }
  // A frame can have several fixed steps or none. So within OnFixedStep, a change is new for one step, not one frame.
  bool IsNew() const { return Clock::in_step ? step == Clock::step : frame == Clock::frame; }
};
struct ButtonState {
  Change went_down, went_up;
  bool is_down = false;
  void Set(bool pressed) {
    if (is_down == pressed) return;
    is_down = pressed;
    Change& change = pressed ? went_down : went_up;
    change.Mark();
  }
};
std::array<ButtonState, static_cast<size_t>(Key::Tab) + 1> keys;

Ref<SceneObject>& selected = *new Ref<SceneObject>;

// Returns the nearest object with a shown component of this class, from `object` upwards through its ancestors.
template <class Target>
SceneObject* NearestWith(SceneObject* object) {
  for (; object; object = object->parent())
    for (const auto& component : object->components())
      if (component->shown() && dynamic_cast<Target*>(component.get())) return object;
  return nullptr;
}

constexpr bool IncludeHidden = true;

// Calls the function for each of the object's components that derive from Target. Skips hidden components unless
// IncludeHidden is passed.
template <class Target, class Event>
void Notify(Ref<SceneObject> object, void (Target::*call)(Event), std::type_identity_t<Event> event,
    bool include_hidden = false) {
  if (!object) return;
  std::vector<Ref<Component>> components;  // a copy, since a callback may add or remove components
  for (const auto& component : object->components()) components.emplace_back(component.get());
  for (const Ref<Component>& component : components)
    if (auto* target = dynamic_cast<Target*>(component.get()); target && (include_hidden || component->shown()))
      Guarded([&] { (target->*call)(event); });
}

// Converts a distance to pixels of this device's screen. `pixels` is the distance on a screen whose shorter side has
// 1080 pixels.
float ScaledToScreen(float pixels) { return pixels * std::min(Device::screen.x, Device::screen.y) / 1080; }

class Pointer {
 public:
  Vector2 position;
  ButtonState button;

  void Press(Vector2 new_position) {
    if (button.is_down) return;
    button.Set(true);
    position = press_position_ = new_position;
    last_movement_ = {};
    press_time_ = Clock::real;
    is_in_place_ = true;
    long_press_sent_ = false;
    SceneObject* touched = Input::TouchableAt(new_position);
    UpdateHovered(touched);
    drag_target_ = NearestWith<DragTarget>(touched);
    SceneObject* const target = NearestWith<PointerTarget>(touched);
    if (!IsStrayDoublePress(target)) {
      Input::Select(NearestWith<KeyTarget>(touched));
      pressed_object_ = target;
    }
    Notify(pressed_object_, &PointerTarget::OnPress, MakeEvent());
    Notify(drag_target_, &DragTarget::OnGrab, MakeEvent());
  }

  void Move(Vector2 new_position) {
    const Vector2 delta = new_position - position;
    position = new_position;
    if (!button.is_down || delta == Vector2()) return;
    frame_movement_ = Movement() + delta;
    last_movement_ = delta;
    movement_frame_ = Clock::frame;
    const Vector2 distance = position - press_position_;
    const bool has_left_place =
        is_in_place_ && std::hypot(distance.x, distance.y) >= ScaledToScreen(Input::DragThreshold);
    if (has_left_place) {
      is_in_place_ = false;
      last_movement_ = distance;  // the first events of a drag report the whole movement since the press
      if (drag_target_) BeginDrag();
    }
    UpdateHovered(Input::TouchableAt(new_position));
    if (dragging_) Notify(drag_target_, &DragTarget::OnDrag, MakeEvent(), IncludeHidden);
  }

  void Release(Vector2 new_position) {
    if (!button.is_down) return;
    Move(new_position);
    button.Set(false);
    // The pointer has stopped if it moved neither in this frame nor in the previous one. PointerEvent::delta is then 0,
    // so that the release doesn't look like a flick.
    if (movement_frame_ < Clock::frame - 1) last_movement_ = {};
    SceneObject* touched = Input::TouchableAt(new_position);
    const PointerEvent event = MakeEvent();
    const Ref<SceneObject> pressed = std::exchange(pressed_object_, nullptr);
    const bool clicked = pressed && pressed->Shown() && NearestWith<PointerTarget>(touched) == pressed.get();
    const Ref<SceneObject> dropped_on = dragging_ ? NearestWith<DropTarget>(touched) : nullptr;
    Notify(pressed, &PointerTarget::OnRelease, event, IncludeHidden);
    const bool has_closed = pressed && !pressed->Shown();  // as menus do when the player presses beside them
    if (clicked || has_closed) {
      last_clicked_ = pressed;
      click_position_ = new_position;
      click_time_ = Clock::real;
      click_frame_ = Clock::frame;
    }
    if (clicked) Notify(pressed, &PointerTarget::OnClick, event);
    Notify(dropped_on, &DropTarget::OnDrop, event);
    if (std::exchange(dragging_, false)) Notify(drag_target_, &DragTarget::OnEndDrag, event, IncludeHidden);
    drag_target_ = nullptr;
    UpdateHovered(nullptr);
  }

  Vector2 Movement() const { return movement_frame_ == Clock::frame ? frame_movement_ : Vector2(); }

  // Called in each frame, since two things can happen without new input: an object moves under the pressed pointer, or
  // the press becomes a long press.
  void Update() {
    if (!button.is_down) return;
    UpdateHovered(Input::TouchableAt(position));
    if (!is_in_place_ || long_press_sent_ || Clock::real - press_time_ < Input::LongPress) return;
    long_press_sent_ = true;
    Notify(pressed_object_, &PointerTarget::OnLongPress, MakeEvent());
  }

 private:
  // Returns whether this is the second press of a double press, and hits another object than the first press. For
  // example, the first press has closed a window, and the second press hits a button behind the window. The player
  // didn't mean to press this button.
  bool IsStrayDoublePress(const SceneObject* target) const {
    constexpr float MaxDistance = 60;
    const Vector2 distance = position - click_position_;
    const Ref button = target ? target->Get<Button>() : nullptr;
    const float min_pause = button && button->spends ? Input::TimeToNotice : Input::DoublePress;
    const bool click_result_was_drawn = Clock::frame - click_frame_ >= 2;
    const bool soon = Clock::real - click_time_ < min_pause || !click_result_was_drawn;
    return soon && std::hypot(distance.x, distance.y) < ScaledToScreen(MaxDistance) && last_clicked_.get() != target;
  }

  PointerEvent MakeEvent() const {
    return {position, last_movement_, press_position_, dragging_ ? drag_target_ : nullptr};
  }

  void BeginDrag() {
    dragging_ = true;
    if (pressed_object_ != drag_target_) {
      const Ref<SceneObject> released = std::exchange(pressed_object_, nullptr);
      Notify(released, &PointerTarget::OnRelease, MakeEvent(), IncludeHidden);
    }
    Notify(drag_target_, &DragTarget::OnBeginDrag, MakeEvent());
  }

  void UpdateHovered(SceneObject* touched) {
    std::vector<Ref<SceneObject>> current;
    for (; touched; touched = touched->parent()) current.emplace_back(touched);
    if (current == hovered_) return;
    const std::vector<Ref<SceneObject>> previous = std::exchange(hovered_, current);
    for (const Ref<SceneObject>& object : previous)
      if (object && !std::ranges::count(current, object))
        Notify(object, &HoverTarget::OnExit, MakeEvent(), IncludeHidden);
    for (const Ref<SceneObject>& object : current)
      if (object && !std::ranges::count(previous, object)) Notify(object, &HoverTarget::OnEnter, MakeEvent());
  }

  Vector2 press_position_;
  Vector2 last_movement_;   // the value for PointerEvent::delta
  Vector2 frame_movement_;  // total movement in the last frame in which the pointer moved
  int movement_frame_ = 0;  // the number of that frame
  double press_time_ = 0;
  bool is_in_place_ = false;  // the pressed pointer has stayed within DragThreshold
  bool long_press_sent_ = false;
  bool dragging_ = false;
  Ref<SceneObject> pressed_object_, drag_target_;
  Ref<SceneObject> last_clicked_;
  Vector2 click_position_;
  double click_time_ = -Input::TimeToNotice;
  int click_frame_ = -2;
  std::vector<Ref<SceneObject>> hovered_;  // the object at the pressed pointer, then all its ancestors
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

// Replaces the previous movement if it wasn't handled yet. PointerEvent::delta then covers both movements.
void Input::Move(Vector2 position) {
  if (!pending_events.empty() && pending_events.back().kind == InputEvent::Move) pending_events.pop_back();
  pending_events.push_back({InputEvent::Move, position});
}

void Input::KeyDown(Key key) { pending_events.push_back({.kind = InputEvent::KeyDown, .key = key}); }
void Input::KeyUp(Key key) { pending_events.push_back({.kind = InputEvent::KeyUp, .key = key}); }
void Input::Text(std::string typed) { pending_events.push_back({.kind = InputEvent::Text, .text = std::move(typed)}); }
void Input::Compose(std::string unfinished_text) {
  pending_events.push_back({.kind = InputEvent::Compose, .text = std::move(unfinished_text)});
}

bool Input::PressedThisFrame() { return pointer.button.went_down.IsNew(); }
bool Input::ReleasedThisFrame() { return pointer.button.went_up.IsNew(); }
Vector2 Input::Movement() { return pointer.Movement(); }
bool Input::WentDown(Key key) { return keys[static_cast<size_t>(key)].went_down.IsNew(); }
bool Input::WentUp(Key key) { return keys[static_cast<size_t>(key)].went_up.IsNew(); }
bool Input::IsDown() { return pointer.button.is_down; }
bool Input::IsDown(Key key) { return keys[static_cast<size_t>(key)].is_down; }
Vector2 Input::Position() { return pointer.position; }

SceneObject* Input::Selected() { return selected && selected->Shown() ? selected.get() : nullptr; }

void Input::Select(SceneObject* object) {
  if (selected.get() == object) return;
  const Ref<SceneObject> previous = std::exchange(selected, object);
  Notify(previous, &KeyTarget::OnSelected, false, IncludeHidden);
  const bool still_selected = selected.get() == object;  // OnSelected may have selected another object
  if (still_selected) Notify(selected, &KeyTarget::OnSelected, true);
}

SceneObject* Input::TouchableAt(Vector2 position) {
  SceneObject* found = nullptr;
  const auto visit = [&](Component& component, const Look& look) {
    if (!look.touchable || !look.Covers(position)) return;
    if (const auto* graphic = dynamic_cast<Graphic*>(&component); graphic && graphic->touchable)
      found = &component.object();  // the last object that is found counts, since it lies on top of the others
  };
  const auto& canvases = Canvas::InOrder();
  for (size_t i = canvases.size(); i-- > 0 && !found;) VisitVisibleComponents(*canvases[i], visit);
  return found;
}

bool Input::IsOver(const SceneObject& widget, Vector2 position) {
  const Look look = UnadjustedLook(widget);
  const std::optional<Vector2> local_position = look.projection.ToLocal(position);
  return local_position && look.area.Contains(*local_position);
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
