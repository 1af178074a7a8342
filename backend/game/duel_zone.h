#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// A battle of one player against another player or a computer opponent.
class DuelZone : public BattleZone {
 public:
  using BattleZone::BattleZone;

 private:
  void ApplyRoundResult(BattleResultType result) override;
  std::optional<BattleTeamType> AdvanceRoundOrGetWinner() override;
  void Surrender(ZonePlayer& player) override;
  NetworkVeltrane::Packet ResultFor(const ZonePlayer& player) const override;
  void SendOutcomeSoFar(const ZonePlayer& player) override;
};

}  // namespace backend
