// How players come into a battle, leave it, and find their way back.
#include <algorithm>

#include "backend/game/battle_zone.h"

using namespace NetworkVeltrane;

namespace backend {

// Seconds for which the battle waits before its first round.
constexpr double ForEntering = 15, ForLoading = 60;

void BattleZone::Open() {
  for (ZonePlayer& player : players)
    if (!player.IsComputer()) {
      player.expected = true;
      ExpectFor(player, ForEntering);
    }
  StartWhenComplete();
}

void BattleZone::ExpectFor(ZonePlayer& player, double seconds) {
  schedule_.After(seconds, {this, [this, &player, patience = ++player.patience] {
    if (patience == player.patience && std::exchange(player.expected, false)) StartWhenComplete();
  }});
}

void BattleZone::Admit(ZonePlayer& player) {
  player.present = player.drew = player.elsewhere = false;
  player.loads = true;
  CountRounds(player);
  if (player.expected) ExpectFor(player, ForLoading);
  if (stands_still_) StandStill();
}

void BattleZone::StartWhenComplete() {
  if (round_ || IsOver() || std::ranges::any_of(players, &ZonePlayer::expected)) return;
  round_ = 1;
  began = schedule_.now;
  StartRound();
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Load_Complete&) {
  player.present = true;
  player.loads = false;
  Send<S2C_Battle_Zone_Load_Complete>(player, 0);
  if (player.finished) return player.tell_result();  // the battle ended while the client was loading
  player.expected = false;
  WakeUp(player);
  if (!round_) return StartWhenComplete();
  Restore(player);
  GoOnIfAgreed();
}

void BattleZone::Leave(ZonePlayer& player) {
  player.present = player.expected = player.loads = player.elsewhere = false;
  if (player.finished) return;
  CountRounds(player);
  if (std::ranges::none_of(players, [](const ZonePlayer& one) { return one.present && !one.finished; })) StandStill();
  if (!round_) return StartWhenComplete();
  if (!IsNeeded(player)) player.agrees = true;
  GoOnIfAgreed();
}

// ---- while players are absent ----

bool BattleZone::IsNeeded(const ZonePlayer& player) const {
  return (player.present || stands_still_) && !player.IsRunByServer();
}

// Stops the time to place cards, so that a player who has lost the connection can continue after a quick return.
void BattleZone::StandStill() {
  if (!std::exchange(stands_still_, true) && step_ == Step::Placing) AwaitPlacing(step_ends_ - schedule_.now);
  schedule_.After(Patience(), {this, [this, absence = ++absence_] {
    if (absence == absence_ && !IsOver()) LosePatience();
  }});
}

void BattleZone::LosePatience() {
  stands_still_ = false;
  for (ZonePlayer& player : players) player.agrees = true;
  GoOnIfAgreed();
}

// The client of a returning player has shown neither banner nor result, and will not report their end.
void BattleZone::WakeUp(ZonePlayer& player) {
  ++absence_;
  if (std::exchange(stands_still_, false) && step_ == Step::Placing) return AwaitPlacing(to_place_);
  for (ZonePlayer& one : players) one.agrees |= !IsNeeded(one);
  if (step_ == Step::Fight || step_ == Step::Result) player.agrees = true;
  if (step_ == Step::Placing) player.agrees = false;  // the player can place cards again
}

void BattleZone::GiveUp(ZonePlayer& player) {
  if (player.finished) return;
  SendAll<S2C_Battle_Zone_Giveup>(player.uaid);
  Surrender(player);
  if (IsOver()) return;
  player.agrees = true;
  GoOnIfAgreed();
}

void BattleZone::TellNews(ZonePlayer& player) {
  for (const Packet& news : std::exchange(player.news, {})) host_.Deliver(player.uaid, news);
  if (const auto progress = std::exchange(player.progress, nullptr))
    for (const Packet& news : progress()) host_.Deliver(player.uaid, news);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Giveup&) { GiveUp(player); }

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Exit&) {
  GiveUp(player);
  TellNews(player);
  host_.Deliver(player.uaid, Build<S2C_Battle_Zone_Exit>(0));
  player.present = false;
}

