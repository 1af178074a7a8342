#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// Two players against monsters, until they lose a round.
class CoopZone : public BattleZone {
 public:
  using BattleZone::BattleZone;

 private:
  List<ZoneUnit> CreateMonsters() override;
  void ApplyRoundResult(BattleResultType result) override;
  std::optional<BattleTeamType> AdvanceRound() override;
  // The life bars of both players empty one after the other.
  double LossAnimationSeconds() const override { return round_lost_ ? 2 : 0; }
  void Surrender(ZonePlayer& player) override;
  bool SpendSoulCell(ZonePlayer& player) override;
  void CountRounds(ZonePlayer& player) override;
  void SendPastRounds(const ZonePlayer& player) override;

  bool round_lost_ = false;
};

}  // namespace backend
