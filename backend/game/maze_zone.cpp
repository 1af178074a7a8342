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
    if (monster.slot.card.id == stage_->MazeBossID) boss_life_ = boss_left_ = monster.most_hp;
}

List<ZoneUnit> MazeZone::MonstersOf(int round) const {
  return PlaceMonsters(stage_->RoundDataID[round - 1], columns_, RowsOf);
}

List<ZoneUnit> MazeZone::Monsters() {
  List<ZoneUnit> monsters = MonstersOf(round_);
  for (ZoneUnit& monster : monsters) {
    monster.id = NextUnitId();
    if (IsLastRound() && monster.slot.card.id == stage_->MazeBossID) monster.hp = monster.most_hp = boss_left_;
  }
  return monsters;
}

void MazeZone::Fight(List<ZoneUnit> units) {
  TellPeople(units);
  Prepare(units, scene, false);
  units_ = monsters_;
  units_.insert(units_.end(), units.begin(), units.end());
  fallen_ = felled_ = 0;
  SendAll<S2C_Battle_Zone_Create_Character>(ToRecords(units));
}

void MazeZone::Handle(ZonePlayer&, const C2S_Battle_Zone_Pve_Round_End& request) {
  const auto team = request.WinTeam();
  const auto most = std::ranges::count_if(units_, [&](const ZoneUnit& unit) { return unit.team == team; });
  if (state_ != BattleGameState::Play || request.Draw() != (team == BattleTeamType::None) ||
      (!request.Draw() && request.LiveCharacterCount() > most))
    return;
  living_ = request.LiveCharacterCount();
  EndRound(request.Draw() ? BattleResultType::Draw : static_cast<BattleResultType>(team));
}

void MazeZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_GetSoulPoint&) {
  if (++fallen_ > std::ssize(units_) - std::ssize(monsters_)) return;
  const int points = rules_.soul_per_unit + player.MasteryPoints(E_MASTERYTYPE::SoulPointPerPawn_Plus);
  SetSoul(player, player.soul + points, player.charges);
}

void MazeZone::Handle(ZonePlayer& player, const C2S_User_MazeMonster_Kill&) {
  player.deeds[Deed::FellMonster] += ++felled_ <= std::ssize(monsters_);
}

// A won round weakens the boss, down to half its health; a lost one costs the player life.
void MazeZone::Judge(BattleResultType result) {
  result_ = result;
  ZonePlayer& player = players[0];
  int damage = 0, battle = 0, soul = 0;
  if (result == BattleResultType::RedWin) {
    player.perfect += living_ == board_.most_units;
    const auto part = [&](float rate) {
      const int taken = std::min(static_cast<int>(static_cast<float>(boss_life_) * rate), boss_left_ - boss_life_ / 2);
      boss_left_ -= taken;
      return taken;
    };
    if (!IsLastRound()) {
      battle = part(rules_.boss_damage + rules_.damage_per_unit * static_cast<float>(living_));
      if (rules_.hard) soul = part(rules_.damage_per_soul * static_cast<float>(std::exchange(player.charges, 0)));
    }
  } else if (result == BattleResultType::BlueWin) {
    damage = std::min(player.life, rules_.life_damage);
    player.life -= damage;
  }
  SendAll<S2C_Battle_Zone_Round_Result>(rules_.hard, result,
      std::vector{Record<BattleRoundResultInfo>(player.uaid, player.life, player.charges, damage, 0)}, battle + soul,
      battle, soul);
  if (result == BattleResultType::RedWin) RewardRound(stage_->RoundDataID);
}

// A lost round is fought again, and so is the last one until it is won.
std::optional<BattleTeamType> MazeZone::Verdict() {
  if (players[0].life <= 0) return BattleTeamType::Blue;
  if (IsLastRound()) return result_ == BattleResultType::RedWin ? std::optional(BattleTeamType::Red) : std::nullopt;
  round_ += result_ != BattleResultType::BlueWin;
  return std::nullopt;
}

void MazeZone::Surrender(ZonePlayer&) { End(BattleTeamType::Blue); }

bool MazeZone::Spend(ZonePlayer& player) {
  return !IsLastRound() && boss_left_ > boss_life_ / 2 && BattleZone::Spend(player);
}

// Sends the health that the boss has lost so far, as a round result without a winner.
void MazeZone::TellPast(const ZonePlayer& player) {
  if (const int lost = boss_life_ - boss_left_; lost > 0)
    Send<S2C_Battle_Zone_Round_Result>(player, false, BattleResultType::None, nullptr, lost, 0, 0);
}

}  // namespace backend
