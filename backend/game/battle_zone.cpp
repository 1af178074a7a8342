#include "backend/game/battle_zone.h"

#include <algorithm>

#include "backend/game/account_store.h"
#include "backend/game/computer_player.h"
#include "backend/game/rewards.h"
#include "protocol/login_generated.h"
#include "tables/battle_tables.h"
#include "tables/card_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

// Seconds after which the battle goes on, even if clients have not reported that they are ready.
constexpr double DrawTimeout = 15, BannerTimeout = 10, ResultTimeout = 30, ClearingTimeout = 5;
constexpr double MaxCardDelay = 3;  // the battle waits at most this many seconds for cards from slow connections

BattleResultPoseType PoseOf(BattleTeamType team, BattleResultType result) {
  if (result == BattleResultType::Draw) return BattleResultPoseType::Draw;
  // The results RedWin and BlueWin have the same numbers as the teams Red and Blue.
  return static_cast<int>(team) == static_cast<int>(result) ? BattleResultPoseType::Win : BattleResultPoseType::Lose;
}

}  // namespace

BattleZone::BattleZone(int id, BattleZoneType type, int map, int board_layout, List<ZonePlayer> all_players,
    Schedule& schedule, ZoneHost& host)
    : id(id),
      key(RandomNumber()),
      type(type),
      map(map),
      board_layout(board_layout),
      created_at(static_cast<std::int64_t>(schedule.now)),
      players(std::move(all_players)),
      schedule_(schedule),
      host_(host),
      columns_(TBL::BATTLEMAPCOMMONDATA_TABLE::FindById(board_layout)->ColumnCount),
      wait_(schedule, players) {
  const auto row = TBL::BATTLEMAPCOMMONDATA_TABLE::FindById(board_layout);
  const int cell_count = row->RowCount * row->ColumnCount;
  board_.cells.resize(static_cast<size_t>(cell_count));
  board_.is_visible_to_all = IsCoop(type);
  for (ZonePlayer& player : players) {
    const bool is_first = &player == players.data();
    player.location = is_first ? BattleLocationType::South : BattleLocationType::North;
    player.team = is_first || IsCoop(type) ? BattleTeamType::Red : BattleTeamType::Blue;
    player.first_cell = is_first ? 0 : cell_count - row->BattleSlotCount;
    player.end_cell = player.first_cell + row->BattleSlotCount;
    player.max_life = player.life = ZonePlayer::BaseLife + player.MasteryValueAsInt(E_MASTERYTYPE::Life_Plus);
  }
}

ZonePlayer* BattleZone::Find(int uaid) {
  const auto found = std::ranges::find(players, uaid, &ZonePlayer::uaid);
  return found == players.end() ? nullptr : &*found;
}
ZonePlayer* BattleZone::Other(const ZonePlayer& player) {
  const auto found = std::ranges::find_if(players, [&](const ZonePlayer& candidate) { return &candidate != &player; });
  return found == players.end() ? nullptr : &*found;
}

void BattleZone::Send(const ZonePlayer& to, const Packet& message) {
  if (to.IsPlaying()) host_.Deliver(to.uaid, message);
}
void BattleZone::SendToAll(const Packet& message) {
  for (const ZonePlayer& player : players) Send(player, message);
}

// ---- the course of the battle ----

// The players can leave the battle, return and give up at any time (battle_zone_players.cpp).
Course BattleZone::Run() {
  try {
    co_await wait_.AllReady(Awaited::BattleLoaded);
    wait_.PauseIfDeserted();  // for example if the phone was locked during the search for an opponent
    started_at = schedule_.now;
    round_ = 1;
    std::optional<BattleTeamType> winning_team;
    while (!winning_team) {
      co_await PlayRound();
      winning_team = AdvanceRoundOrGetWinner();
    }
    End(*winning_team);
  } catch (const std::exception& fault) {  // without a next step, the players would wait forever
    engine::Report(fault.what());
    End(BattleTeamType::None);
  }
}

Course BattleZone::PlayRound() {
  StartRound();
  co_await wait_.AllReady(Awaited::DrawnCardsShown, DrawTimeout);

  StartPlacing();
  co_await wait_.AllReady(Awaited::CardsPlaced, rules_.setup_time);
  co_await wait_.Extend(Awaited::CardsPlaced, LastCardsDelay());

  StartFight();
  co_await Fight();

  EndRound(fight_result_);
  co_await wait_.AllReady(Awaited::ResultShown, ResultTimeout);
  co_await wait_.Seconds(LossAnimationSeconds());

  ClearBoardsOfClients();
  co_await wait_.AllReady(Awaited::BoardCleared, ClearingTimeout);
}

