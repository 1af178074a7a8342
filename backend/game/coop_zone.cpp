#include "backend/game/coop_zone.h"

#include <algorithm>

#include "backend/game/rewards.h"
#include "tables/mode_tables.h"

using namespace NetworkVeltrane;

namespace backend {

List<ZoneUnit> CoopZone::CreateMonsters() {
  const int round_id = TBL::COOPMAPDATA_TABLE::FindById(map)->RoundDataID[round_ - 1];
  // The rows of the board where monsters may stand. A monster gets a place in the first of these rows that is not full.
  const auto rows_for_monster = [](const ZoneCard&) { return List<int>{3, 4, 2, 5}; };
  List<ZoneUnit> monsters = PlaceMonsters(round_id, columns_, rows_for_monster);
  for (ZoneUnit& monster : monsters) monster.id = NextUnitId();
  return monsters;
}

// The players are the red team, and the monsters are the blue team. Clients can't show a draw in co-op, so a draw
// counts as a lost round. A lost round costs the players all their life.
void CoopZone::ApplyRoundResult(BattleResultType result) {
  is_round_lost_ = result != BattleResultType::RedWin;
  RecordList<BattleRoundResultInfo> records;
  for (ZonePlayer& player : players) {
    const int damage = is_round_lost_ ? std::exchange(player.life, 0) : 0;
    records.push_back(
        {.UAID = player.uaid, .BattleEnergy = player.life, .ChargedSoulPoint = player.charges, .BattleDamage = damage});
  }
  SendToAll<S2C_Battle_Zone_Round_Result>({.IsBattleRound = rules_.is_hard,
      .BattleResult = is_round_lost_ ? BattleResultType::BlueWin : BattleResultType::RedWin,
      .BattleRoundResult = records});
  if (is_round_lost_) return;
  for (ZonePlayer& player : players) {
    const auto survivor_count = std::ranges::count_if(
        fight_->units, [&](const ZoneUnit& unit) { return unit.alive && unit.uaid == player.uaid; });
    if (IsPerfectWin(static_cast<int>(survivor_count))) ++player.perfect_round_count;
  }
  RewardRound(TBL::COOPMAPDATA_TABLE::FindById(map)->RoundDataID);
  // In the lobby, clients show the number of won rounds, but get no message when it changes. So the account of a player
  // in the lobby gets the round later: when the player returns to the battle, or when the battle ends.
  for (ZonePlayer& player : players)
    if (player.place != ZonePlayer::Place::Lobby) CreditWonRounds(player);
}

void CoopZone::CreditWonRounds(ZonePlayer& player) {
  if (!player.IsRunByServer()) host_.CreditCoopRounds(player);
}

std::optional<BattleTeamType> CoopZone::AdvanceRoundOrGetWinner() {
  if (is_round_lost_) return BattleTeamType::Blue;
  if (round_ == TBL::COOPMAPDATA_TABLE::FindById(map)->MaxRound) return BattleTeamType::Red;
  ++round_;
  return std::nullopt;
}

// Gives the player the winnings so far, and a result. The server plays for all players who are out (see IsRunByServer).
// If the server now plays for everybody, the battle ends.
void CoopZone::Surrender(ZonePlayer& player) {
  CreditAndSendResult(player);
  if (std::ranges::all_of(players, &ZonePlayer::IsRunByServer)) End(BattleTeamType::Blue);
}

// Gives the soul points of one gauge cell to the partner. Returns false if the partner's gauge is full.
bool CoopZone::BuyChargeOrGivePoints(ZonePlayer& player) {
  ZonePlayer& partner = *Other(player);
  const int points_per_cell = SoulPointsPerGaugeCell(type);
  if (partner.soul_points >= MaxSoulCells * points_per_cell) return false;
  SetSoulPointsAndCharges(player, player.soul_points - points_per_cell, player.charges);
  SetSoulPointsAndCharges(partner, partner.soul_points + points_per_cell, partner.charges, player.uaid);
  return true;
}

// Sends a returning player the gold of all earlier rounds. The client adds up the gold of all rounds that it receives,
// so the sum is sent like the gold of a single round.
void CoopZone::SendOutcomeSoFar(const ZonePlayer& player) {
  Send<S2C_Battle_Zone_RewardBattleRound>(player, ToRecords(List<Item>{{Id(UserItemType::Gold), player.gold}}));
}

}  // namespace backend
