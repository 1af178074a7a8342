#include "backend/game/duel_zone.h"

#include <algorithm>

using namespace NetworkVeltrane;

namespace backend {

static constexpr int LastRound = 21;  // clients have no icons for later rounds

static BattleTeamType OpponentOf(BattleTeamType team) {
  return team == BattleTeamType::Red ? BattleTeamType::Blue : BattleTeamType::Red;
}

// The loser of the round loses a fixed amount of life, and more for each living unit of the winner. In a hard round,
// the winner's soul charges are used up, and each of them also takes life from the loser.
void DuelZone::ApplyRoundResult(BattleResultType result) {
  // The results RedWin and BlueWin have the same numbers as the teams Red and Blue.
  const auto has_won = [result](const ZonePlayer& player) {
    return static_cast<int>(result) == static_cast<int>(player.team);
  };
  int battle_damage = 0, soul_damage = 0;  // both stay 0 after a draw
  if (const auto round_winner = std::ranges::find_if(players, has_won); round_winner != players.end()) {
    const int living_units = fight_->CountLiving(round_winner->team);
    const float per_unit = rules_.damage_per_unit + round_winner->MasteryValue(E_MASTERYTYPE::LifeDamagePerUnit_Plus);
    const float per_charge =
        rules_.damage_per_charge + round_winner->MasteryValue(E_MASTERYTYPE::LifeDamagePerSoul_Plus);
    battle_damage = rules_.life_damage + static_cast<int>(per_unit * static_cast<float>(living_units));
    if (rules_.is_hard)
      soul_damage = static_cast<int>(per_charge * static_cast<float>(std::exchange(round_winner->charges, 0)));
    if (IsPerfectWin(living_units)) ++round_winner->perfect_round_count;
    ZonePlayer& loser = *Other(*round_winner);
    loser.life = std::max(0, loser.life - battle_damage - soul_damage);
  }
  RecordList<BattleRoundResultInfo> records;
  for (const ZonePlayer& player : players) {
    const bool is_winner = has_won(player);
    records.push_back({.UAID = player.uaid,
        .BattleEnergy = player.life,
        .ChargedSoulPoint = player.charges,
        .BattleDamage = is_winner ? 0 : battle_damage,
        .SoulDamage = is_winner ? 0 : soul_damage});
  }
  SendToAll<S2C_Battle_Zone_Round_Result>(
      {.IsBattleRound = rules_.is_hard, .BattleResult = result, .BattleRoundResult = records});
}

std::optional<BattleTeamType> DuelZone::AdvanceRoundOrGetWinner() {
  const ZonePlayer &red = players[0], &blue = players[1];
  if (red.life > 0 && blue.life > 0 && round_ < LastRound) {
    ++round_;
    return std::nullopt;
  }
  if (red.life == blue.life) return BattleTeamType::None;
  return red.life > blue.life ? red.team : blue.team;
}

void DuelZone::Surrender(ZonePlayer& player) { End(OpponentOf(player.team)); }

Packet DuelZone::ResultFor(const ZonePlayer& player) const {
  const Winnings& winnings = player.winnings;
  const auto event = winnings.bonus_items.empty() ? GMEventType::None : GMEventType::PVP_BonusItem;
  return Build<S2C_Battle_Zone_PVPBattle_Result>({.WinTeam = winner,
      .RewardItems = ToRecords(winnings.items),
      .StChangedQuestInfoList = winnings.quests,
      .NPerfectCount = player.perfect_round_count,
      .EventRewardItems = ToRecords(winnings.bonus_items),
      .EEventType = event});
}

// Sends the player the current life of both players, which may have changed while the player's client was loading. The
// message is a round result without a winner.
void DuelZone::SendOutcomeSoFar(const ZonePlayer& player) {
  RecordList<BattleRoundResultInfo> records;
  for (const ZonePlayer& participant : players)
    records.push_back(
        {.UAID = participant.uaid, .BattleEnergy = participant.life, .ChargedSoulPoint = participant.charges});
  Send<S2C_Battle_Zone_Round_Result>(player, {.BattleRoundResult = records});
}

}  // namespace backend