// Sends the events of the fight to the clients, each at its time.
Course BattleZone::Fight() {
  // Before the fight, clients show a banner, and report when the banner has disappeared. If no player has placed a
  // unit, clients show no banner and report nothing, so the battle waits only briefly.
  constexpr double EmptyBoardSeconds = 1;
  const bool has_players_units = std::ranges::any_of(fight_->units, &ZoneUnit::uaid);
  co_await wait_.AllReady(Awaited::FightBannerShown, has_players_units ? BannerTimeout : EmptyBoardSeconds);

  fight_began_at_ = schedule_.now;
  SendToAll<S2C_Battle_Zone_Battle_Start>(0.f, id, round_);
  while (const auto time = fight_->next_time()) {
    co_await wait_.Seconds(fight_began_at_ + *time - schedule_.now);
    SendNextEvent();
  }
  co_await wait_.Seconds(fight_began_at_ + fight_->seconds() - schedule_.now);
  EndFight();
}

// ---- drawing and placing cards ----

void BattleZone::StartRound() {
  rules_ = RulesOf(type, round_);
  state_ = BattleGameState::Wait;
  board_.accepts_moves = true;
  if (IsCoop(type)) board_.max_units = CoopUnitLimit(round_);
  monsters_ = CreateMonsters();
  for (ZonePlayer& player : players) {
    player.has_shown_drawn_cards = player.has_cleared_board = false;
    player.used_utilities.clear();
    SetSoulPointsAndCharges(player,
        player.soul_points + rules_.soul_at_start + player.MasteryValueAsInt(E_MASTERYTYPE::BaseSoulPoint_Plus),
        player.charges);
  }
  SendToAll<S2C_Battle_Zone_Change_State>(state_, round_, rules_.setup_time, 0);

  std::vector<std::vector<Record<RandomCardDeckInfo>>> draws;
  for (ZonePlayer& player : players) draws.push_back(DrawCards(player));
  UpdateCardCountsShownToOthers();
  for (size_t i = 0; i < players.size(); ++i)
    Send<S2C_Battle_Zone_Random_CardDeck>(players[i], players[i].uaid, ShownCardCountOfOther(players[i]), draws[i]);
}

// Tells the client that the player can place cards now, and sends the monsters of this round.
void BattleZone::AllowPlacing(const ZonePlayer& player) {
  Send<S2C_Battle_Zone_DrawCard_Effect_Complete>(player, 0);
  SendMonsters(player);
}

void BattleZone::SendMonsters(const ZonePlayer& player) {
  if (!monsters_.empty()) Send<S2C_Battle_Zone_Create_Character>(player, ToRecords(monsters_));
}

void BattleZone::StartPlacing() {
  for (ZonePlayer& player : players) {
    player.lag = 0;
    player.is_silent = !player.has_shown_drawn_cards;
    if (player.has_shown_drawn_cards) AllowPlacing(player);
  }
  // In co-op, players see their partner's cards on the board. So if the server plays for the partner, it places the
  // partner's cards now. The cards of a computer opponent are placed in StartFight.
  if (IsCoop(type))
    for (ZonePlayer& player : players)
      if (player.IsRunByServer()) ComputerPlayer(*this, player).MakeMoves();
}

// On a slow connection, the client's countdown for placing cards ends later than the server's. So the battle waits a
// little longer for players who are not ready.
double BattleZone::LastCardsDelay() const {
  double lag = 0;
  for (const ZonePlayer& player : players)
    if (!player.is_ready) lag = std::max(lag, player.lag);
  return std::min(2 * lag, MaxCardDelay);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Time_Sync& request) {
  player.lag = std::max(player.lag, request.Latency() / 1000.);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_DrawCard_Effect_Complete&) {
  if (state_ != BattleGameState::Wait || player.has_shown_drawn_cards) return;
  player.has_shown_drawn_cards = true;
  if (wait_.IsFor(Awaited::CardsPlaced)) {  // placing has begun without this player
    AllowPlacing(player);
    SendSkipRequests(player);
  }
  wait_.SetReady(player, Awaited::DrawnCardsShown);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Skip_Waittime& request) {
  if (!wait_.IsFor(Awaited::CardsPlaced) || !player.has_shown_drawn_cards) {
    Send<S2C_Battle_Zone_Skip_Waittime>(player, 1, player.uaid, false);
    return;
  }
  SendToAll<S2C_Battle_Zone_Skip_Waittime>(0, player.uaid, request.WantSkip());
  wait_.SetReady(player, Awaited::CardsPlaced, request.WantSkip());
}

// Tells the clients who wants to skip the rest of the time for placing cards. The client of `player` doesn't know this
// after an absence or sleep, and an absence also ends the player's own request.
void BattleZone::SendSkipRequests(const ZonePlayer& player) {
  for (const ZonePlayer& sender : players)
    SendToAll<S2C_Battle_Zone_Skip_Waittime>(0, sender.uaid, sender.IsPlaying() && sender.is_ready);
  // Clients update their own skip button only if the result isn't 0.
  if (player.is_ready) Send<S2C_Battle_Zone_Skip_Waittime>(player, 1, player.uaid, true);
}

