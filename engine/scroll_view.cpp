#include "engine/scroll_view.h"

#include "engine/layout.h"

COMPONENT(engine::ScrollView, Component) {
  FIELDS(horizontal, vertical, glides, calls, content)
  OPTIONAL(viewport, bar)
}

namespace engine {

static constexpr float Slowing = 0.135f;   // what is left of the speed after a second
static constexpr float Slowest = 5;        // units per second; below this, it stops
static constexpr float PullBack = 12;      // rate per second at which it returns from beyond its end
static constexpr float Exactness = 1e-5f;  // positions that differ by less are equal
static constexpr float Dust = 0.01f;       // lengths below this count as 0
static constexpr float Give = 0.55f;       // how closely the content follows the pointer beyond its end

// ---- position ----

ScrollView::Range ScrollView::Along(Axis axis) const {
  if (!content) return {};
  const Rect view = View().rect(), own = content->rect(view);
  const Vector3 place = content->LocalPosition(view), scale = content->object().scale;
  const Vector2 at =
      Vector2{place.x, place.y} + Vector2{own.x, own.y} * Vector2{scale.x, scale.y} - Vector2{view.x, view.y};
  const Vector2 size{view.width, view.height}, whole = Vector2{own.width, own.height} * Vector2{scale.x, scale.y};
  return {at.*axis, (whole - size).*axis, size.*axis, (*content->pivot).*axis};
}

float ScrollView::Range::Beyond(float place) const {
  if (room <= 0) return place + room * pivot;
  return place > 0 ? place : std::min(place + room, 0.f);
}

float ScrollView::Position(Axis axis) const {
  const Range range = Along(axis);
  return range.room > Dust ? -range.at / range.room : range.pivot;
}

void ScrollView::Set(Axis axis, float position) {
  const Range range = Along(axis);
  if (std::isfinite(position) && range.room > Dust) Move(axis, -position * range.room - range.at);
}

void ScrollView::Move(Axis axis, float by) {
  Vector3 place = content->object().position;
  (axis == X ? place.x : place.y) += by;
  content->object().position = place;
}

// ---- dragging ----

Vector2 ScrollView::Pointed(const PointerEvent& event) const {
  const Ref canvas = object().GetInParent<Canvas>();
  return canvas ? canvas->ToLocal(View().object(), event.position) : Vector2();
}

// Returns the innermost view that has room to scroll that way, or else the innermost that scrolls along that axis.
ScrollView& ScrollView::Mover(Vector2 way) {
  const Axis axis = std::abs(way.x) > std::abs(way.y) ? X : Y;
  Ref<ScrollView> found;
  for (SceneObject* from = &object(); from;) {
    const Ref view = from->GetInParent<ScrollView>();
    if (!view) break;
    from = view->object().parent();
    if (!view->shown() || !view->Moves(axis)) continue;
    const Range range = view->Along(axis);
    if (range.room > Dust && (way.*axis > 0 ? range.at < -Dust : range.at > Dust - range.room)) return *view;
    if (!found) found = view;
  }
  return found ? *found : *this;
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
  if (!shown()) return;
  if (ScrollView& mover = Mover(event.delta); &mover != this) {
    passed_to_ = &mover;
    return mover.OnBeginDrag(event);
  }
  dragging_ = true;
  velocity_ = {};
  last_ = {Along(X).at, Along(Y).at};
  held_at_ = Pointed(event) - last_;
}

void ScrollView::OnDrag(const PointerEvent& event) {
  if (passed_to_) return passed_to_->OnDrag(event);
  if (!dragging_ || !content) return;
  for (const Axis axis : {X, Y}) {
    if (!Moves(axis)) continue;
    const Range range = Along(axis);
    const float wanted = (Pointed(event) - held_at_).*axis, beyond = range.Beyond(wanted),
                view = std::max(range.view, 1.f);
    const float stretched = (1 - 1 / (std::abs(beyond) * Give / view + 1)) * view;
    Move(axis, wanted - beyond + std::copysign(stretched, beyond) - range.at);
  }
}

void ScrollView::OnEndDrag(const PointerEvent& event) {
  if (const Ref<ScrollView> other = std::exchange(passed_to_, nullptr)) return other->OnEndDrag(event);
  dragging_ = false;
  if (!glides) StopMoving();
}

void ScrollView::OnHidden() {
  dragging_ = false;
  StopMoving();
}

// ---- moving by itself ----

void ScrollView::OnLateFrame() {
  const float time = Clock::elapsed;
  if (!content || time <= 0) return;
  if (dragging_) {
    const Vector2 now{Along(X).at, Along(Y).at};
    velocity_ = Lerp(velocity_, (now - std::exchange(last_, now)) * (1 / time), 10 * time);
    return;
  }
  if (velocity_ == Vector2() && rested_at_ == picture_changes) return;
  rested_at_ = picture_changes;  // if Glide moves the content, picture_changes rises again
  for (const Axis axis : {X, Y})
    if (Moves(axis)) Glide(axis);
}

void ScrollView::Glide(Axis axis) {
  const float time = Clock::elapsed;
  const Range range = Along(axis);
  float& speed = velocity_.*axis;
  if (const float beyond = range.Beyond(range.at); std::abs(beyond) > Dust) {
    speed = 0;
    Move(axis, std::abs(beyond) < 0.5f ? -beyond : -beyond * (1 - std::exp(-PullBack * time)));
  } else if (speed != 0) {
    Move(axis, speed * time);
    speed *= std::pow(Slowing, time);
    if (std::abs(speed) < Slowest) speed = 0;
  }
}

// ---- the bar, and notifications ----

void ScrollView::OnCreated() {
  if (!bar) return;
  bar->Changed.Add({this, [this](float value) {
    const Axis axis = bar->vertical ? Y : X;
    if (std::abs(Position(axis) - value) > Exactness) Set(axis, value);
  }});
}

void ScrollView::OnLayout() {
  if (!content) return;
  const Range across = Along(X), up = Along(Y);
  const std::pair now{Vector2{across.at, up.at}, Vector2{across.room, up.room}};
  if (told_ == now) return;
  told_ = now;
  if (bar) {
    const Range& range = bar->vertical ? up : across;
    const float place = Position(bar->vertical ? Y : X);
    bar->SetSize(range.view / std::max(range.view + range.room, 1.f));
    if (range.room > 0 && std::abs(place - bar->value()) > Exactness) bar->Set(place);
  }
  const Ref<ScrollView> self = this;
  Guarded([&] { calls.Call(object()); });
  if (self) Changed(position());
}

void ScrollView::OnMade(const std::string&) {
  Paint(object(), {0.15f, 0.18f, 0.23f, 1});
  object().Add<Clip>();
  content->anchorMin = Vector2{0, 1};
  content->anchorMax = Vector2{1, 1};
  content->pivot = Vector2{0.5f, 1};
  content->sizeDelta = Vector2{0, 0};
  content->object().position = Vector3();
  auto& column = content->object().Add<Column>();
  column.stretch = true;
  column.spacing = Vector2{0, 10};
  content->object().Add<FitContent>();
}

}  // namespace engine
