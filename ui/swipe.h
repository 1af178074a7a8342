#pragma once
#include "engine/engine.h"
#include "engine/scroll_view.h"

// Base of pagers, which turn pages when dragged sideways.
class ISwipeDrag : public Component, public engine::DragTarget {};

// A list inside a pager. Passes sideways drags on to the pager, and to the scroll view around the list.
class Swipe : public ScrollView {
 public:
  bool forParent = false;            // true while a drag is passed on
  Ref<SceneObject> parentDrag;       // the pager; if the template sets none, the nearest ancestor with an ISwipeDrag
  Ref<ScrollView> parentScrollRect;  // the scroll view around this list, if any

  void OnCreated() override;
  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;

 private:
  using DragFunction = void (engine::DragTarget::*)(const engine::PointerEvent&);
  void PassToParent(DragFunction function, const engine::PointerEvent& event);
};
