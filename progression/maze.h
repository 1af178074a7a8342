#pragma once
#include "engine/engine.h"
#include "ui/page_ui.h"

class Maze : public PageUI {
 public:
  void SelectFirstSlot() {}
  Vector3 GetRewardEffectPosition() const { return engine::WorldPosition(object()); }
};
