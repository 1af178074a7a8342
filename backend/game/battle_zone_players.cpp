// How players enter a battle, leave it, and return to it.
#include <algorithm>

#include "backend/game/battle_zone.h"
#include "backend/game/computer_player.h"

using namespace NetworkVeltrane;

namespace backend {

// Before the first round, a player has EnteringTimeout seconds to enter the battle, and then LoadingTimeout to load it.
constexpr double EnteringTimeout = 15, LoadingTimeout = 60;

void BattleZone::Open() {
  for (ZonePlayer& player : players)
    if (!player.IsComputer()) {
      player.is_awaited = true;
      SetWaitTimeout(player, EnteringTimeout);
    }
  StartUnlessAwaitingPlayers();
}

void BattleZone::SetWaitTimeout(ZonePlayer& player, double seconds) {
  schedule_.After(seconds, {this, [this, &player, number = ++player.wait_number] {
    if (number == player.wait_number && std::exchange(player.is_awaited, false)) StartUnlessAwaitingPlayers();
  }});
}

void BattleZone::BeginLoading(ZonePlayer& player) {
  player.place = ZonePlayer::Place::Loading;
  player.has_shown_drawn_cards = false;
  CreditWonRounds(player);
  if (player.is_awaited) SetWaitTimeout(player, LoadingTimeout);
  if (is_paused_) Pause();  // restarts the timeout of the pause, so that the client has enough time to load
}

void BattleZone::StartUnlessAwaitingPlayers() {
  if (round_ || IsOver() || std::ranges::any_of(players, &ZonePlayer::is_awaited)) return;
  round_ = 1;
  started_at = schedule_.now;
  StartRound();
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Load_Complete&) {
  player.place = ZonePlayer::Place::Battle;
  Send<S2C_Battle_Zone_Load_Complete>(player, 0);
  if (player.has_result) {
    player.send_result();  // the battle ended while the client was loading
    return;
  }
  player.is_awaited = false;
  Resume(player);
  if (!round_) {
    StartUnlessAwaitingPlayers();
    return;
  }
  SendState(player);
  ContinueIfAllReady();
}

void BattleZone::Leave(ZonePlayer& player) {
  player.place = ZonePlayer::Place::Away;
  player.is_awaited = false;
  if (player.has_result) return;
  CreditWonRounds(player);
  PauseIfEmpty();
  if (!round_) {
    StartUnlessAwaitingPlayers();
    return;
  }
  if (!WaitsFor(player)) player.is_ready = true;
  ContinueIfAllReady();
}

// ---- while players are absent ----

bool BattleZone::WaitsFor(const ZonePlayer& player) const {
  return (player.place == ZonePlayer::Place::Battle || is_paused_) && !player.IsRunByServer();
}

void BattleZone::PauseIfEmpty() {
  if (std::ranges::none_of(players, &ZonePlayer::IsPlaying)) Pause();
}

// Pauses the battle until a player returns. If no player returns within ReturnTimeout seconds, calls OnReturnTimeout.
// If the battle is already paused, only restarts this timeout.
void BattleZone::Pause() {
  // During a pause, the countdown for placing cards stands still: AwaitPlacing now waits without a time limit, and
  // stores the remaining seconds for Resume.
  if (!std::exchange(is_paused_, true) && awaited_ == Awaited::CardsPlaced) AwaitPlacing(wait_ends_at_ - schedule_.now);
  schedule_.After(ReturnTimeout(), {this, [this, number = ++pause_number_] {
    if (number == pause_number_ && !IsOver()) OnReturnTimeout();
  }});
}

void BattleZone::OnReturnTimeout() {
  is_paused_ = false;
  for (ZonePlayer& player : players) player.is_ready = true;
  ContinueIfAllReady();
}

// Called when a player has loaded the battle, for the first time or after an absence. Ends the pause, if there is one.
void BattleZone::Resume(ZonePlayer& player) {
  ++pause_number_;
  if (std::exchange(is_paused_, false) && awaited_ == Awaited::CardsPlaced) {
    AwaitPlacing(placing_seconds_left_);
    return;
  }
  for (ZonePlayer& participant : players) participant.is_ready |= !WaitsFor(participant);
  // The player has missed the fight's banner or the round's result, so the battle must not wait for the player.
  if (awaited_ == Awaited::FightBannerShown || awaited_ == Awaited::ResultShown) player.is_ready = true;
  if (awaited_ == Awaited::CardsPlaced) player.is_ready = false;  // the player may want to place more cards
}

void BattleZone::GiveUp(ZonePlayer& player) {
  if (player.has_result) return;
  SendToAll<S2C_Battle_Zone_Giveup>(player.uaid);
  Surrender(player);
  if (IsOver()) return;
  // Only co-op battles get here: all others end when a player gives up. From now on, the server plays for this player.
  // If cards are being placed, the server places the player's cards now. Otherwise, it does so in the next
  // StartPlacing.
  if (awaited_ == Awaited::CardsPlaced) ComputerPlayer(*this, player).MakeMoves();
  PauseIfEmpty();  // if the partner is absent, nobody is playing any more
  player.is_ready = true;
  ContinueIfAllReady();
}

void BattleZone::SendLaterMessages(ZonePlayer& player) {
  for (const Packet& message : std::exchange(player.later_messages, {})) host_.Deliver(player.uaid, message);
  if (const auto build_progress_messages = std::exchange(player.build_progress_messages, nullptr))
    for (const Packet& message : build_progress_messages()) host_.Deliver(player.uaid, message);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Giveup&) { GiveUp(player); }

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Exit&) {
  GiveUp(player);
  SendLaterMessages(player);
  host_.Deliver(player.uaid, Build<S2C_Battle_Zone_Exit>(0));
  player.place = ZonePlayer::Place::Away;
}

