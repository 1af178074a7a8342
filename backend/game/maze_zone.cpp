#include "backend/game/maze_zone.h"

#include <algorithm>

#include "protocol/event_mode_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

// The board's rows where this monster may stand, the best first. Row 4 is the front row of the monsters, and row 7
// their last one.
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
  // The battle waits even for an absent player, since only the player's client can run the fights.
  wait_.waits_for_absent = true;
  wait_.max_pause = 600;
  wait_.on_pause_end = {this, [this] { End(BattleTeamType::Blue); }};
  for (const ZoneUnit& monster : MonstersOf(stage_->MaxRound))
    if (monster.slot.card.id == stage_->MazeBossID) boss_max_hp_ = boss_hp_ = monster.max_hp;
}

List<ZoneUnit> MazeZone::MonstersOf(int round) const {
  return PlaceMonsters(stage_->RoundDataID[round - 1], columns_, RowsOf);
}

List<ZoneUnit> MazeZone::CreateMonsters() {
  List<ZoneUnit> monsters = MonstersOf(round_);
  for (ZoneUnit& monster : monsters) {
    monster.id = NextUnitId();
    // Clients create each unit in full health, so the boss's lost health is also subtracted from its maximum.
    if (IsLastRound() && monster.slot.card.id == stage_->MazeBossID) monster.hp = monster.max_hp = boss_hp_;
  }
  return monsters;
}

void MazeZone::PrepareFight(List<ZoneUnit> units) {
  SendGenderCounts(units);
  // PrepareReferee adds the effects of support cards, masteries and powers to `units`. The referee that it returns is
  // not used, since the client runs the fight.
  PrepareReferee(units, board_layout, /*is_blue_first=*/false);
  units_ = monsters_;
  units_.insert(units_.end(), units.begin(), units.end());
  reported_player_unit_deaths_ = reported_monster_deaths_ = 0;
  SendToAll<S2C_Battle_Zone_Create_Character>(ToRecords(units));
}

Course MazeZone::Fight() { co_await wait_.AllReady(Awaited::FightFinished); }

void MazeZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Pve_Round_End& request) {
  const BattleTeamType winning_team = request.WinTeam();
  const bool is_draw = winning_team == BattleTeamType::None;
  const auto team_size = std::ranges::count(units_, winning_team, &ZoneUnit::team);
  const bool is_possible = request.Draw() == is_draw && (is_draw || request.LiveCharacterCount() <= team_size);
  if (!wait_.IsFor(Awaited::FightFinished) || !is_possible) return;
  living_winner_count_ = request.LiveCharacterCount();
  // Red and RedWin have the same value, and so have Blue and BlueWin.
  fight_result_ = is_draw ? BattleResultType::Draw : static_cast<BattleResultType>(winning_team);
  wait_.SetReady(player, Awaited::FightFinished);
}

// The client sends this request when one of the player's units has died.
void MazeZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_GetSoulPoint&) {
  const auto player_unit_count = std::ssize(units_) - std::ssize(monsters_);
  ++reported_player_unit_deaths_;
  if (reported_player_unit_deaths_ > player_unit_count) return;
  const int points = rules_.soul_per_lost_unit + player.MasteryValueAsInt(E_MASTERYTYPE::SoulPointPerPawn_Plus);
  SetSoulPointsAndCharges(player, player.soul_points + points, player.charges);
}

void MazeZone::Handle(ZonePlayer& player, const C2S_User_MazeMonster_Kill&) {
  ++reported_monster_deaths_;
  if (reported_monster_deaths_ <= std::ssize(monsters_)) ++player.deeds[Deed::KillMonster];
}

int MazeZone::DamageBoss(float rate) {
  const int full_damage = static_cast<int>(static_cast<float>(boss_max_hp_) * rate);
  const int max_damage = boss_hp_ - boss_max_hp_ / 2;  // the boss begins the last round with at least half its health
  const int damage = std::min(full_damage, max_damage);
  boss_hp_ -= damage;
  return damage;
}

// A won round takes health from the boss, which appears in the last round. A lost round costs the player life.
void MazeZone::ApplyRoundResult(BattleResultType result) {
  ZonePlayer& player = players[0];
  const bool has_won = result == BattleResultType::RedWin;
  int damage_to_player = 0, battle_damage_to_boss = 0, charge_damage_to_boss = 0;
  if (has_won && IsPerfectWin(living_winner_count_)) ++player.perfect_round_count;
  if (has_won && !IsLastRound()) {
    const float additional_rate = rules_.damage_per_unit * static_cast<float>(living_winner_count_);
    battle_damage_to_boss = DamageBoss(rules_.boss_damage_rate + additional_rate);
    if (rules_.is_hard) {
      charge_damage_to_boss = DamageBoss(rules_.damage_per_charge * static_cast<float>(player.charges));
      player.charges = 0;
    }
  }
  if (result == BattleResultType::BlueWin) {
    damage_to_player = std::min(player.life, rules_.life_damage);
    player.life -= damage_to_player;
  }
  SendToAll<S2C_Battle_Zone_Round_Result>({.IsBattleRound = rules_.is_hard,
      .BattleResult = result,
      .BattleRoundResult = RecordList<BattleRoundResultInfo>{{.UAID = player.uaid,
          .BattleEnergy = player.life,
          .ChargedSoulPoint = player.charges,
          .BattleDamage = damage_to_player}},
      .NPVERoundBossDamage = battle_damage_to_boss + charge_damage_to_boss,
      .NPVERoundBattleDamage = battle_damage_to_boss,
      .NPVERoundSoulDamage = charge_damage_to_boss});
  if (has_won) RewardRound(stage_->RoundDataID);
}

// If the battle is over, returns the winning team. If not, goes on to the next round. But a lost round is repeated, and
// the last round is also repeated after a draw.
std::optional<BattleTeamType> MazeZone::AdvanceRoundOrGetWinner() {
  if (players[0].life <= 0) return BattleTeamType::Blue;
  if (IsLastRound() && fight_result_ == BattleResultType::RedWin) return BattleTeamType::Red;
  if (!IsLastRound() && fight_result_ != BattleResultType::BlueWin) ++round_;
  return std::nullopt;
}

void MazeZone::Surrender(ZonePlayer&) { End(BattleTeamType::Blue); }

// Buys a soul charge if it can still damage the boss. Charges only damage the boss before the last round, and only
// until the boss has lost half of its health.
bool MazeZone::BuyChargeOrGivePoints(ZonePlayer& player) {
  return !IsLastRound() && boss_hp_ > boss_max_hp_ / 2 && BattleZone::BuyChargeOrGivePoints(player);
}

// Tells a returning player how much life is left, and how much health the boss has lost so far. The message is a round
// result without a winner.
void MazeZone::SendOutcomeSoFar(const ZonePlayer& player) {
  Send<S2C_Battle_Zone_Round_Result>(
      player, {.BattleRoundResult =
                      RecordList<BattleRoundResultInfo>{
                          {.UAID = player.uaid, .BattleEnergy = player.life, .ChargedSoulPoint = player.charges}},
                  .NPVERoundBossDamage = boss_max_hp_ - boss_hp_});
}

}  // namespace backend
