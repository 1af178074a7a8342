#include "backend/game/battle_zone.h"

#include <algorithm>

#include "backend/game/account_store.h"
#include "backend/game/computer_opponent.h"
#include "backend/game/rewards.h"
#include "protocol/login_generated.h"
#include "tables/battle_tables.h"
#include "tables/card_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

// Seconds after which the battle goes on, even if clients have not reported that they are ready.
constexpr double DrawTimeout = 15, BannerTimeout = 10, ResultTimeout = 30, ClearingTimeout = 5;
constexpr double MaxCardDelay = 3;  // seconds that the last cards of a slow connection may be late

BattleResultPoseType PoseOf(BattleTeamType team, BattleResultType result) {
  if (result == BattleResultType::Draw) return BattleResultPoseType::Draw;
  return static_cast<int>(team) == static_cast<int>(result) ? BattleResultPoseType::Win : BattleResultPoseType::Lose;
}

}  // namespace

BattleZone::BattleZone(
    int id, BattleZoneType type, int map, int scene, List<ZonePlayer> all, Schedule& schedule, ZoneHost& host)
    : id(id),
      key(RandomNumber()),
      type(type),
      map(map),
      scene(scene),
      created_at(static_cast<std::int64_t>(schedule.now)),
      players(std::move(all)),
      schedule_(schedule),
      host_(host),
      columns_(TBL::BATTLEMAPCOMMONDATA_TABLE::FindById(scene)->ColumnCount) {
  const auto row = TBL::BATTLEMAPCOMMONDATA_TABLE::FindById(scene);
  const int cells = row->RowCount * row->ColumnCount;
  board_.cells.resize(static_cast<size_t>(cells));
  board_.shared = IsCoop(type);
  for (ZonePlayer& player : players) {
    const bool south = &player == players.data();
    player.location = south ? BattleLocationType::South : BattleLocationType::North;
    player.team = south || IsCoop(type) ? BattleTeamType::Red : BattleTeamType::Blue;
    player.first_cell = south ? 0 : cells - row->BattleSlotCount;
    player.end_cell = player.first_cell + row->BattleSlotCount;
    player.max_life = player.life = ZonePlayer::Life + player.MasteryPoints(E_MASTERYTYPE::Life_Plus);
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

void BattleZone::SendAll(const Packet& message) {
  for (const ZonePlayer& player : players)
    if (player.present && !player.finished) host_.Deliver(player.uaid, message);
}

// ---- what the battle waits for ----

void BattleZone::Await(Step step, double seconds, std::function<void()> then) {
  step_ = step;
  then_ = std::move(then);
  step_ends_ = schedule_.now + seconds;
  for (ZonePlayer& player : players) player.is_ready = !IsNeeded(player);
  schedule_.After(seconds, {this, [this, wait = ++wait_number_] {
    if (wait == wait_number_) Continue();
  }});
  ContinueIfAllReady();
}

void BattleZone::SetReady(ZonePlayer& player, Step step) {
  if (step != step_) return;
  player.is_ready = true;
  ContinueIfAllReady();
}

void BattleZone::ContinueIfAllReady() {
  if (step_ != Step::Time && std::ranges::all_of(players, &ZonePlayer::is_ready)) Continue();
}

void BattleZone::Continue() {
  ++wait_number_;
  step_ = Step::Time;
  const auto then = std::exchange(then_, nullptr);
  if (!then) return;
  bool done = false;
  engine::Guarded([&] {
    then();
    done = true;
  });
  if (!done) End(BattleTeamType::None);  // players should not wait for a battle that can't go on
}

// ---- drawing and placing cards ----

void BattleZone::StartRound() {
  rules_ = RulesOf(type, round_);
  state_ = BattleGameState::Wait;
  board_.open = true;
  if (IsCoop(type)) board_.max_units = std::clamp((round_ + 2) / 3, 1, 5);
  monsters_ = CreateMonsters();
  for (ZonePlayer& player : players) {
    player.draw_shown = player.board_cleared = false;
    player.utilities.clear();
    SetSoul(
        player, player.soul + rules_.soul + player.MasteryPoints(E_MASTERYTYPE::BaseSoulPoint_Plus), player.charges);
  }
  SendAll<S2C_Battle_Zone_Change_State>(state_, round_, rules_.setup_time, 0);

  std::vector<std::vector<Record<RandomCardDeckInfo>>> draws;
  for (ZonePlayer& player : players) draws.push_back(Draw(player));
  UpdateShownHands();
  for (size_t i = 0; i < players.size(); ++i)
    Send<S2C_Battle_Zone_Random_CardDeck>(players[i], players[i].uaid, ShownCardsOfOther(players[i]), draws[i]);
  Await(Step::Draw, DrawTimeout, [this] { StartPlacing(); });
}

// Opens the board for a player whose client has shown the drawn cards.
void BattleZone::OpenBoard(const ZonePlayer& player) {
  Send<S2C_Battle_Zone_DrawCard_Effect_Complete>(player, 0);
  if (!monsters_.empty()) Send<S2C_Battle_Zone_Create_Character>(player, ToRecords(monsters_));
}

void BattleZone::StartPlacing() {
  for (ZonePlayer& player : players) {
    player.lag = 0;
    if (player.draw_shown) OpenBoard(player);
  }
  if (IsCoop(type))  // the player sees the partner's cards, so a computer places them now
    for (ZonePlayer& player : players)
      if (player.IsRunByServer()) ComputerOpponent(*this, player).Move();
  AwaitPlacing(rules_.setup_time);
}

void BattleZone::AwaitPlacing(double seconds) {
  placing_seconds_left_ = seconds;
  Await(Step::Placing, is_paused_ ? Never : seconds, [this] { AwaitLastCards(); });
}

// On a slow connection, the player's countdown began later than the server's, so the last moves may still come.
void BattleZone::AwaitLastCards() {
  double lag = 0;
  for (const ZonePlayer& player : players)
    if (!player.is_ready) lag = std::max(lag, player.lag);
  if (lag == 0) {
    StartFight();
    return;
  }
  Await(Step::Placing, std::min(2 * lag, MaxCardDelay), [this] { StartFight(); });
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Time_Sync& request) {
  player.lag = std::max(player.lag, request.Latency() / 1000.);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_DrawCard_Effect_Complete&) {
  if (state_ != BattleGameState::Wait || std::exchange(player.draw_shown, true)) return;
  if (step_ == Step::Placing) {
    OpenBoard(player);
    return;
  }
  SetReady(player, Step::Draw);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Skip_Waittime& request) {
  if (step_ != Step::Placing || !player.draw_shown) {
    Send<S2C_Battle_Zone_Skip_Waittime>(player, 1, player.uaid, false);
    return;
  }
  player.is_ready = request.WantSkip();
  SendAll<S2C_Battle_Zone_Skip_Waittime>(0, player.uaid, player.is_ready);
  ContinueIfAllReady();
}

// ---- the fight ----

void BattleZone::StartFight() {
  if (!IsCoop(type))
    for (ZonePlayer& player : players)
      if (player.IsRunByServer()) ComputerOpponent(*this, player).Move();
  state_ = BattleGameState::Play;
  board_.open = false;
  List<ZoneUnit> units;
  for (const ZonePlayer& player : players)
    for (int cell = player.first_cell; cell < player.end_cell; ++cell)
      if (const ZoneSlot& slot = board_.cells[cell]; slot.card.id) {
        units.push_back(UnitOf(player, cell, slot));
        units.back().id = NextUnitId();
      }
  for (const ZoneUnit& unit : units)
    Find(unit.uaid)->classes.insert(TBL::CARDDATA_TABLE::FindById(unit.slot.card.id)->CardClassType);
  for (ZoneSlot& slot : board_.cells) slot.supports.clear();  // supports last for one fight
  last_board_ = board_;

  UpdateShownHands();
  for (const ZonePlayer& player : players)
    Send<S2C_Battle_Zone_Change_State>(player, state_, round_, 0.f, ShownCardsOfOther(player));
  if (const auto traps = Traps(); !traps.empty()) SendAll<S2C_Battle_Zone_Create_BattleTrap>(traps);
  RunFight(std::move(units));
}

// Returns ids from 1 to 127, since messages about poses have a signed byte for them. The next round gets other ids,
// because late messages may still refer to units of the last one.
int BattleZone::NextUnitId() {
  constexpr int MaxId = 127;
  last_unit_ = last_unit_ % MaxId + 1;
  return last_unit_;
}

std::vector<Record<BattleTrapInfo>> BattleZone::Traps() const {
  std::vector<Record<BattleTrapInfo>> traps;
  for (const ZonePlayer& player : players)
    for (const ZoneTrap& trap : player.traps)
      traps.emplace_back(
          trap.id, trap.card.id, trap.card.grade, trap.card.level, trap.cell, player.team, BattleTrapStateType::Wait);
  return traps;
}

// Sends the number of men and women in both teams. Must come before the units, since some keepsakes depend on it.
void BattleZone::SendGenderCounts(const List<ZoneUnit>& units) {
  int people[2][2] = {};  // by team and gender
  for (const ZoneUnit& unit : units)
    if (const int gender = TBL::CARDDATA_TABLE::FindById(unit.slot.card.id)->Gender; gender == 1 || gender == 2)
      ++people[unit.team == BattleTeamType::Blue][gender - 1];
  SendAll<S2C_Battle_Zone_Character_GenderInfo>(people[0][0], people[0][1], people[1][0], people[1][1]);
}

void BattleZone::RunFight(List<ZoneUnit> units) {
  SendGenderCounts(units);
  units.insert(units.begin(), monsters_.begin(), monsters_.end());
  fight_.emplace(std::move(units), players, scene, round_ % 2 == 0);
  std::vector<Record<CharacterInfo>> players_units;
  for (const ZoneUnit& unit : fight_->units)
    if (unit.uaid) players_units.push_back(ToRecord(unit));
  SendAll<S2C_Battle_Zone_Create_Character>(players_units);
  fight_began_ = Never;
  // Without units of players, clients show no banner, and don't report its end either.
  constexpr double EmptyBoardSeconds = 1;
  Await(Step::Fight, players_units.empty() ? EmptyBoardSeconds : BannerTimeout, [this] {
    fight_began_ = schedule_.now;
    SendAll<S2C_Battle_Zone_Battle_Start>(0.f, id, round_);
    SendDueEvents();
  });
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_CharacterLoad_Complete&) {
  SetReady(player, Step::Fight);
}

// Sends the events that are due by now, and waits for the next one.
void BattleZone::SendDueEvents() {
  for (auto next = fight_->next_time(); next; next = fight_->next_time()) {
    const double wait = fight_began_ + *next - schedule_.now;
    if (wait > 0) {
      Await(Step::Time, wait, [this] { SendDueEvents(); });
      return;
    }
    const ZoneUnit* fallen = nullptr;
    const Packet event = fight_->TakeNextEvent(fallen);
    if (fallen) {
      SendDeath(*fallen, event);
    } else {
      SendAll(event);
    }
  }
  if (const double wait = fight_began_ + fight_->seconds() - schedule_.now; wait > 0) {
    Await(Step::Time, wait, [this] { EndFight(); });
    return;
  }
  EndFight();
}

// The death of a unit gives soul points to its owner; that of a monster, to the player whose unit has killed it.
void BattleZone::SendDeath(const ZoneUnit& fallen, const Packet& event) {
  const ZoneUnit* const killer = fight_->Find(fallen.last_attacker);
  ZonePlayer* const receiver = Find(fallen.uaid ? fallen.uaid : killer ? killer->uaid : 0);
  const int points = !receiver ? 0
                     : fallen.uaid
                         ? rules_.soul_per_unit + receiver->MasteryPoints(E_MASTERYTYPE::SoulPointPerPawn_Plus)
                         : rules_.soul_per_monster + receiver->MasteryPoints(E_MASTERYTYPE::SoulPointMonster_Plus);
  const auto death = event.Read<S2C_Battle_Zone_Character_Die>();
  SendAll<S2C_Battle_Zone_Character_Die>(death->PlayTime(), death->CharID(), death->PositionIndex(),
      death->SuicideBombing(), points, receiver ? receiver->uaid : 0);
  if (!receiver) return;
  if (!fallen.uaid) ++receiver->deeds[Deed::KillMonster];
  SetSoul(*receiver, receiver->soul + points, receiver->charges);
}

void BattleZone::EndFight() {
  const BattleResultType result = fight_->result();
  SendAll<S2C_Battle_Zone_Battle_End>(fight_->seconds(), id, round_, result);
  std::vector<Record<WinPoseCharacterInfo>> poses;
  for (const ZoneUnit& unit : fight_->units)
    if (unit.alive) poses.emplace_back(unit.id, unit.cell, PoseOf(unit.team, result));
  SendAll<S2C_Battle_Zone_Character_WinPose>(poses);
  EndRound(result);
}

// ---- between the rounds ----

void BattleZone::EndRound(BattleResultType result) {
  state_ = BattleGameState::RoundEnd;
  ApplyRoundResult(result);
  Await(Step::Result, ResultTimeout, [this] {
    if (const double loss = LossAnimationSeconds(); loss > 0) {
      Await(Step::Time, loss, [this] { ClearBoard(); });
      return;
    }
    ClearBoard();
  });
}

void BattleZone::ClearBoard() {
  SendAll<S2C_Battle_Zone_Change_State>(state_, round_, 0.f, 0);
  for (ZonePlayer& player : players) player.traps.clear();
  Await(Step::Clearing, ClearingTimeout, [this] { CloseRound(); });
  for (ZonePlayer& player : players)
    if (player.board_cleared) SetReady(player, Step::Clearing);
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Round_End_Complete&) {
  SetReady(player, Step::Result);
}
// A client that returns after the end of a round sends this only once, maybe before the battle waits for it.
void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Round_Result_Complete&) {
  if (state_ != BattleGameState::RoundEnd) return;
  player.board_cleared = true;
  SetReady(player, Step::Clearing);
}

void BattleZone::RewardRound(const List<int>& round_data) {
  const int gold = TBL::BATTLEROUNDDATA_TABLE::FindById(round_data[round_ - 1])->RewardAmount;
  for (ZonePlayer& player : players)
    if (!player.finished) {
      player.gold += gold;
      ++player.rounds_won;
    }
  SendAll<S2C_Battle_Zone_RewardBattleRound>(std::vector{ToRecord(Item{Id(UserItemType::Gold), gold})});
}

void BattleZone::CloseRound() {
  if (const auto team = AdvanceRound()) {
    End(*team);
    return;
  }
  StartRound();
}

void BattleZone::End(BattleTeamType winning_team) {
  if (IsOver()) return;
  winner = winning_team;
  state_ = BattleGameState::Result;
  ++wait_number_;
  step_ = Step::Time;
  then_ = nullptr;
  board_.open = false;
  for (ZonePlayer& player : players) Finish(player);
}

void BattleZone::SendResult(const ZonePlayer& player, const Winnings& won) {
  const bool victory = winner == player.team;
  Send<S2C_Battle_Zone_Battle_Result>(player, victory, ToRecords(won.items),
      static_cast<int>(schedule_.now - started_at), player.used_cards, nullptr, won.quests,
      victory && IsMaze(type) ? map : 0, won.best_coop_round, player.perfect, nullptr, won.coop_rounds);
}

}  // namespace backend
