#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"
#include "ui/page_ui.h"

class DeathMatchEventModeUI : public PageUI {
 public:
  void SetEventModeInfo(int) {}
  void RefreshTicketInfo() {}
  void ShowDeathMatchMatchingUI(BattleZoneType) {}
  Vector3 GetRewardEffectPosition() const { return engine::WorldPosition(object()); }
};
