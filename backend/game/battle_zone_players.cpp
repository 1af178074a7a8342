// How players enter a battle, leave it, and return to it.
#include <algorithm>

#include "backend/game/battle_zone.h"
#include "backend/game/computer_player.h"

using namespace NetworkVeltrane;

namespace backend {

// Before the first round, a player has EnteringTimeout seconds to enter the battle, and then LoadingTimeout to load it.
constexpr double EnteringTimeout = 15, LoadingTimeout = 60;
// Replaces EnteringTimeout in friendly battles: after sending the room's number to the friend, the host may still be in
// another program.
constexpr double FriendlyEnteringTimeout = 60;

void BattleZone::Open() {
  course_ = Run();
  course_.Start();
  schedule_.After(IsFriendly(type) ? FriendlyEnteringTimeout : EnteringTimeout, {this, [this] {
    for (ZonePlayer& player : players)
      if (player.place == ZonePlayer::Place::Lobby) wait_.SetReady(player, Awaited::BattleLoaded);
  }});
}

void BattleZone::BeginLoading(ZonePlayer& player) {
  player.place = ZonePlayer::Place::Loading;
  CreditWonRounds(player);
  // Only a player's first timer has an effect: the first round doesn't wait again for a player who has left the battle.
  schedule_.After(LoadingTimeout, {this, [this, &player] { wait_.SetReady(player, Awaited::BattleLoaded); }});
  wait_.ExtendPause();
}

// A client that is already in the battle sends this message again if its device has slept. It then needs the same
// messages as the client of a returning player.
void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Load_Complete&) {
  const bool has_slept = player.place == ZonePlayer::Place::Battle;
  player.place = ZonePlayer::Place::Battle;
  player.has_shown_drawn_cards = false;
  Send<S2C_Battle_Zone_Load_Complete>(player, 0);
  if (player.is_out) {
    SendResult(player);  // the battle ended while the client was loading
    return;
  }
  if (round_) SendState(player);
  wait_.Return(player, has_slept);
}

void BattleZone::Leave(ZonePlayer& player) {
  player.place = ZonePlayer::Place::Away;
  if (player.is_out) return;
  CreditWonRounds(player);
  wait_.Leave();
}

void BattleZone::GiveUp(ZonePlayer& player) {
  if (player.is_out) return;
  SendToAll<S2C_Battle_Zone_Giveup>(player.uaid);
  Surrender(player);
  if (IsOver()) return;
  // Only co-op battles get here: all others end when a player gives up. From now on, the server plays for this player.
  // If cards are being placed, the server places the player's cards now. Otherwise, it does so in the next
  // StartPlacing.
  if (wait_.IsFor(Awaited::CardsPlaced)) ComputerPlayer(*this, player).MakeMoves();
  wait_.Leave();
}

void BattleZone::SendLaterMessages(ZonePlayer& player) {
  for (const Packet& message : std::exchange(player.winnings.later_messages, {})) host_.Deliver(player.uaid, message);
  if (const auto build_progress_messages = std::exchange(player.winnings.build_progress_messages, nullptr))
    for (const Packet& message : build_progress_messages()) host_.Deliver(player.uaid, message);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Giveup&) { GiveUp(player); }

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Exit&) {
  GiveUp(player);
  SendLaterMessages(player);
  host_.Deliver(player.uaid, Build<S2C_Battle_Zone_Exit>(0));
  player.place = ZonePlayer::Place::Away;
}

// Adds the winnings to the account, and sends the result. From now on, the battle is over for the player.
void BattleZone::CreditAndSendResult(ZonePlayer& player) {
  if (player.is_out || player.IsComputer()) return;
  engine::Guarded([&] {  // the player must get a result even if this fails
    CreditWonRounds(player);
    player.winnings = host_.Credit(*this, player);
  });
  player.is_out = true;
  SendResult(player);
  // Usually, the later messages are sent when the player closes the result. A player who has left will not close it.
  if (player.HasLeftForGood()) SendLaterMessages(player);
}

