#pragma once
// A window onto something larger.
#include <optional>

#include "engine/slider.h"

namespace engine {

// Moves its content below its viewport: with the pointer, with its bar and from code. A drag goes to the
// innermost that can still move the way in which it begins.
class ScrollView : public Component, public DragTarget {
 public:
  Ref<Rectangle> viewport;  // none: the object's own area
  Ref<Rectangle> content;   // lies directly in the viewport; one that is smaller stands at its pivot
  Ref<Scrollbar> bar;
  bool horizontal = false, vertical = true;  // the ways in which the pointer moves it
  bool glides = true;                        // on when the pointer lets it go
  Operation calls;
  Event<Vector2> Changed;  // with its position; before the frame in which it moved is drawn

  // 0 is the left or the bottom, 1 the right or the top. Out-of-range values settle; what is no number is ignored.
  Vector2 position() const { return {Position(X), Position(Y)}; }
  void SetPosition(Vector2 position) { SetHorizontal(position.x), SetVertical(position.y); }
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
  void OnMade(const std::string& field) override;

 private:
  using Axis = float Vector2::*;
  static constexpr Axis X = &Vector2::x, Y = &Vector2::y;

  struct Range {
    float at = 0;    // the content's lower end, from that of the viewport
    float room = 0;  // how much longer it is; below 0 when all of it is visible
    float view = 0;  // the viewport's length
    float pivot = 0;
    float Beyond(float place) const;  // how far that place is from where it may rest
  };
  Rectangle& View() const { return viewport ? *viewport : *object().rectangle(); }
  Range Along(Axis axis) const;
  bool Moves(Axis axis) const { return axis == X ? horizontal : vertical; }
  float Position(Axis axis) const;
  void Set(Axis axis, float position);
  void Move(Axis axis, float by);
  void Glide(Axis axis);
  ScrollView& Mover(Vector2 way);
  Vector2 Pointed(const PointerEvent& event) const;

  Ref<ScrollView> passed_to_;  // the drag that is under way
  bool dragging_ = false;
  Vector2 held_at_;  // from the content's lower end
  Vector2 velocity_, last_;
  unsigned rested_at_ = 0;  // the picture in which nothing moved it
  std::optional<std::pair<Vector2, Vector2>> told_;
};

}  // namespace engine

using engine::ScrollView;
