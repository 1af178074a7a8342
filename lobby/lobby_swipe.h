#pragma once
#include "ui/swipe.h"

class PanelHolder;

// The row of the lobby's pages, as those who are dragged sideways find it.
class LobbySwipe : public ISwipeDrag {
 public:
  Ref<PanelHolder> holder;

  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;
};