void BattleZone::SendResult(const ZonePlayer& player) {
  const bool has_loaded = player.place == ZonePlayer::Place::Battle;
  if (has_loaded)
    host_.Deliver(player.uaid, Build<S2C_Battle_Zone_Change_State>(BattleGameState::Result, round_, 0.f, 0));
  // Clients in the lobby need the result of a maze or a co-op battle, too: it updates the player's progress there.
  const bool is_needed_in_lobby = player.place == ZonePlayer::Place::Lobby && !IsDuel(type);
  if (has_loaded || is_needed_in_lobby) host_.Deliver(player.uaid, ResultFor(player));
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
  const bool is_counting_down = is_placing && wait_.IsFor(Awaited::CardsPlaced);
  const float remaining_time = is_counting_down ? static_cast<float>(wait_.seconds_left()) : setup_time;
  SendOutcomeSoFar(player);
  const Packet round_info = Build<S2C_Battle_Zone_Round_Info>({.State = state_,
      .Round = round_,
      .StateLimitTime = setup_time,
      .RemainStateLimitTime = remaining_time,
      .CurPlayTime = is_fighting ? FightSeconds() : 0.f,
      .EnemyDeckCardCount = ShownCardCountOfOther(player),
      .SoulPoint = player.soul_points,
      .BattleCards = CardsIn(board_.cells, player.first_cell, player.end_cell),
      .DeckCards = CardsIn(player.hand, 0, ZonePlayer::HandSlots),
      .EnemyBattleCards = cards_of_other,
      .ChargedSoulPoint = player.charges});
  Send(player, round_info);
  // The old number of soul points, ChangeValue, is left out, since clients ignore the message if both numbers are
  // equal.
  if (other)
    Send<S2C_Battle_Zone_Update_SoulPoint>(
        player, {.UAID = other->uaid, .FinalSoulPoint = other->soul_points, .ChargedSoulPoint = other->charges});
  if (is_placing)
    for (const ZoneTrap& trap : player.traps) {  // the same message as when the trap was set
      const Packet message = Build<S2C_Battle_Zone_Placement_BattleTrap>({.TrapID = trap.id,
          .TrapCardID = trap.card.id,
          .TrapCardGrade = trap.card.grade,
          .TrapCardLevel = trap.card.level,
          .TrapPositionIndex = trap.cell});
      Send(player, message);
    }
  // Fills the client's list of the utility cards that the player has used in this round.
  for (const ZoneCard& card : player.used_utilities)
    Send<S2C_Battle_Zone_Placement_UtilCard>(
        player, {.UtilCardID = card.id, .UtilCardGrade = card.grade, .UtilPositionIndex = player.first_cell});
  if (!is_fighting) return;
  if (const auto traps = TrapRecords(); !traps.empty()) Send<S2C_Battle_Zone_Create_BattleTrap>(player, traps);
  SendFight(player);
}

// Returns 0 before the fight, since fight_began_at_ is infinite until the fight begins.
float BattleZone::FightSeconds() const { return static_cast<float>(std::max(schedule_.now - fight_began_at_, 0.)); }

void BattleZone::SendFight(const ZonePlayer& player) {
  SendGenderCounts(Units());
  RecordList<CharacterInfoEx> monsters, players_units;
  for (const ZoneUnit& unit : Units()) {
    if (!unit.alive) continue;
    auto& group = unit.uaid ? players_units : monsters;
    group.push_back(
        {.CreateCharacterInfo = ToRecord(unit), .CurPosition = unit.cell, .CurHP = unit.hp, .CurSP = unit.sp});
  }
  for (const auto& group : {monsters, players_units})
    if (!group.empty()) Send<S2C_Battle_Zone_Enter_Character>(player, group);
  for (const ZoneUnit& unit : Units())
    if (unit.alive) SendHealthAndShield(player, unit);
}

// Clients create each unit in full health and without a shield. So the unit's lost health and its shield are sent
// afterwards, as events of the fight.
void BattleZone::SendHealthAndShield(const ZonePlayer& player, const ZoneUnit& unit) {
  // The lost health is sent as damage that lies one second ahead: clients subtract such damage at once, but show no
  // hit.
  constexpr float SecondsAhead = 1;
  const float now = FightSeconds();
  if (unit.hp < unit.max_hp) {
    const Packet damage = Build<S2C_Battle_Zone_Character_SkillDamage>({.PlayTime = now + SecondsAhead,
        .CharID = unit.id,
        .Damage = unit.max_hp - unit.hp,
        .CellSkill = true,
        .SP = -1});
    Send(player, damage);
  }
  // Clients draw the shield's bar relative to its full strength, so this value is sent first.
  for (const int shield : {unit.max_shield, unit.shield})
    if (shield > 0) Send<S2C_Battle_Zone_Character_Shield>(player, now, unit.id, shield);
}

}  // namespace backend