// ---- the fight ----

void BattleZone::StartFight() {
  for (ZonePlayer& player : players) {
    // In co-op, a lost round ends the battle, and a player alone usually loses the first round. So in this round, the
    // server also plays for a partner who has placed no units, for example because the phone is locked.
    const bool is_missing_partner = IsCoop(type) && round_ == 1 && board_.CountUnits(player) == 0;
    const bool is_computer_opponent = !IsCoop(type) && player.IsRunByServer();
    if (is_missing_partner || is_computer_opponent) ComputerPlayer(*this, player).MakeMoves();
  }
  state_ = BattleGameState::Play;
  board_.accepts_moves = false;
  List<ZoneUnit> units;
  for (const ZonePlayer& player : players)
    for (int cell = player.first_cell; cell < player.end_cell; ++cell)
      if (const ZoneSlot& slot = board_.cells[cell]; slot.card.id) {
        units.push_back(UnitOf(player, cell, slot));
        units.back().id = NextUnitId();
      }
  for (const ZoneUnit& unit : units)
    Find(unit.uaid)->used_card_classes.insert(TBL::CARDDATA_TABLE::FindById(unit.slot.card.id)->CardClassType);
  // Support cards last for only one fight, so they leave the board now. The units of this fight have copies of them.
  for (ZoneSlot& slot : board_.cells) slot.supports.clear();
  last_board_ = board_;

  UpdateCardCountsShownToOthers();
  for (const ZonePlayer& player : players)
    Send<S2C_Battle_Zone_Change_State>(player, state_, round_, 0.f, ShownCardCountOfOther(player));
  if (const auto traps = TrapRecords(); !traps.empty()) SendToAll<S2C_Battle_Zone_Create_BattleTrap>(traps);
  for (const ZonePlayer& player : players)
    // Clients that are still showing the drawn cards have not got the monsters from AllowPlacing yet.
    if (!player.has_shown_drawn_cards) SendMonsters(player);
  PrepareFight(std::move(units));
}

// Unit ids go up to 127, since messages about poses store them in a signed byte. A new round continues the numbering,
// since late messages may still refer to units of the round before.
int BattleZone::NextUnitId() {
  constexpr int MaxId = 127;
  last_unit_id_ = last_unit_id_ % MaxId + 1;
  return last_unit_id_;
}

std::vector<Record<BattleTrapInfo>> BattleZone::TrapRecords() const {
  std::vector<Record<BattleTrapInfo>> traps;
  for (const ZonePlayer& player : players)
    for (const ZoneTrap& trap : player.traps)
      traps.push_back(Record<BattleTrapInfo>({.TrapID = trap.id,
          .TableID = trap.card.id,
          .Grade = trap.card.grade,
          .Level = trap.card.level,
          .Position = trap.cell,
          .TeamType = player.team,
          .TrapState = BattleTrapStateType::Wait}));
  return traps;
}

// Sends the numbers of men and women in each team. Must be sent before the units, since the effects of some cards
// depend on these numbers.
void BattleZone::SendGenderCounts(const List<ZoneUnit>& units) {
  int counts[2][2] = {};  // by team and gender
  for (const ZoneUnit& unit : units)
    if (const int gender = TBL::CARDDATA_TABLE::FindById(unit.slot.card.id)->Gender; gender == 1 || gender == 2)
      ++counts[unit.team == BattleTeamType::Blue][gender - 1];
  SendToAll<S2C_Battle_Zone_Character_GenderInfo>(counts[0][0], counts[0][1], counts[1][0], counts[1][1]);
}

void BattleZone::PrepareFight(List<ZoneUnit> units) {
  SendGenderCounts(units);
  units.insert(units.begin(), monsters_.begin(), monsters_.end());
  fight_.emplace(std::move(units), players, board_layout, /*is_blue_first=*/round_ % 2 == 0);
  std::vector<Record<CharacterInfo>> players_units;
  for (const ZoneUnit& unit : fight_->units)
    if (unit.uaid) players_units.push_back(ToRecord(unit));
  SendToAll<S2C_Battle_Zone_Create_Character>(players_units);
  fight_began_at_ = Never;
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_CharacterLoad_Complete&) {
  wait_.SetReady(player, Awaited::FightBannerShown);
}

void BattleZone::SendNextEvent() {
  const ZoneUnit* fallen = nullptr;
  const Packet event = fight_->TakeNextEvent(fallen);
  if (fallen) {
    SendAndRewardDeath(*fallen, event);
  } else {
    SendToAll(event);
  }
}

