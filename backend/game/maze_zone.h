#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// One player against monsters, in a stage of the maze. The client runs the fights, and reports how they ended.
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
  // Takes a fraction of its full health from the boss, but leaves at least half of the health. Returns the damage.
  int DamageBoss(float rate);

  const Shared<const TBL::MAZEMAPDATA> stage_;
  int boss_max_hp_ = 0;
  int boss_hp_ = 0;  // health with which the boss begins the last round; each round won before takes some of it
  List<ZoneUnit> units_;
  int living_winner_count_ = 0;  // units of the winning team that are alive after the fight
  // How many deaths the client has reported in this fight.
  int reported_unit_deaths_ = 0, reported_monster_deaths_ = 0;
  BattleResultType last_result_{};
};

}  // namespace backend