// Adds the winnings to the account, and sends the result. Other news about them follow when the player leaves the
// result, or now if the player has left.
void BattleZone::Finish(ZonePlayer& player) {
  if (player.finished || player.IsComputer()) return;
  Winnings won;
  engine::Guarded([&] { won = host_.Credit(*this, player); });  // a fault must not keep the player in the battle
  player.news = won.news;
  player.progress = won.progress;
  player.tell_result = {this, [this, &player, won] {
    player.finished = false;  // Send ignores players who have finished
    Send<S2C_Battle_Zone_Change_State>(player, BattleGameState::Result, round_, 0.f, 0);
    TellResult(player, won);
    player.finished = true;
  }};
  player.tell_result();
  if (player.HasLeft()) TellNews(player);
}

bool BattleZone::IsLeft() const {
  return std::ranges::all_of(players, [](const ZonePlayer& one) { return one.IsComputer() || one.HasLeft(); });
}

// ---- coming back ----

// The cards in the slots from `first` to `end` - 1.
static std::vector<Record<BattleCardInfoEx>> CardsOn(const List<ZoneSlot>& slots, int first, int end) {
  std::vector<Record<BattleCardInfoEx>> cards;
  for (int i = first; i < end; ++i)
    if (const ZoneSlot& slot = slots[i]; slot.card.id) cards.emplace_back(i, ToRecord(slot));
  return cards;
}

// Sends a returning client the state of the battle, by the messages that it would have got during the round. The client
// begins with 0 soul points for everybody, and with unhurt units.
void BattleZone::Restore(ZonePlayer& player) {
  const bool placing = state_ == BattleGameState::Wait, fighting = state_ == BattleGameState::Play;
  const ZonePlayer* const other = Other(player);
  // While cards are placed, the opponent's are still hidden.
  const ZoneBoard& seen = placing && !IsCoop(type) ? last_board_ : board_;
  const bool runs = step_ == Step::Placing;
  TellPast(player);
  Send<S2C_Battle_Zone_Round_Info>(player, state_, round_, placing ? rules_.setup_time : 0.f,
      placing ? static_cast<float>(runs ? step_ends_ - schedule_.now : rules_.setup_time) : 0.f,
      fighting ? FightTime() : 0.f, CardsOfOther(player), player.soul,
      CardsOn(board_.cells, player.first_cell, player.end_cell), CardsOn(player.hand, 0, ZonePlayer::HandSlots),
      other && !seen.cells.empty() ? CardsOn(seen.cells, other->first_cell, other->end_cell)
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

// Seconds since the fight began. 0 before that, and in a maze, where the client begins the fight anew.
float BattleZone::FightTime() const { return static_cast<float>(std::max(schedule_.now - fight_began_, 0.)); }

void BattleZone::ShowFight(const ZonePlayer& player) {
  TellPeople(Units());
  std::vector<Record<CharacterInfoEx>> monsters, others;
  for (const ZoneUnit& unit : Units())
    if (unit.alive) (unit.uaid ? others : monsters).emplace_back(ToRecord(unit), 0, unit.cell, unit.hp, unit.sp);
  for (const auto& list : {monsters, others})
    if (!list.empty()) Send<S2C_Battle_Zone_Enter_Character>(player, list);
  constexpr float Ahead = 1;  // seconds; clients apply hits that are so far off without showing them
  const float now = FightTime();
  for (const ZoneUnit& unit : Units()) {
    if (!unit.alive) continue;
    if (unit.hp < unit.most_hp)
      Send<S2C_Battle_Zone_Character_SkillDamage>(
          player, now + Ahead, unit.id, 0, unit.most_hp - unit.hp, 0, CharacterDamageType::None, true, -1);
    for (const int shield : {unit.most_shield, unit.shield})
      if (shield > 0) Send<S2C_Battle_Zone_Character_Shield>(player, now, unit.id, shield);
  }
}

}  // namespace backend
