// How players enter a battle, leave it, and return to it.
#include <algorithm>

#include "backend/game/battle_zone.h"

using namespace NetworkVeltrane;

namespace backend {

// Seconds for which the battle waits for a player before its first round.
constexpr double EnteringTimeout = 15, LoadingTimeout = 60;

void BattleZone::Open() {
  for (ZonePlayer& player : players)
    if (!player.IsComputer()) {
      player.expected = true;
      AwaitPlayer(player, EnteringTimeout);
    }
  StartWhenComplete();
}

void BattleZone::AwaitPlayer(ZonePlayer& player, double seconds) {
  schedule_.After(seconds, {this, [this, &player, wait = ++player.wait_number] {
    if (wait == player.wait_number && std::exchange(player.expected, false)) StartWhenComplete();
  }});
}

void BattleZone::BeginLoading(ZonePlayer& player) {
  player.present = player.draw_shown = player.elsewhere = false;
  player.is_loading = true;
  CountRounds(player);
  if (player.expected) AwaitPlayer(player, LoadingTimeout);
  if (is_paused_) Pause();
}

void BattleZone::StartWhenComplete() {
  if (round_ || IsOver() || std::ranges::any_of(players, &ZonePlayer::expected)) return;
  round_ = 1;
  started_at = schedule_.now;
  StartRound();
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Load_Complete&) {
  player.present = true;
  player.is_loading = false;
  Send<S2C_Battle_Zone_Load_Complete>(player, 0);
  if (player.finished) {
    player.send_result();  // the battle ended while the client was loading
    return;
  }
  player.expected = false;
  Resume(player);
  if (!round_) {
    StartWhenComplete();
    return;
  }
  Restore(player);
  ContinueIfAllReady();
}

void BattleZone::Leave(ZonePlayer& player) {
  player.present = player.expected = player.is_loading = player.elsewhere = false;
  if (player.finished) return;
  CountRounds(player);
  if (std::ranges::none_of(
          players, [](const ZonePlayer& participant) { return participant.present && !participant.finished; }))
    Pause();
  if (!round_) {
    StartWhenComplete();
    return;
  }
  if (!IsNeeded(player)) player.is_ready = true;
  ContinueIfAllReady();
}

// ---- while players are absent ----

bool BattleZone::IsNeeded(const ZonePlayer& player) const {
  return (player.present || is_paused_) && !player.IsRunByServer();
}

// Stops the time to place cards, so that a player who has lost the connection can continue after a quick return.
void BattleZone::Pause() {
  if (!std::exchange(is_paused_, true) && step_ == Step::Placing) AwaitPlacing(step_ends_ - schedule_.now);
  schedule_.After(ReturnTimeout(), {this, [this, pause = ++pause_number_] {
    if (pause == pause_number_ && !IsOver()) OnReturnTimeout();
  }});
}

void BattleZone::OnReturnTimeout() {
  is_paused_ = false;
  for (ZonePlayer& player : players) player.is_ready = true;
  ContinueIfAllReady();
}

// The player has returned. The client has shown neither the banner nor the result, and will not report their end.
void BattleZone::Resume(ZonePlayer& player) {
  ++pause_number_;
  if (std::exchange(is_paused_, false) && step_ == Step::Placing) {
    AwaitPlacing(placing_seconds_left_);
    return;
  }
  for (ZonePlayer& participant : players) participant.is_ready |= !IsNeeded(participant);
  if (step_ == Step::Fight || step_ == Step::Result) player.is_ready = true;
  if (step_ == Step::Placing) player.is_ready = false;  // the player can place cards again
}

void BattleZone::GiveUp(ZonePlayer& player) {
  if (player.finished) return;
  SendAll<S2C_Battle_Zone_Giveup>(player.uaid);
  Surrender(player);
  if (IsOver()) return;
  player.is_ready = true;
  ContinueIfAllReady();
}

void BattleZone::SendLaterMessages(ZonePlayer& player) {
  for (const Packet& message : std::exchange(player.later_messages, {})) host_.Deliver(player.uaid, message);
  if (const auto progress_messages = std::exchange(player.progress_messages, nullptr))
    for (const Packet& message : progress_messages()) host_.Deliver(player.uaid, message);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Giveup&) { GiveUp(player); }

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Exit&) {
  GiveUp(player);
  SendLaterMessages(player);
  host_.Deliver(player.uaid, Build<S2C_Battle_Zone_Exit>(0));
  player.present = false;
}

