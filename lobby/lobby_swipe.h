#pragma once
#include "ui/swipe.h"

class PanelHolder;

// Receives sideways drags on the lobby's pages, and passes them on to PanelHolder, which turns the pages.
class LobbySwipe : public ISwipeDrag {
 public:
  Ref<PanelHolder> holder;

  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;
};
