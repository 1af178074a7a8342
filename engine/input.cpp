#include "engine/input.h"

#include <algorithm>
#include <array>

#include "engine/device.h"
#include "engine/draw.h"
#include "engine/phases.h"

namespace engine {
namespace {

struct Happened {
  enum Kind { Press, Move, Release, KeyDown, KeyUp, Text, Compose } kind;
  Vector2 position = {};
  Key key = Key::None;
  std::string text = {};
};
std::vector<Happened>& waiting = *new std::vector<Happened>;

// A change of a button or key, which is visible in the frame in which it happens and in the next fixed step.
struct Change {
  int frame = -1, step = -1;
  void Mark() {
    frame = Clock::frame;
    step = Clock::step + 1;
  }
  bool Now() const { return Clock::in_step ? step == Clock::step : frame == Clock::frame; }
};
struct Held {
  Change down, up;
  bool is_down = false;
  void Set(bool now) {
    if (std::exchange(is_down, now) != now) (now ? down : up).Mark();
  }
};
std::array<Held, static_cast<size_t>(Key::Tab) + 1> keys;

Ref<SceneObject>& selected = *new Ref<SceneObject>;

template <class Target>
SceneObject* Nearest(SceneObject* object) {
  for (; object; object = object->parent())
    for (const auto& component : object->components())
      if (component->shown() && dynamic_cast<Target*>(component.get())) return object;
  return nullptr;
}

// Calls all targets of this kind that the object has; hidden ones only with `hidden_too`.
template <class Target, class Event>
void Tell(
    Ref<SceneObject> object, void (Target::*call)(Event), std::type_identity_t<Event> event, bool hidden_too = false) {
  if (!object) return;
  std::vector<Ref<Component>> components;
  for (const auto& component : object->components()) components.emplace_back(component.get());
  for (const Ref<Component>& one : components)
    if (auto* target = dynamic_cast<Target*>(one.get()); target && (hidden_too || one->shown()))
      Guarded([&] { (target->*call)(event); });
}

// Converts pixels of a screen that is 1080 wide to pixels of this screen.
float Scaled(float pixels) { return pixels * std::min(Device::screen.x, Device::screen.y) / 1080; }

class Pointer {
 public:
  Vector2 position;
  Held button;

  void Press(Vector2 at) {
    if (button.is_down) return;
    button.Set(true);
    position = pressed_at_ = at;
    movement_ = {};
    pressed_since_ = Clock::real;
    in_place_ = true;
    held_ = false;
    SceneObject* touched = Input::At(at);
    Hover(touched);
    grabbed_ = Nearest<DragTarget>(touched);
    if (SceneObject* const target = Nearest<PointerTarget>(touched); !IsSecond(target)) {
      Input::Select(Nearest<KeyTarget>(touched));
      pressed_ = target;
    }
    Tell(pressed_, &PointerTarget::OnPress, Event());
    Tell(grabbed_, &DragTarget::OnGrab, Event());
  }

  void Move(Vector2 at) {
    const Vector2 delta = at - position;
    position = at;
    if (!button.is_down || delta == Vector2()) return;
    in_frame_ = Movement() + delta;
    movement_ = delta;
    moved_in_ = Clock::frame;
    const Vector2 way = position - pressed_at_;
    const bool begins = in_place_ && std::hypot(way.x, way.y) >= Scaled(Input::DragThreshold);
    if (begins) {
      in_place_ = false;
      movement_ = way;
      if (grabbed_) BeginDrag();
    }
    Hover(Input::At(at));
    if (dragging_) Tell(grabbed_, &DragTarget::OnDrag, Event(), true);
  }

  void Release(Vector2 at) {
    if (!button.is_down) return;
    Move(at);
    button.Set(false);
    if (moved_in_ < Clock::frame - 1) movement_ = {};  // the pointer rested before its release
    SceneObject* touched = Input::At(at);
    const PointerEvent event = Event();
    const Ref<SceneObject> pressed = std::exchange(pressed_, nullptr);
    const bool clicked = pressed && pressed->Shown() && Nearest<PointerTarget>(touched) == pressed.get();
    const Ref<SceneObject> dropped_on = dragging_ ? Nearest<DropTarget>(touched) : nullptr;
    Tell(pressed, &PointerTarget::OnRelease, event, true);
    if (clicked) {
      clicked_ = pressed;
      clicked_at_ = at;
      clicked_since_ = Clock::real;
      clicked_in_ = Clock::frame;
    }
    if (clicked) Tell(pressed, &PointerTarget::OnClick, event);
    Tell(dropped_on, &DropTarget::OnDrop, event);
    if (std::exchange(dragging_, false)) Tell(grabbed_, &DragTarget::OnEndDrag, event, true);
    grabbed_ = nullptr;
    Hover(nullptr);
  }

  Vector2 Movement() const { return moved_in_ == Clock::frame ? in_frame_ : Vector2(); }

  // Called each frame, since objects may move while the pointer rests, and for long presses.
  void Rest() {
    if (!button.is_down) return;
    Hover(Input::At(position));
    if (!in_place_ || held_ || Clock::real - pressed_since_ < Input::LongPress) return;
    held_ = true;
    Tell(pressed_, &PointerTarget::OnLongPress, Event());
  }

