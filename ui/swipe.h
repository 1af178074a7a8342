#pragma once
#include "engine/engine.h"
#include "engine/scroll_view.h"

// What turns pages when it is dragged sideways.
class ISwipeDrag : public Component, public engine::DragTarget {};

// A list on a page that can be turned: sideways drags go to the pager, and to the view around it.
class Swipe : public ScrollView {
 public:
  bool forParent = false;       // the drag that is under way is theirs
  Ref<SceneObject> parentDrag;  // that of the ISwipeDrag; the nearest above unless the template names one
  Ref<ScrollView> parentScrollRect;

  void OnCreated() override;
  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;

 private:
  using Step = void (engine::DragTarget::*)(const engine::PointerEvent&);
  void Pass(Step step, const engine::PointerEvent& event);
};
