#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// One player against another or a computer: friendly and matched duels, event modes and trials.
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
