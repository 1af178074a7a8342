#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// A battle of one player (team Red) against monsters (team Blue), in a stage of the maze. It has several rounds, with a
// fight in each. The client runs the fights, and reports how they ended.
class MazeZone : public BattleZone {
 public:
  MazeZone(int id, int stage, ZonePlayer player, Schedule& schedule, ZoneHost& host);

  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Pve_Round_End& request) override;
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_GetSoulPoint& request) override;
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_User_MazeMonster_Kill& request) override;

 protected:
  void PrepareFight(List<ZoneUnit> units) override;
  Course Fight() override;
  const List<ZoneUnit>& Units() const override { return units_; }

 private:
  List<ZoneUnit> CreateMonsters() override;
  void ApplyRoundResult(BattleResultType result) override;
  std::optional<BattleTeamType> AdvanceRoundOrGetWinner() override;
  void Surrender(ZonePlayer& player) override;
  bool BuyChargeOrGivePoints(ZonePlayer& player) override;
  void SendOutcomeSoFar(const ZonePlayer& player) override;

  bool IsLastRound() const { return round_ == stage_->MaxRound; }
  List<ZoneUnit> MonstersOf(int round) const;
  // Reduces the boss's health by `rate` times its full health, but not below half of its full health. Returns the
  // damage.
  int DamageBoss(float rate);

  const Shared<const TBL::MAZEMAPDATA> stage_;
  int boss_max_hp_ = 0;
  // The health with which the boss will begin the last round. It is reduced when the player wins an earlier round.
  int boss_hp_ = 0;
  List<ZoneUnit> units_;         // all units in the current fight; the monsters come first
  int living_winner_count_ = 0;  // how many units of the winning team have survived the fight
  // How many deaths the client has reported in the current fight.
  int reported_player_unit_deaths_ = 0;
  int reported_monster_deaths_ = 0;
};

}  // namespace backend
