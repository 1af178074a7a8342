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
  void RunFight(List<ZoneUnit> units) override;
  const List<ZoneUnit>& Units() const override { return units_; }

 private:
  List<ZoneUnit> CreateMonsters() override;
  void ApplyRoundResult(BattleResultType result) override;
  std::optional<BattleTeamType> AdvanceRound() override;
  void Surrender(ZonePlayer& player) override;
  bool SpendSoulCell(ZonePlayer& player) override;
  void SendPastRounds(const ZonePlayer& player) override;
  bool IsNeeded(const ZonePlayer&) const override { return true; }  // the fights run on the client
  double ReturnTimeout() const override { return 600; }
  void OnReturnTimeout() override { End(BattleTeamType::Blue); }

  bool IsLastRound() const { return round_ == stage_->MaxRound; }
  List<ZoneUnit> MonstersOf(int round) const;

  const Shared<const TBL::MAZEMAPDATA> stage_;
  int boss_life_ = 0;       // the boss's full health
  int boss_life_left_ = 0;  // what the rounds before the last one have left of it
  List<ZoneUnit> units_;
  int living_winners_ = 0;   // units of the winner that are alive after the fight
  int reported_losses_ = 0;  // deaths of the player's units that the client has reported
  int reported_kills_ = 0;   // deaths of monsters that the client has reported
  BattleResultType result_{};
};

}  // namespace backend
