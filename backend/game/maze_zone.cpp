#include "backend/game/maze_zone.h"

#include <algorithm>

#include "protocol/event_mode_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

// The rows where a monster may stand, the best first: melee fighters in front, the boss at the back.
List<int> RowsOf(const ZoneCard& monster) {
  if (TBL::CARDDATA_TABLE::FindById(monster.id)->CardClassType == TBL::BossClass) return {6, 7, 5, 4};
  const int range = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(monster.id, monster.grade))->Range;
  return range == 1 ? List<int>{4, 5, 6, 7} : List<int>{5, 6, 7, 4};
}

}  // namespace

MazeZone::MazeZone(int id, int stage, ZonePlayer player, Schedule& schedule, ZoneHost& host)
    : BattleZone(id, BattleZoneType::PVE, stage, TBL::MAZEMAPDATA_TABLE::FindById(stage)->CommonID, {std::move(player)},
          schedule, host),
      stage_(TBL::MAZEMAPDATA_TABLE::FindById(stage)) {
  for (const ZoneUnit& monster : MonstersOf(stage_->MaxRound))
    if (monster.slot.card.id == stage_->MazeBossID) boss_life_ = boss_life_left_ = monster.max_hp;
}

List<ZoneUnit> MazeZone::MonstersOf(int round) const {
  return PlaceMonsters(stage_->RoundDataID[round - 1], columns_, RowsOf);
}

List<ZoneUnit> MazeZone::CreateMonsters() {
  List<ZoneUnit> monsters = MonstersOf(round_);
  for (ZoneUnit& monster : monsters) {
    monster.id = NextUnitId();
    if (IsLastRound() && monster.slot.card.id == stage_->MazeBossID) monster.hp = monster.max_hp = boss_life_left_;
  }
  return monsters;
}

void MazeZone::RunFight(List<ZoneUnit> units) {
  SendGenderCounts(units);
  PrepareReferee(units, scene, false);
  units_ = monsters_;
  units_.insert(units_.end(), units.begin(), units.end());
  reported_losses_ = reported_kills_ = 0;
  SendAll<S2C_Battle_Zone_Create_Character>(ToRecords(units));
}

void MazeZone::Handle(ZonePlayer&, const C2S_Battle_Zone_Pve_Round_End& request) {
  const auto team = request.WinTeam();
  const auto team_size = std::ranges::count_if(units_, [&](const ZoneUnit& unit) { return unit.team == team; });
  if (state_ != BattleGameState::Play || request.Draw() != (team == BattleTeamType::None) ||
      (!request.Draw() && request.LiveCharacterCount() > team_size))
    return;
  living_winners_ = request.LiveCharacterCount();
  EndRound(request.Draw() ? BattleResultType::Draw : static_cast<BattleResultType>(team));
}

void MazeZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_GetSoulPoint&) {
  if (++reported_losses_ > std::ssize(units_) - std::ssize(monsters_)) return;
  const int points = rules_.soul_per_unit + player.MasteryPoints(E_MASTERYTYPE::SoulPointPerPawn_Plus);
  SetSoul(player, player.soul + points, player.charges);
}

void MazeZone::Handle(ZonePlayer& player, const C2S_User_MazeMonster_Kill&) {
  player.deeds[Deed::KillMonster] += ++reported_kills_ <= std::ssize(monsters_);
}

// A won round weakens the boss, down to half of its health. A lost round costs the player life.
void MazeZone::ApplyRoundResult(BattleResultType result) {
  result_ = result;
  ZonePlayer& player = players[0];
  int damage = 0;                          // of the player
  int battle_damage = 0, soul_damage = 0;  // of the boss
  if (result == BattleResultType::RedWin) {
    player.perfect += living_winners_ == board_.max_units;
    const auto damage_boss = [&](float rate) {
      const int taken =
          std::min(static_cast<int>(static_cast<float>(boss_life_) * rate), boss_life_left_ - boss_life_ / 2);
      boss_life_left_ -= taken;
      return taken;
    };
    if (!IsLastRound()) {
      battle_damage = damage_boss(rules_.boss_damage + rules_.damage_per_unit * static_cast<float>(living_winners_));
      if (rules_.hard)
        soul_damage = damage_boss(rules_.damage_per_soul * static_cast<float>(std::exchange(player.charges, 0)));
    }
  } else if (result == BattleResultType::BlueWin) {
    damage = std::min(player.life, rules_.life_damage);
    player.life -= damage;
  }
  SendAll<S2C_Battle_Zone_Round_Result>(rules_.hard, result,
      std::vector{Record<BattleRoundResultInfo>(player.uaid, player.life, player.charges, damage, 0)},
      battle_damage + soul_damage, battle_damage, soul_damage);
  if (result == BattleResultType::RedWin) RewardRound(stage_->RoundDataID);
}

// A lost round is fought again. The last round is repeated until it is won.
std::optional<BattleTeamType> MazeZone::AdvanceRound() {
  if (players[0].life <= 0) return BattleTeamType::Blue;
  if (IsLastRound()) return result_ == BattleResultType::RedWin ? std::optional(BattleTeamType::Red) : std::nullopt;
  round_ += result_ != BattleResultType::BlueWin;
  return std::nullopt;
}

void MazeZone::Surrender(ZonePlayer&) { End(BattleTeamType::Blue); }

bool MazeZone::SpendSoulCell(ZonePlayer& player) {
  return !IsLastRound() && boss_life_left_ > boss_life_ / 2 && BattleZone::SpendSoulCell(player);
}

// Sends the health that the boss has lost so far, as a round result without a winner.
void MazeZone::SendPastRounds(const ZonePlayer& player) {
  if (const int lost = boss_life_ - boss_life_left_; lost > 0)
    Send<S2C_Battle_Zone_Round_Result>(player, false, BattleResultType::None, nullptr, lost, 0, 0);
}

}  // namespace backend
