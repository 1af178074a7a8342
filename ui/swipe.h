#pragma once
#include "engine/engine.h"
#include "engine/scroll_view.h"

// Base of pagers, which turn pages when dragged sideways.
class ISwipeDrag : public Component, public engine::DragTarget {};

// A list inside a pager. It passes sideways drags on to the pager and to the scroll view around it.
class Swipe : public ScrollView {
 public:
  bool forParent = false;       // the current drag is passed on
  Ref<SceneObject> parentDrag;  // has the ISwipeDrag; the nearest ancestor unless the template names one
  Ref<ScrollView> parentScrollRect;

  void OnCreated() override;
  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;

 private:
  using Step = void (engine::DragTarget::*)(const engine::PointerEvent&);
  void PassToParent(Step step, const engine::PointerEvent& event);
};
