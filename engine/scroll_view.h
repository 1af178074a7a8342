#pragma once
#include <optional>

#include "engine/slider.h"

namespace engine {

// Scrolls its content within its viewport. If scroll views are nested, a drag moves the innermost one that can still
// scroll in the direction of the drag.
class ScrollView : public Component, public DragTarget {
 public:
  Ref<Rectangle> viewport;  // if empty, the object's own area is the viewport
  // A child of the viewport. Content that is smaller than the viewport doesn't scroll; its pivot decides where it lies.
  Ref<Rectangle> content;
  Ref<Scrollbar> bar;
  bool horizontal = false, vertical = true;  // the directions in which the content can be dragged
  bool glides = true;                        // whether the content keeps moving for a while after a drag
  Operation calls;                           // the function to call when the content's position or size has changed
  Event<Vector2> Changed;                    // raised after the function in `calls`; the argument is position()

  // Positions go from 0 (left or lower end of the content) to 1 (right or upper end). If a position outside this range
  // is set, the content moves there, and then back to the nearest end.
  Vector2 position() const { return {Position(X), Position(Y)}; }
  void SetPosition(Vector2 position) {
    SetHorizontalPosition(position.x);
    SetVerticalPosition(position.y);
  }
  void SetHorizontalPosition(float position) { ScrollTo(X, position); }
  void SetVerticalPosition(float position) { ScrollTo(Y, position); }
  void StopMoving() { velocity_ = {}; }

  void OnGrab(const PointerEvent&) override { StopMoving(); }
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnCreated() override;
  void OnLateFrame() override;
  void OnLayout() override;
  void OnHidden() override;
  void ApplyDefaultLook(const std::string& field) override;

 private:
  using Axis = float Vector2::*;
  static constexpr Axis X = &Vector2::x, Y = &Vector2::y;

  struct Range {
    float content_start = 0;  // distance from the viewport's left or lower edge to the content's
    float overflow = 0;       // how much longer the content is than the viewport; below 0 if it is shorter
    float view_length = 0;
    float pivot = 0;
    // Returns how far the content would be beyond its limit if content_start were `start`. Above 0: too far right or
    // up; below 0: too far left or down.
    float Overshoot(float start) const;
  };
  Rectangle& Viewport() const { return viewport ? *viewport : *object().rectangle(); }
  Range RangeAlong(Axis axis) const;
  bool ScrollsAlong(Axis axis) const { return axis == X ? horizontal : vertical; }
  float Position(Axis axis) const;  // one coordinate of position()
  void ScrollTo(Axis axis, float position);
  void MoveContent(Axis axis, float distance);
  void Glide(Axis axis);  // keeps the content moving at its speed, or moves it back if it was dragged too far
  ScrollView& ViewToScroll(Vector2 direction);
  Vector2 PointerPosition(const PointerEvent& event) const;

  Ref<ScrollView> passed_to_;  // another scroll view that the current drag moves instead of this one
  bool dragging_ = false;
  Vector2 grab_offset_;  // the pointer's position minus Range::content_start, when the drag began
  Vector2 velocity_;
  Vector2 previous_content_start_;  // Range::content_start in the previous frame of the drag
  // The value of visible_change_count when Glide was last called. If nothing visible has changed since then, content
  // at rest can't begin to move, and Glide isn't called.
  unsigned change_count_at_glide_ = 0;
  std::optional<std::pair<Vector2, Vector2>> reported_;  // content_start and overflow when Changed was last raised
};

}  // namespace engine

using engine::ScrollView;
