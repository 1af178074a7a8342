#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// One player in a stage of the maze. The client runs the fights and reports how they ended.
class MazeZone : public BattleZone {
 public:
  MazeZone(int id, int stage, ZonePlayer player, Schedule& schedule, ZoneHost& host);

  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Pve_Round_End& request) override;
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_GetSoulPoint& request) override;
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_User_MazeMonster_Kill& request) override;

 protected:
  void Fight(List<ZoneUnit> units) override;
  const List<ZoneUnit>& Units() const override { return units_; }

 private:
  List<ZoneUnit> Monsters() override;
  void Judge(BattleResultType result) override;
  std::optional<BattleTeamType> Verdict() override;
  void Surrender(ZonePlayer& player) override;
  bool Spend(ZonePlayer& player) override;
  void TellPast(const ZonePlayer& player) override;
  bool IsNeeded(const ZonePlayer&) const override { return true; }  // the fights run on the client
  double Patience() const override { return 600; }
  void LosePatience() override { End(BattleTeamType::Blue); }

  bool IsLastRound() const { return round_ == stage_->MaxRound; }
  List<ZoneUnit> MonstersOf(int round) const;

  const Shared<const TBL::MAZEMAPDATA> stage_;
  int boss_life_ = 0, boss_left_ = 0;  // the boss's full health, and what the rounds before the last have left of it
  List<ZoneUnit> units_;
  int living_ = 0;               // units of the winner that are alive after the fight
  int fallen_ = 0, felled_ = 0;  // deaths of own units and of monsters that the client has reported
  BattleResultType result_{};
};

}  // namespace backend
