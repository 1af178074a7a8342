#pragma once
// A view with scrollable content.
#include <optional>

#include "engine/slider.h"

namespace engine {

// Scrolls its content within its viewport: by dragging, by its bar and from code. Where views are nested, a drag moves
// the innermost one that can still scroll in its direction.
class ScrollView : public Component, public DragTarget {
 public:
  Ref<Rectangle> viewport;  // empty: the object's own area
  Ref<Rectangle> content;   // a child of the viewport; if smaller than that, it stays at its pivot
  Ref<Scrollbar> bar;
  bool horizontal = false, vertical = true;  // the directions in which it can be dragged
  bool glides = true;                        // keeps moving for a while after a drag
  Operation calls;
  Event<Vector2> Changed;  // called with the position, before the frame is drawn

  // 0 is the left or the bottom, 1 the right or the top. From values outside this range it moves back to the nearest
  // end. NaN and infinity are ignored.
  Vector2 position() const { return {Position(X), Position(Y)}; }
  void SetPosition(Vector2 position) {
    SetHorizontal(position.x);
    SetVertical(position.y);
  }
  void SetHorizontal(float position) { Set(X, position); }
  void SetVertical(float position) { Set(Y, position); }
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
    float at = 0;        // the content's left or lower edge, relative to that of the viewport
    float overflow = 0;  // how much longer the content is than the viewport; below 0 when all of it is visible
    float view = 0;      // the viewport's length
    float pivot = 0;
    float Overshoot(float place) const;  // how far `place` is outside the range in which the content may rest
  };
  Rectangle& View() const { return viewport ? *viewport : *object().rectangle(); }
  Range Along(Axis axis) const;
  bool Moves(Axis axis) const { return axis == X ? horizontal : vertical; }
  float Position(Axis axis) const;
  void Set(Axis axis, float position);
  void Move(Axis axis, float distance);
  void Glide(Axis axis);
  ScrollView& ViewToScroll(Vector2 direction);
  Vector2 PointerPosition(const PointerEvent& event) const;

  Ref<ScrollView> passed_to_;  // the view that the current drag moves instead of this one
  bool dragging_ = false;
  Vector2 grab_offset_;  // the pointer's place when the drag began, minus the content's Range::at
  Vector2 velocity_, last_position_;
  unsigned rested_at_ = 0;  // picture_changes when it last came to rest
  std::optional<std::pair<Vector2, Vector2>> reported_;
};

}  // namespace engine

using engine::ScrollView;