// Adds the winnings to the account, and sends the result. Stores further messages, which SendLaterMessages sends when
// the player closes the result.
void BattleZone::CreditAndSendResult(ZonePlayer& player) {
  if (player.has_result || player.IsComputer()) return;
  Winnings winnings;
  engine::Guarded([&] {  // the player must get a result even if this fails
    CreditWonRounds(player);
    winnings = host_.Credit(*this, player);
  });
  player.later_messages = winnings.later_messages;
  player.build_progress_messages = winnings.build_progress_messages;
  player.send_result = {this, [this, &player, winnings] {
    player.has_result = false;  // Send ignores players who have a result
    Send<S2C_Battle_Zone_Change_State>(player, BattleGameState::Result, round_, 0.f, 0);
    SendResult(player, winnings);
    player.has_result = true;
  }};
  player.send_result();
  // Usually, the later messages are sent when the player closes the result. A player who has left will not close it.
  if (player.HasLeftForGood()) SendLaterMessages(player);
}

bool BattleZone::HaveAllLeftForGood() const {
  return std::ranges::all_of(
      players, [](const ZonePlayer& participant) { return participant.IsComputer() || participant.HasLeftForGood(); });
}

// ---- returning players ----

// The cards in the slots from `first` to `end` - 1.
static std::vector<Record<BattleCardInfoEx>> CardsIn(const List<ZoneSlot>& slots, int first, int end) {
  std::vector<Record<BattleCardInfoEx>> cards;
  for (int i = first; i < end; ++i)
    if (const ZoneSlot& slot = slots[i]; slot.card.id) cards.emplace_back(i, ToRecord(slot));
  return cards;
}

