#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"
#include "ui/page_ui.h"

class CooperationUI : public PageUI {
 public:
  void RefreshUI(bool) {}
  void SetCreateFriendlyMatchingRoomID(int) {}
  void SetFriendlyMatchingExit() {}
  void SetFriendlyMatchingComplete() {}
  void ShowCooperationMatchingUI(BattleZoneType) {}
  Vector3 GetRewardEffectPosition() const { return engine::WorldPosition(object()); }
};