// Returns the player who is rewarded for the death of a monster: the owner of the last unit that hit it. If no unit has
// hit the monster, returns the player who has set traps. If both players have set traps, or neither has, returns the
// player on whose half of the board the monster stands.
ZonePlayer& BattleZone::KillerOf(const ZoneUnit& monster) {
  if (const ZoneUnit* const attacker = fight_->Find(monster.last_attacker))
    if (ZonePlayer* const owner = Find(attacker->uaid)) return *owner;
  const bool first_has_traps = !players.front().traps.empty(), last_has_traps = !players.back().traps.empty();
  if (first_has_traps != last_has_traps) return first_has_traps ? players.front() : players.back();
  const bool is_on_first_half = monster.cell < std::ssize(board_.cells) / 2;
  return is_on_first_half ? players.front() : players.back();
}

// The owner of the fallen unit gets soul points. For a monster, the player who has killed it gets them.
void BattleZone::SendAndRewardDeath(const ZoneUnit& fallen, const Packet& event) {
  const bool is_monster = fallen.uaid == 0;
  ZonePlayer& receiver = is_monster ? KillerOf(fallen) : *Find(fallen.uaid);
  const int points = is_monster
                         ? rules_.soul_per_monster + receiver.MasteryValueAsInt(E_MASTERYTYPE::SoulPointMonster_Plus)
                         : rules_.soul_per_lost_unit + receiver.MasteryValueAsInt(E_MASTERYTYPE::SoulPointPerPawn_Plus);
  const auto death = event.Read<S2C_Battle_Zone_Character_Die>();
  SendToAll<S2C_Battle_Zone_Character_Die>({.PlayTime = death->PlayTime(),
      .CharID = death->CharID(),
      .PositionIndex = death->PositionIndex(),
      .SuicideBombing = death->SuicideBombing(),
      .SoulPoint = points,
      .UAID = receiver.uaid});
  if (is_monster) ++receiver.deeds[Deed::KillMonster];
  SetSoulPointsAndCharges(receiver, receiver.soul_points + points, receiver.charges);
}

void BattleZone::EndFight() {
  fight_result_ = fight_->result();
  SendToAll<S2C_Battle_Zone_Battle_End>(fight_->seconds(), id, round_, fight_result_);
  std::vector<Record<WinPoseCharacterInfo>> poses;
  for (const ZoneUnit& unit : fight_->units)
    if (unit.alive) poses.emplace_back(unit.id, unit.cell, PoseOf(unit.team, fight_result_));
  SendToAll<S2C_Battle_Zone_Character_WinPose>(poses);
}

// ---- between the rounds ----

void BattleZone::EndRound(BattleResultType result) {
  state_ = BattleGameState::RoundEnd;
  ApplyRoundResult(result);
}

void BattleZone::ClearBoardsOfClients() {
  SendToAll<S2C_Battle_Zone_Change_State>(state_, round_, 0.f, 0);
  for (ZonePlayer& player : players) player.traps.clear();
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Round_End_Complete&) {
  wait_.SetReady(player, Awaited::ResultShown);
}
// If a player has just returned to the battle, the client may send this message before the server waits for it. Clients
// send the message only once in a round, so `has_cleared_board` stores that it has arrived.
void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Round_Result_Complete&) {
  if (state_ != BattleGameState::RoundEnd) return;
  player.has_cleared_board = true;
  wait_.SetReady(player, Awaited::BoardCleared);
}

void BattleZone::RewardRound(const List<int>& round_ids) {
  const int gold = TBL::BATTLEROUNDDATA_TABLE::FindById(round_ids[round_ - 1])->RewardAmount;
  for (ZonePlayer& player : players)
    if (!player.is_out) {
      player.gold += gold;
      ++player.rounds_won;
    }
  SendToAll<S2C_Battle_Zone_RewardBattleRound>(std::vector{ToRecord(Item{Id(UserItemType::Gold), gold})});
}

void BattleZone::End(BattleTeamType winning_team) {
  if (IsOver()) return;
  winner = winning_team;
  state_ = BattleGameState::Result;
  wait_.Cancel();
  board_.accepts_moves = false;
  for (ZonePlayer& player : players) CreditAndSendResult(player);
}

Packet BattleZone::ResultFor(const ZonePlayer& player) const {
  const bool is_victory = winner == player.team;
  const Winnings& winnings = player.winnings;
  return Build<S2C_Battle_Zone_Battle_Result>({.BattleWin = is_victory,
      .RewardItems = ToRecords(winnings.items),
      .TotalPlayTime = static_cast<int>(schedule_.now - started_at),
      .TotalUseCardCount = player.used_card_count,
      .StChangedQuestInfoList = winnings.quests,
      .NClearedMazeID = is_victory && IsMaze(type) ? map : 0,
      .NMaxCoopRound = winnings.best_coop_round,
      .NPerfectCount = player.perfect_round_count,
      .NCoopRewardCount = winnings.exchangeable_coop_rounds});
}

}  // namespace backend
