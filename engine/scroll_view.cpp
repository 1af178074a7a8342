#include "engine/scroll_view.h"

#include "engine/layout.h"

COMPONENT(engine::ScrollView, Component) {
  FIELDS(horizontal, vertical, glides, calls, content)
  OPTIONAL(viewport, bar)
}

namespace engine {

static constexpr float SpeedKeptPerSecond = 0.135f;  // what is left of the speed after a second
static constexpr float MinSpeed = 5;                 // units per second; below this, it stops
static constexpr float ReturnRate = 12;              // rate per second at which it returns from beyond its end
static constexpr float PositionTolerance = 1e-5f;    // positions that differ by less are equal
static constexpr float LengthTolerance = 0.01f;      // lengths below this count as 0
static constexpr float Stretch = 0.55f;              // how closely the content follows the pointer beyond its end

// ---- position ----

ScrollView::Range ScrollView::Along(Axis axis) const {
  if (!content) return {};
  const Rect view = View().rect(), rect = content->rect(view);
  const Vector3 position = content->LocalPosition(view), scale = content->object().scale;
  const Vector2 at =
      Vector2{position.x, position.y} + Vector2{rect.x, rect.y} * Vector2{scale.x, scale.y} - Vector2{view.x, view.y};
  const Vector2 view_size{view.width, view.height},
      content_size = Vector2{rect.width, rect.height} * Vector2{scale.x, scale.y};
  return {at.*axis, (content_size - view_size).*axis, view_size.*axis, (*content->pivot).*axis};
}

float ScrollView::Range::Overshoot(float place) const {
  if (overflow <= 0) return place + overflow * pivot;
  return place > 0 ? place : std::min(place + overflow, 0.f);
}

float ScrollView::Position(Axis axis) const {
  const Range range = Along(axis);
  return range.overflow > LengthTolerance ? -range.at / range.overflow : range.pivot;
}

void ScrollView::Set(Axis axis, float position) {
  const Range range = Along(axis);
  if (std::isfinite(position) && range.overflow > LengthTolerance) Move(axis, -position * range.overflow - range.at);
}

void ScrollView::Move(Axis axis, float distance) {
  Vector3 position = content->object().position;
  (axis == X ? position.x : position.y) += distance;
  content->object().position = position;
}

// ---- dragging ----

Vector2 ScrollView::PointerPosition(const PointerEvent& event) const {
  const Ref canvas = object().GetInParent<Canvas>();
  return canvas ? canvas->ToLocal(View().object(), event.position) : Vector2();
}

// Returns the innermost view that has room to scroll that way, or else the innermost that scrolls along that axis.
ScrollView& ScrollView::ViewToScroll(Vector2 direction) {
  const Axis axis = std::abs(direction.x) > std::abs(direction.y) ? X : Y;
  Ref<ScrollView> found;
  for (SceneObject* start = &object(); start;) {
    const Ref view = start->GetInParent<ScrollView>();
    if (!view) break;
    start = view->object().parent();
    if (!view->shown() || !view->Moves(axis)) continue;
    const Range range = view->Along(axis);
    if (range.overflow > LengthTolerance &&
        (direction.*axis > 0 ? range.at < -LengthTolerance : range.at > LengthTolerance - range.overflow))
      return *view;
    if (!found) found = view;
  }
  return found ? *found : *this;
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
  if (!shown()) return;
  if (ScrollView& view = ViewToScroll(event.delta); &view != this) {
    passed_to_ = &view;
    view.OnBeginDrag(event);
    return;
  }
  dragging_ = true;
  velocity_ = {};
  last_position_ = {Along(X).at, Along(Y).at};
  grab_offset_ = PointerPosition(event) - last_position_;
}

void ScrollView::OnDrag(const PointerEvent& event) {
  if (passed_to_) {
    passed_to_->OnDrag(event);
    return;
  }
  if (!dragging_ || !content) return;
  for (const Axis axis : {X, Y}) {
    if (!Moves(axis)) continue;
    const Range range = Along(axis);
    const float wanted = (PointerPosition(event) - grab_offset_).*axis, overshoot = range.Overshoot(wanted),
                view = std::max(range.view, 1.f);
    const float stretched = (1 - 1 / (std::abs(overshoot) * Stretch / view + 1)) * view;
    Move(axis, wanted - overshoot + std::copysign(stretched, overshoot) - range.at);
  }
}

void ScrollView::OnEndDrag(const PointerEvent& event) {
  if (const Ref<ScrollView> other = std::exchange(passed_to_, nullptr)) {
    other->OnEndDrag(event);
    return;
  }
  dragging_ = false;
  if (!glides) StopMoving();
}

void ScrollView::OnHidden() {
  dragging_ = false;
  StopMoving();
}

// ---- moving by itself ----

void ScrollView::OnLateFrame() {
  const float elapsed = Clock::elapsed;
  if (!content || elapsed <= 0) return;
  if (dragging_) {
    const Vector2 now{Along(X).at, Along(Y).at};
    velocity_ = Lerp(velocity_, (now - std::exchange(last_position_, now)) * (1 / elapsed), 10 * elapsed);
    return;
  }
  if (velocity_ == Vector2() && rested_at_ == picture_changes) return;
  rested_at_ = picture_changes;  // if Glide moves the content, picture_changes rises again
  for (const Axis axis : {X, Y})
    if (Moves(axis)) Glide(axis);
}

void ScrollView::Glide(Axis axis) {
  const float elapsed = Clock::elapsed;
  const Range range = Along(axis);
  float& speed = velocity_.*axis;
  if (const float overshoot = range.Overshoot(range.at); std::abs(overshoot) > LengthTolerance) {
    speed = 0;
    Move(axis, std::abs(overshoot) < 0.5f ? -overshoot : -overshoot * (1 - std::exp(-ReturnRate * elapsed)));
  } else if (speed != 0) {
    Move(axis, speed * elapsed);
    speed *= std::pow(SpeedKeptPerSecond, elapsed);
    if (std::abs(speed) < MinSpeed) speed = 0;
  }
}

// ---- the bar, and notifications ----

void ScrollView::OnCreated() {
  if (!bar) return;
  bar->Changed.Add({this, [this](float value) {
    const Axis axis = bar->vertical ? Y : X;
    if (std::abs(Position(axis) - value) > PositionTolerance) Set(axis, value);
  }});
}

void ScrollView::OnLayout() {
  if (!content) return;
  const Range across = Along(X), up = Along(Y);
  const std::pair now{Vector2{across.at, up.at}, Vector2{across.overflow, up.overflow}};
  if (reported_ == now) return;
  reported_ = now;
  if (bar) {
    const Range& range = bar->vertical ? up : across;
    const float place = Position(bar->vertical ? Y : X);
    bar->SetSize(range.view / std::max(range.view + range.overflow, 1.f));
    if (range.overflow > 0 && std::abs(place - bar->value()) > PositionTolerance) bar->Set(place);
  }
  const Ref<ScrollView> self = this;
  Guarded([&] { calls.Call(object()); });
  if (self) Changed(position());
}

void ScrollView::ApplyDefaultLook(const std::string&) {
  AddPicture(object(), {0.15f, 0.18f, 0.23f, 1});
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