// Adds the winnings to the account, and sends the result. Other messages about the winnings follow when the player
// leaves the result, or now if the player has left already.
void BattleZone::Finish(ZonePlayer& player) {
  if (player.finished || player.IsComputer()) return;
  Winnings won;
  engine::Guarded([&] { won = host_.Credit(*this, player); });  // a fault must not keep the player in the battle
  player.later_messages = won.later_messages;
  player.progress_messages = won.progress_messages;
  player.send_result = {this, [this, &player, won] {
    player.finished = false;  // Send ignores players who have finished
    Send<S2C_Battle_Zone_Change_State>(player, BattleGameState::Result, round_, 0.f, 0);
    SendResult(player, won);
    player.finished = true;
  }};
  player.send_result();
  if (player.HasLeft()) SendLaterMessages(player);
}

bool BattleZone::IsLeft() const {
  return std::ranges::all_of(
      players, [](const ZonePlayer& participant) { return participant.IsComputer() || participant.HasLeft(); });
}

// ---- coming back ----

// The cards in the slots from `first` to `end` - 1.
static std::vector<Record<BattleCardInfoEx>> CardsOn(const List<ZoneSlot>& slots, int first, int end) {
  std::vector<Record<BattleCardInfoEx>> cards;
  for (int i = first; i < end; ++i)
    if (const ZoneSlot& slot = slots[i]; slot.card.id) cards.emplace_back(i, ToRecord(slot));
  return cards;
}

// Sends the state of the battle to a returning client, with the messages that it would have got during the round. The
// client begins with 0 soul points for both players, and with units in full health.
void BattleZone::Restore(ZonePlayer& player) {
  const bool placing = state_ == BattleGameState::Wait, fighting = state_ == BattleGameState::Play;
  const ZonePlayer* const other = Other(player);
  // While cards are placed, the opponent's cards are still hidden.
  const ZoneBoard& visible_board = placing && !IsCoop(type) ? last_board_ : board_;
  const bool countdown_runs = step_ == Step::Placing;
  SendPastRounds(player);
  Send<S2C_Battle_Zone_Round_Info>(player, state_, round_, placing ? rules_.setup_time : 0.f,
      placing ? static_cast<float>(countdown_runs ? step_ends_ - schedule_.now : rules_.setup_time) : 0.f,
      fighting ? FightTime() : 0.f, ShownCardsOfOther(player), player.soul,
      CardsOn(board_.cells, player.first_cell, player.end_cell), CardsOn(player.hand, 0, ZonePlayer::HandSlots),
      other && !visible_board.cells.empty() ? CardsOn(visible_board.cells, other->first_cell, other->end_cell)
                                            : std::vector<Record<BattleCardInfoEx>>(),
      player.charges);
  if (other) Send<S2C_Battle_Zone_Update_SoulPoint>(player, other->uaid, other->soul, 0, other->charges, 0);
  if (placing)
    for (const ZoneTrap& trap : player.traps)  // the same message as when it was set
      Send<S2C_Battle_Zone_Placement_BattleTrap>(player, 0, trap.id, trap.card.id, trap.card.grade, trap.card.level,
          trap.cell, CardSlotType::None, 0, nullptr);
  // The client applies a utility card at the end of its animation. By then, it has restored the board.
  for (const ZoneCard& card : player.utilities)
    Send<S2C_Battle_Zone_Placement_UtilCard>(
        player, 0, card.id, card.grade, player.first_cell, CardSlotType::None, 0, nullptr);
  if (!fighting) return;
  if (const auto traps = Traps(); !traps.empty()) Send<S2C_Battle_Zone_Create_BattleTrap>(player, traps);
  ShowFight(player);
}

// Seconds since the fight began. 0 before that, and in a maze, where the client starts the fight again.
float BattleZone::FightTime() const { return static_cast<float>(std::max(schedule_.now - fight_began_, 0.)); }

void BattleZone::ShowFight(const ZonePlayer& player) {
  SendGenderCounts(Units());
  std::vector<Record<CharacterInfoEx>> monsters, others;
  for (const ZoneUnit& unit : Units())
    if (unit.alive) (unit.uaid ? others : monsters).emplace_back(ToRecord(unit), 0, unit.cell, unit.hp, unit.sp);
  for (const auto& list : {monsters, others})
    if (!list.empty()) Send<S2C_Battle_Zone_Enter_Character>(player, list);
  constexpr float Ahead = 1;  // seconds; clients apply hits that are so far in the future without showing them
  const float now = FightTime();
  for (const ZoneUnit& unit : Units()) {
    if (!unit.alive) continue;
    if (unit.hp < unit.max_hp)
      Send<S2C_Battle_Zone_Character_SkillDamage>(
          player, now + Ahead, unit.id, 0, unit.max_hp - unit.hp, 0, CharacterDamageType::None, true, -1);
    for (const int shield : {unit.max_shield, unit.shield})
      if (shield > 0) Send<S2C_Battle_Zone_Character_Shield>(player, now, unit.id, shield);
  }
}

}  // namespace backend
