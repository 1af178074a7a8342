#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// Two players against monsters, until they lose a round.
class CoopZone : public BattleZone {
 public:
  using BattleZone::BattleZone;

 private:
  List<ZoneUnit> Monsters() override;
  void Judge(BattleResultType result) override;
  std::optional<BattleTeamType> Verdict() override;
  double SecondsOfLoss() const override { return lost_ ? 2 : 0; }  // the life bars empty one after the other
  void Surrender(ZonePlayer& player) override;
  bool Spend(ZonePlayer& player) override;
  void CountRounds(ZonePlayer& player) override;
  void TellPast(const ZonePlayer& player) override;

  bool lost_ = false;
};

}  // namespace backend
