#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// Two players against monsters, until the players lose a round or have won the last one.
class CoopZone : public BattleZone {
 public:
  using BattleZone::BattleZone;

 private:
  List<ZoneUnit> CreateMonsters() override;
  void ApplyRoundResult(BattleResultType result) override;
  std::optional<BattleTeamType> AdvanceRoundOrGetWinner() override;
  // After a lost round, the battle waits for 2 seconds. During this time, clients empty the life bars of the two
  // players, one after the other.
  double LossAnimationSeconds() const override { return is_round_lost_ ? 2 : 0; }
  void Surrender(ZonePlayer& player) override;
  bool BuyChargeOrGivePoints(ZonePlayer& player) override;
  void CreditWonRounds(ZonePlayer& player) override;
  void SendOutcomeSoFar(const ZonePlayer& player) override;

  bool is_round_lost_ = false;
};

}  // namespace backend