// Sends the current state of the battle to the client of a returning player.
void BattleZone::SendState(ZonePlayer& player) {
  const bool is_placing = state_ == BattleGameState::Wait, is_fighting = state_ == BattleGameState::Play;
  const ZonePlayer* const other = Other(player);
  // While cards are being placed, players in a duel don't see the opponent's new cards, but those from the last fight.
  // Partners in co-op see each other's new cards.
  const ZoneBoard& visible_board = is_placing && !IsCoop(type) ? last_board_ : board_;
  std::vector<Record<BattleCardInfoEx>> cards_of_other;
  if (other && !visible_board.cells.empty())
    cards_of_other = CardsIn(visible_board.cells, other->first_cell, other->end_cell);
  const float setup_time = is_placing ? rules_.setup_time : 0;
  const bool is_counting_down = is_placing && awaited_ == Awaited::CardsPlaced;
  const float remaining_time = is_counting_down ? static_cast<float>(wait_ends_at_ - schedule_.now) : setup_time;
  SendOutcomeSoFar(player);
  Send<S2C_Battle_Zone_Round_Info>(player, state_, round_, setup_time, remaining_time,
      is_fighting ? FightSeconds() : 0.f, ShownCardCountOfOther(player), player.soul_points,
      CardsIn(board_.cells, player.first_cell, player.end_cell), CardsIn(player.hand, 0, ZonePlayer::HandSlots),
      cards_of_other, player.charges);
  // The numbers after the uaid are the new and the old number of soul points. Clients ignore them if they are equal, so
  // the old number is always 0 here.
  if (other) Send<S2C_Battle_Zone_Update_SoulPoint>(player, other->uaid, other->soul_points, 0, other->charges, 0);
  if (is_placing)
    for (const ZoneTrap& trap : player.traps)  // the same message as when the trap was set
      Send<S2C_Battle_Zone_Placement_BattleTrap>(player, 0, trap.id, trap.card.id, trap.card.grade, trap.card.level,
          trap.cell, CardSlotType::None, 0, nullptr);
  // Fills the client's list of the utility cards that the player has used in this round.
  for (const ZoneCard& card : player.used_utilities)
    Send<S2C_Battle_Zone_Placement_UtilCard>(
        player, 0, card.id, card.grade, player.first_cell, CardSlotType::None, 0, nullptr);
  if (!is_fighting) return;
  if (const auto traps = TrapRecords(); !traps.empty()) Send<S2C_Battle_Zone_Create_BattleTrap>(player, traps);
  SendFight(player);
}

// Returns 0 before the fight, since fight_began_at_ is infinite until the fight begins.
float BattleZone::FightSeconds() const { return static_cast<float>(std::max(schedule_.now - fight_began_at_, 0.)); }

// Clients create each unit in full health and without a shield. So the unit's lost health and its shield are sent
// afterwards, as events of the fight.
void BattleZone::SendFight(const ZonePlayer& player) {
  SendGenderCounts(Units());
  std::vector<Record<CharacterInfoEx>> monsters, players_units;
  for (const ZoneUnit& unit : Units())
    if (unit.alive) (unit.uaid ? players_units : monsters).emplace_back(ToRecord(unit), 0, unit.cell, unit.hp, unit.sp);
  for (const auto& list : {monsters, players_units})
    if (!list.empty()) Send<S2C_Battle_Zone_Enter_Character>(player, list);
  // The lost health is sent as damage, but clients must not show a hit. They show none if their own fight is behind the
  // time of the damage. So this time is one second ahead.
  constexpr float SecondsAhead = 1;
  const float now = FightSeconds();
  for (const ZoneUnit& unit : Units()) {
    if (!unit.alive) continue;
    if (unit.hp < unit.max_hp)
      Send<S2C_Battle_Zone_Character_SkillDamage>(
          player, now + SecondsAhead, unit.id, 0, unit.max_hp - unit.hp, 0, CharacterDamageType::None, true, -1);
    // Clients draw the shield's bar relative to its full strength, so this value is sent first.
    for (const int shield : {unit.max_shield, unit.shield})
      if (shield > 0) Send<S2C_Battle_Zone_Character_Shield>(player, now, unit.id, shield);
  }
}

}  // namespace backend
