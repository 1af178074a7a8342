#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// One against the other: friends, strangers, the event modes, and a computer's trial.
class DuelZone : public BattleZone {
 public:
  using BattleZone::BattleZone;

 private:
  void Judge(BattleResultType result) override;
  std::optional<BattleTeamType> Verdict() override;
  void Surrender(ZonePlayer& player) override;
  void TellResult(const ZonePlayer& player, const Winnings& won) override;
  void TellPast(const ZonePlayer& player) override;
};

}  // namespace backend
