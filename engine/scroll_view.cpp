#include "engine/scroll_view.h"

#include "engine/layout.h"

COMPONENT(engine::ScrollView, Component) {
  FIELDS(horizontal, vertical, glides, calls, content)
  OPTIONAL(viewport, bar)
}

namespace engine {

static constexpr float SpeedKeptPerSecond = 0.135f;  // fraction of the speed that is left after a second of gliding
static constexpr float MinSpeed = 5;                 // units per second; slower content stops
// Content that was dragged too far moves back. Its speed, in units per second, is this number times the remaining
// distance.
static constexpr float ReturnRate = 12;
static constexpr float PositionTolerance = 1e-5f;  // scroll positions (0 ... 1) that differ by less count as equal
static constexpr float LengthTolerance = 0.01f;    // units; shorter lengths count as 0
// When content is dragged too far, it moves with at most this fraction of the pointer's speed.
static constexpr float Stretch = 0.55f;

// ---- position ----

ScrollView::Range ScrollView::RangeAlong(Axis axis) const {
  if (!content) return {};
  const Rect view = Viewport().rect(), rect = content->rect(view);
  const Vector3 position = content->LocalPosition(view);
  const Vector2 scale{content->object().scale->x, content->object().scale->y};
  const Vector2 start = Vector2{position.x, position.y} + Vector2{rect.x, rect.y} * scale - Vector2{view.x, view.y};
  const Vector2 view_size{view.width, view.height}, content_size = Vector2{rect.width, rect.height} * scale;
  return {.content_start = start.*axis,
      .overflow = (content_size - view_size).*axis,
      .view_length = view_size.*axis,
      .pivot = (*content->pivot).*axis};
}

float ScrollView::Range::Overshoot(float start) const {
  if (overflow <= 0) return start + overflow * pivot;  // content that fits into the view is aligned by its pivot
  return start > 0 ? start : std::min(start + overflow, 0.f);
}

float ScrollView::Position(Axis axis) const {
  const Range range = RangeAlong(axis);
  return range.overflow > LengthTolerance ? -range.content_start / range.overflow : range.pivot;
}

void ScrollView::ScrollTo(Axis axis, float position) {
  const Range range = RangeAlong(axis);
  if (std::isfinite(position) && range.overflow > LengthTolerance)
    MoveContent(axis, -position * range.overflow - range.content_start);
}

void ScrollView::MoveContent(Axis axis, float distance) {
  Vector3 position = content->object().position;
  (axis == X ? position.x : position.y) += distance;
  content->object().position = position;
}

// ---- dragging ----

Vector2 ScrollView::PointerPosition(const PointerEvent& event) const {
  const Ref canvas = object().GetInParent<Canvas>();
  return canvas ? canvas->ToLocal(Viewport().object(), event.position) : Vector2();
}

// Returns the scroll view that a drag in this direction moves: the innermost one that has room to scroll in this
// direction. If there is none, returns the innermost one that can scroll along the axis of this drag at all.
ScrollView& ScrollView::ViewToScroll(Vector2 direction) {
  const Axis axis = std::abs(direction.x) > std::abs(direction.y) ? X : Y;
  Ref<ScrollView> found;
  for (SceneObject* start = &object(); start;) {
    const Ref view = start->GetInParent<ScrollView>();
    if (!view) break;
    start = view->object().parent();
    if (!view->shown() || !view->ScrollsAlong(axis)) continue;
    const Range range = view->RangeAlong(axis);
    const bool has_room = direction.*axis > 0 ? range.content_start < -LengthTolerance
                                              : range.content_start > LengthTolerance - range.overflow;
    if (range.overflow > LengthTolerance && has_room) return *view;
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
  previous_content_start_ = {RangeAlong(X).content_start, RangeAlong(Y).content_start};
  grab_offset_ = PointerPosition(event) - previous_content_start_;
}

void ScrollView::OnDrag(const PointerEvent& event) {
  if (passed_to_) {
    passed_to_->OnDrag(event);
    return;
  }
  if (!dragging_ || !content) return;
  for (const Axis axis : {X, Y}) {
    if (!ScrollsAlong(axis)) continue;
    const Range range = RangeAlong(axis);
    const float wanted_start = (PointerPosition(event) - grab_offset_).*axis;
    const float overshoot = range.Overshoot(wanted_start);
    const float view_length = std::max(range.view_length, 1.f);
    // The farther the content is dragged past its end, the slower it moves. reduced_overshoot stays below view_length.
    const float reduced_overshoot = (1 - 1 / (std::abs(overshoot) * Stretch / view_length + 1)) * view_length;
    MoveContent(axis, wanted_start - overshoot + std::copysign(reduced_overshoot, overshoot) - range.content_start);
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

// ---- gliding ----

void ScrollView::OnLateFrame() {
  const float elapsed = Clock::real_delta;
  if (!content || elapsed <= 0) return;
  if (dragging_) {
    const Vector2 start{RangeAlong(X).content_start, RangeAlong(Y).content_start};
    const Vector2 current_velocity = (start - previous_content_start_) * (1 / elapsed);
    velocity_ = Lerp(velocity_, current_velocity, 10 * elapsed);  // averages the velocity over about 0.1 seconds
    previous_content_start_ = start;
    return;
  }
  if (velocity_ == Vector2() && change_count_at_glide_ == visible_change_count) return;
  // The count must be stored before the calls of Glide. If Glide moves the content, visible_change_count increases, so
  // the next frame finds a difference and calls Glide again.
  change_count_at_glide_ = visible_change_count;
  for (const Axis axis : {X, Y})
    if (ScrollsAlong(axis)) Glide(axis);
}

void ScrollView::Glide(Axis axis) {
  const float elapsed = Clock::real_delta;
  const Range range = RangeAlong(axis);
  float& speed = velocity_.*axis;
  if (const float overshoot = range.Overshoot(range.content_start); std::abs(overshoot) > LengthTolerance) {
    speed = 0;
    MoveContent(axis, std::abs(overshoot) < 0.5f ? -overshoot : -overshoot * (1 - std::exp(-ReturnRate * elapsed)));
  } else if (speed != 0) {
    MoveContent(axis, speed * elapsed);
    speed *= std::pow(SpeedKeptPerSecond, elapsed);
    if (std::abs(speed) < MinSpeed) speed = 0;
  }
}

// ---- scrollbar, notifications, default look ----

void ScrollView::OnCreated() {
  if (!bar) return;
  bar->Changed.Add({this, [this](float value) {
    const Axis axis = bar->vertical ? Y : X;
    if (std::abs(Position(axis) - value) > PositionTolerance) ScrollTo(axis, value);
  }});
}

void ScrollView::OnLayout() {
  if (!content) return;
  const Range x_range = RangeAlong(X), y_range = RangeAlong(Y);
  const std::pair current{
      Vector2{x_range.content_start, y_range.content_start}, Vector2{x_range.overflow, y_range.overflow}};
  if (reported_ == current) return;
  reported_ = current;
  if (bar) {
    const Range& range = bar->vertical ? y_range : x_range;
    const float position = Position(bar->vertical ? Y : X);
    bar->SetVisibleShare(range.view_length / std::max(range.view_length + range.overflow, 1.f));
    if (range.overflow > 0 && std::abs(position - bar->value()) > PositionTolerance) bar->Set(position);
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
