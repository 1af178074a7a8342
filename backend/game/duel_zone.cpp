#include "backend/game/duel_zone.h"

#include <algorithm>

using namespace NetworkVeltrane;

namespace backend {

static constexpr int LastRound = 21;  // the client has no icons for later rounds

static BattleTeamType Opponent(BattleTeamType team) {
  return team == BattleTeamType::Red ? BattleTeamType::Blue : BattleTeamType::Red;
}

// The winner's living units, and in hard rounds also the winner's charges, which are then spent, cost the loser life.
void DuelZone::Judge(BattleResultType result) {
  int battle = 0, soul = 0;
  for (ZonePlayer& one : players) {
    if (static_cast<int>(result) != static_cast<int>(one.team)) continue;
    const int living = fight_->Living(one.team);
    const float per_unit = rules_.damage_per_unit + one.Mastery(E_MASTERYTYPE::LifeDamagePerUnit_Plus);
    const float per_soul = rules_.damage_per_soul + one.Mastery(E_MASTERYTYPE::LifeDamagePerSoul_Plus);
    battle = rules_.life_damage + static_cast<int>(per_unit * static_cast<float>(living));
    if (rules_.hard) soul = static_cast<int>(per_soul * static_cast<float>(std::exchange(one.charges, 0)));
    one.perfect += living == board_.most_units;
    ZonePlayer& loser = *Other(one);
    loser.life = std::max(0, loser.life - battle - soul);
  }
  std::vector<Record<BattleRoundResultInfo>> records;
  for (const ZonePlayer& one : players) {
    const bool lost = battle > 0 && static_cast<int>(result) != static_cast<int>(one.team);
    records.emplace_back(one.uaid, one.life, one.charges, lost ? battle : 0, lost ? soul : 0);
  }
  SendAll<S2C_Battle_Zone_Round_Result>(rules_.hard, result, records, 0, 0, 0);
}

std::optional<BattleTeamType> DuelZone::Verdict() {
  const ZonePlayer &red = players[0], &blue = players[1];
  if (red.life > 0 && blue.life > 0 && round_ < LastRound) return ++round_, std::nullopt;
  return red.life == blue.life ? BattleTeamType::None : red.life > blue.life ? red.team : blue.team;
}

void DuelZone::Surrender(ZonePlayer& player) { End(Opponent(player.team)); }

void DuelZone::TellResult(const ZonePlayer& player, const Winnings& won) {
  const auto event = won.event_items.empty() ? GMEventType::None : GMEventType::PVP_BonusItem;
  Send<S2C_Battle_Zone_PVPBattle_Result>(
      player, winner, ToRecords(won.items), won.quests, player.perfect, ToRecords(won.event_items), event, nullptr);
}

// Sends the current life of both players as a round result without a winner. The client got older values before it
// loaded, and a round may have ended since.
void DuelZone::TellPast(const ZonePlayer& player) {
  std::vector<Record<BattleRoundResultInfo>> records;
  for (const ZonePlayer& one : players) records.emplace_back(one.uaid, one.life, one.charges, 0, 0);
  Send<S2C_Battle_Zone_Round_Result>(player, false, BattleResultType::None, records, 0, 0, 0);
}

}  // namespace backend