 private:
  // Whether this is the second press of a double press, but on another object, which the first press has opened or
  // uncovered. A press in the very next frame counts, too: the player couldn't see the change yet.
  bool IsSecond(const SceneObject* touched) const {
    constexpr float Finger = 60;
    const Vector2 way = position - clicked_at_;
    const bool soon = Clock::real - clicked_since_ < Input::DoublePress || Clock::frame - clicked_in_ < 2;
    return soon && std::hypot(way.x, way.y) < Scaled(Finger) && clicked_.get() != touched;
  }

  PointerEvent Event() const { return {position, movement_, pressed_at_, dragging_ ? grabbed_ : nullptr}; }

  void BeginDrag() {
    dragging_ = true;
    if (pressed_ != grabbed_) Tell(std::exchange(pressed_, nullptr), &PointerTarget::OnRelease, Event(), true);
    Tell(grabbed_, &DragTarget::OnBeginDrag, Event());
  }

  void Hover(SceneObject* touched) {
    std::vector<Ref<SceneObject>> now;
    for (; touched; touched = touched->parent()) now.emplace_back(touched);
    if (now == over_) return;
    const std::vector<Ref<SceneObject>> before = std::exchange(over_, now);
    for (const Ref<SceneObject>& one : before)
      if (one && !std::ranges::count(now, one)) Tell(one, &HoverTarget::OnExit, Event(), true);
    for (const Ref<SceneObject>& one : now)
      if (one && !std::ranges::count(before, one)) Tell(one, &HoverTarget::OnEnter, Event());
  }

  Vector2 pressed_at_;
  Vector2 movement_;  // the last movement
  Vector2 in_frame_;  // sum of the movements in the frame `moved_in_`
  int moved_in_ = 0;
  double pressed_since_ = 0;
  bool in_place_ = false, held_ = false;
  bool dragging_ = false;
  Ref<SceneObject> pressed_, grabbed_;
  Ref<SceneObject> clicked_;  // the object that was clicked last
  Vector2 clicked_at_;
  double clicked_since_ = -Input::DoublePress;
  int clicked_in_ = -2;
  std::vector<Ref<SceneObject>> over_;  // the innermost object first
};
Pointer& pointer = *new Pointer;

void Take(const Happened& one) {
  switch (one.kind) {
    case Happened::Press: return pointer.Press(one.position);
    case Happened::Move: return pointer.Move(one.position);
    case Happened::Release: return pointer.Release(one.position);
    case Happened::KeyUp: return keys[static_cast<size_t>(one.key)].Set(false);
    case Happened::KeyDown:
      keys[static_cast<size_t>(one.key)].Set(true);
      return Tell(Input::Selected(), &KeyTarget::OnKey, one.key);
    case Happened::Text: return Tell(Input::Selected(), &KeyTarget::OnText, one.text);
    case Happened::Compose: return Tell(Input::Selected(), &KeyTarget::OnCompose, one.text);
  }
}

}  // namespace

void RunInput() {
  for (const Happened& one : std::exchange(waiting, {})) Take(one);
  pointer.Rest();
  if (selected && !selected->Shown()) Input::Select(nullptr);
}

void Input::Press(Vector2 position) { waiting.push_back({Happened::Press, position}); }
void Input::Release(Vector2 position) { waiting.push_back({Happened::Release, position}); }

// Merges the movements of one frame into one, so that its length tells a flick from a slow drag.
void Input::Move(Vector2 position) {
  if (!waiting.empty() && waiting.back().kind == Happened::Move) waiting.pop_back();
  waiting.push_back({Happened::Move, position});
}

void Input::KeyDown(Key key) { waiting.push_back({.kind = Happened::KeyDown, .key = key}); }
void Input::KeyUp(Key key) { waiting.push_back({.kind = Happened::KeyUp, .key = key}); }
void Input::Text(std::string typed) { waiting.push_back({.kind = Happened::Text, .text = std::move(typed)}); }
void Input::Compose(std::string unfinished) {
  waiting.push_back({.kind = Happened::Compose, .text = std::move(unfinished)});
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
  Tell(std::exchange(selected, object), &KeyTarget::OnSelected, false, true);
  if (selected.get() == object) Tell(selected, &KeyTarget::OnSelected, true);
}

SceneObject* Input::At(Vector2 position) {
  SceneObject* found = nullptr;
  const auto visit = [&](Component& component, const Look& look) {
    if (!look.answers || !look.Covers(position)) return;
    if (const auto* graphic = dynamic_cast<Graphic*>(&component); graphic && graphic->touchable)
      found = &component.object();
  };
  const auto& canvases = Canvas::InOrder();
  for (size_t i = canvases.size(); i-- > 0 && !found;) Walk(*canvases[i], visit);
  return found;
}

bool Input::IsOver(const SceneObject& widget, Vector2 position) {
  const Look look = LookOf(widget);
  const std::optional<Vector2> place = look.at.Local(position);
  return place && look.area.Contains(*place);
}

Vector2 Input::Middle(const SceneObject& widget) {
  const Ref canvas = widget.GetInParent<Canvas>();
  if (!canvas) throw std::logic_error(widget.name + " is on no canvas");
  const Rect area = widget.rectangle() ? widget.rectangle()->rect() : Rect();
  return canvas->ToScreen(WorldPoint(widget, {area.x + area.width / 2, area.y + area.height / 2, 0}));
}

void Input::Tap(const SceneObject& widget) {
  const Vector2 middle = Middle(widget);
  Press(middle);
  Release(middle);
}

bool Input::TakesText() {
  if (SceneObject* object = Selected())
    for (const auto& component : object->components())
      if (const auto* target = dynamic_cast<KeyTarget*>(component.get()); target && target->TakesText()) return true;
  return false;
}

}  // namespace engine
