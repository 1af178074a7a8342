#include "backend/game/matchmaker.h"

#include <algorithm>

#include "backend/game/battle_rewards.h"
#include "backend/game/coop_zone.h"
#include "backend/game/duel_zone.h"
#include "backend/game/event_modes.h"
#include "backend/game/game_data.h"
#include "backend/game/maze_zone.h"
#include "backend/game/rewards.h"
#include "engine/random.h"
#include "protocol/account_generated.h"
#include "tables/battle_tables.h"
#include "tables/card_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

constexpr int ClassTooLow = 33;  // result of S2C_Matching_Enter
constexpr int MinDeathMatchClass = 3;

// The ticket that a battle of this type costs. Types that are missing here are free, even if the lobby shows a ticket
// for them.
UserItemType TicketOf(BattleZoneType type) {
  switch (type) {
    case BattleZoneType::PVE: return UserItemType::PVETicket;
    case BattleZoneType::Coop_Friendly:
    case BattleZoneType::Coop_Matching: return UserItemType::CoopTicket;
    case BattleZoneType::AIEventMode: return UserItemType::AIEventModeTicket;
    case BattleZoneType::RandomDeckMode: return UserItemType::RandomDeckModeTicket;
    case BattleZoneType::MirrorMode: return UserItemType::MirrorModeTicket;
    default: return UserItemType::None;
  }
}
Ticket* FindTicket(Account& account, int id) {
  const auto ticket = std::ranges::find(account.tickets, id, &Ticket::id);
  return ticket == account.tickets.end() ? nullptr : &*ticket;
}
Ticket* FindTicket(Account& account, BattleZoneType type) { return FindTicket(account, Id(TicketOf(type))); }
bool CanPayFor(Account& account, BattleZoneType type) {
  const Ticket* const ticket = FindTicket(account, type);
  return !ticket || ticket->count > 0;
}
// When the player enters the battle for the first time, takes the ticket that it costs, and returns the account's
// remaining tickets of this type. Returns null if the battle is free, or if the player has entered it before.
const Ticket* TakeTicketAtFirstEntry(Account& account, BattleZoneType type, ZonePlayer& player) {
  if (std::exchange(player.has_entered, true)) return nullptr;
  Ticket* const ticket = FindTicket(account, type);
  if (ticket && ticket->count > 0) {
    --ticket->count;
    account.feats.spent_ticket = ticket->id;
  }
  return ticket;
}

int DuelMap(int player_class) {
  const auto& maps = TBL::PVPMAPDATA_TABLE::RowsRef();
  int map = maps.at(0)->MapID;
  for (const auto& row : maps)
    if (row->ClassLv <= player_class) map = row->MapID;
  return map;
}
int CoopMap(int player_class) {
  const auto& maps = TBL::COOPMAPDATA_TABLE::RowsRef();
  if (player_class <= 3) return maps[0]->CoopMapID;
  return maps[player_class <= 6 ? 1 : 2]->CoopMapID;
}

List<ZoneCard> RandomDeck() {
  constexpr int DeckSize = 8, MinCharacters = 5, CardLevel = 6;
  List<int> ids;
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef())
    if (card->OnOff && card->CardType != E_CARDTYPE::Monster) ids.push_back(card->CardID);
  List<ZoneCard> deck;
  while (deck.size() < DeckSize) {
    const int id = ids[engine::Random::Range(0, static_cast<int>(ids.size()))];
    const bool is_character = TBL::CARDDATA_TABLE::FindById(id)->CardType == E_CARDTYPE::Character;
    if ((is_character || deck.size() >= MinCharacters) && !std::ranges::count(deck, id, &ZoneCard::id))
      deck.push_back({id, 1, CardLevel});
  }
  return deck;
}

// Whether the stage belongs to the current theme of the player's maze, and the player has won all earlier stages.
bool CanPlayStage(const Account& account, int stage) {
  const auto clear = std::ranges::find(account.mazes, account.maze_theme, &MazeClear::theme);
  // The id of a theme is one less than the id of its first stage. So the theme's id is used as the highest won stage if
  // the player has won none.
  const int highest_won_stage = clear == account.mazes.end() ? account.maze_theme : clear->highest_stage;
  return TBL::MAZEMAPDATA_TABLE::FindById(stage) && TBL::MazeTheme(stage) == account.maze_theme &&
         stage <= highest_won_stage + 1;
}

}  // namespace

// Battles can't continue after a restart of the server. So players get back their tickets for undecided battles.
Matchmaker::Matchmaker(AccountStore& accounts, Schedule& schedule, Delivery delivery)
    : accounts_(accounts), schedule_(schedule), delivery_(std::move(delivery)) {
  for (const auto& account : accounts_.All()) {
    Ticket* const ticket = account->feats.spent_ticket ? FindTicket(*account, account->feats.spent_ticket) : nullptr;
    if (!ticket) continue;
    accounts_.BeginChange(*account);
    account->feats.spent_ticket = 0;
    ++ticket->count;
  }
  accounts_.Commit();
}

// ---- waiting ----

void Matchmaker::Handle(Account& account, const C2S_Matching_Enter& request) {
  const int uaid = account.uaid;
  const int room = request.NID();
  // The request contains an int, but Type is a signed byte, which holds only numbers up to 127.
  const Type type = request.Type() > 0 && request.Type() < 128 ? static_cast<Type>(request.Type()) : Type::None;
  const auto answer = [&](int result, int id) { Send<S2C_Matching_Enter>(uaid, result, request.Type(), id); };
  if (!UsesMatchmaker(type) || !CanPayFor(account, type) || !IsOpen(type) || IsAboutToEnterBattle(uaid)) {
    answer(static_cast<int>(SERVER_ERROR::FAILED_MATCHING_WRONG_USER_STATE), 0);
    return;
  }
  if (type == Type::DeathMatchMode && account.player_class < MinDeathMatchClass) {
    answer(ClassTooLow, 0);
    return;
  }
  EndSearchAndGiveUpBattle(uaid);

  if (room) {  // a friend's battle: the number of its room is the friend's search_id
    const auto host = std::ranges::find(waiting_, room, &WaitingPlayer::search_id);
    if (host == waiting_.end() || host->type != type || !IsFriendly(type)) {
      answer(static_cast<int>(SERVER_ERROR::FAILED_MATCHING_CANT_FIND_FRIENDLY_ROOM), 0);
      return;
    }
    const int host_uaid = host->uaid;
    waiting_.erase(host);
    answer(0, room);
    StartBattle(type, {host_uaid, uaid});
    return;
  }
  int id = 0;
  do id = engine::Random::Range(1000, 1000000);
  while (std::ranges::count(waiting_, id, &WaitingPlayer::search_id));
  waiting_.push_back({id, type, uaid, schedule_.now});
  answer(0, id);
  MatchWaitingPlayers();
}

void Matchmaker::Handle(Account& account, const C2S_Matching_Exit& request) {
  const bool was_waiting = std::erase_if(waiting_,
      [&](const WaitingPlayer& player) { return player.uaid == account.uaid && player.search_id == request.NID(); });
  Send<S2C_Matching_Exit>(
      account.uaid, was_waiting ? 0 : static_cast<int>(SERVER_ERROR::FAILED_MATCHING_WRONG_USER_STATE));
}

bool Matchmaker::IsOpen(Type type) const {
  const auto is_running = [this](EventModeType event) {
    return bool(events.FindRunning(event, static_cast<std::int64_t>(schedule_.now)));
  };
  switch (type) {
    case Type::RandomDeckMode: return is_running(EventModeType::RandomDeckMode);
    case Type::MirrorMode: return is_running(EventModeType::MirrorMode);
    case Type::DeathMatchMode: return is_running(EventModeType::DeathMatchMode);
    default: return true;
  }
}

double Matchmaker::MaxWait(const WaitingPlayer& player) const {
  const auto row = TBL::CLASSDATA_TABLE::FindById(accounts_.Find(player.uaid)->player_class);
  return IsCoop(player.type) ? row->CoopMatching : row->PVPAIMatching;
}

bool Matchmaker::CanBeMatched(const WaitingPlayer& first, const WaitingPlayer& second) const {
  if (first.type != second.type || IsFriendly(first.type)) return false;
  if (!IsCoop(first.type) && (recently_duelled_.contains(first.uaid) || recently_duelled_.contains(second.uaid)))
    return false;
  const auto first_account = accounts_.Find(first.uaid), second_account = accounts_.Find(second.uaid);
  const auto row = TBL::CLASSDATA_TABLE::FindById(first_account->player_class);
  const int max_difference_per_second = IsCoop(first.type) ? row->CoopRatingSearch : row->PVPRatingSearch;
  constexpr int Trophy = Id(UserItemType::Trophy);
  const int difference = std::abs(first_account->Count(Trophy) - second_account->Count(Trophy));
  // The allowed difference in trophies grows with the longer of the two waiting times.
  const double seconds_waited = schedule_.now - std::min(first.since, second.since);
  return difference <= max_difference_per_second * (1 + seconds_waited);
}

void Matchmaker::EndSearchesForClosedEvents() {
  std::erase_if(waiting_, [this](const WaitingPlayer& player) {
    if (IsOpen(player.type)) return false;
    Send<S2C_Matching_Exit>(player.uaid, 0);  // the event has ended during the search
    return true;
  });
}

void Matchmaker::StartPossibleBattles() {
  for (auto player = waiting_.begin(); player != waiting_.end();) {
    const auto other = std::find_if(std::next(player), waiting_.end(),
        [&](const WaitingPlayer& candidate) { return CanBeMatched(*player, candidate); });
    const bool is_paired = other != waiting_.end();
    const bool gets_computer = !IsFriendly(player->type) && schedule_.now >= player->since + MaxWait(*player);
    if (!is_paired && !gets_computer) {
      ++player;
      continue;
    }
    const Type type = player->type;
    const List<int> uaids = is_paired ? List<int>{player->uaid, other->uaid} : List<int>{player->uaid};
    if (is_paired) waiting_.erase(other);
    player = waiting_.erase(player);
    StartBattle(type, uaids);
  }
}

void Matchmaker::MatchWaitingPlayers() {
  EndSearchesForClosedEvents();
  StartPossibleBattles();
  const auto can_be_matched_later = [](const WaitingPlayer& player) { return !IsFriendly(player.type); };
  if (is_matching_scheduled_ || std::ranges::none_of(waiting_, can_be_matched_later)) return;
  is_matching_scheduled_ = true;
  schedule_.After(1, {this, [this] {
    is_matching_scheduled_ = false;
    MatchWaitingPlayers();
  }});
}

void Matchmaker::BlockDuelsBetweenPeople(const List<int>& uaids) {
  constexpr double MinSecondsBetweenDuels = 120;
  recently_duelled_.insert(uaids.begin(), uaids.end());
  schedule_.After(MinSecondsBetweenDuels, {this, [this, uaids] {
    for (const int uaid : uaids) recently_duelled_.erase(uaid);
  }});
}

void Matchmaker::MatchWithComputers() {
  for (const WaitingPlayer& player : std::exchange(waiting_, {})) StartBattle(player.type, {player.uaid});
}

// ---- battles ----

// Starts a battle for one or two players. A single player gets a computer as opponent or partner.
void Matchmaker::StartBattle(Type type, const List<int>& uaids) {
  List<ZonePlayer> players;
  for (const int uaid : uaids) players.push_back(PlayerOf(*accounts_.Find(uaid)));
  const bool with_computer = players.size() == 1;
  if (with_computer) players.push_back(ComputerSimilarTo(players[0], accounts_.Find(uaids[0])->feats.history));
  const bool is_mirror = type == Type::MirrorMode;
  if (is_mirror || type == Type::RandomDeckMode) {
    for (ZonePlayer& player : players) player.deck = RandomDeck();
    if (is_mirror) {
      players[1].deck = players[0].deck;
      players[0].masteries = players[1].masteries = {};
    }
  }
  const int lower_class = std::min(players[0].player_class, players[1].player_class);
  for (size_t i = 0; i < uaids.size(); ++i)
    Send<S2C_Matching_Complete>(uaids[i], 0, players[1 - i].name, 0, with_computer);
  if (IsCoop(type)) {
    const int map = CoopMap(lower_class);
    const int board_layout = TBL::COOPMAPDATA_TABLE::FindById(map)->CoopThemeID;
    OpenZone(std::make_unique<CoopZone>(++last_zone_id_, type, map, board_layout, players, schedule_, *this));
  } else {
    if (!with_computer && !IsFriendly(type)) BlockDuelsBetweenPeople(uaids);
    const int map = DuelMap(lower_class);  // also the id of the board layout
    OpenZone(std::make_unique<DuelZone>(++last_zone_id_, type, map, map, players, schedule_, *this));
  }
}

void Matchmaker::OpenZone(std::unique_ptr<BattleZone> zone) {
  for (const ZonePlayer& player : zone->players)
    if (!player.IsComputer()) Send<S2C_Battle_Zone_Create>(player.uaid, 0, zone->id, zone->type, zone->key);
  zones_.push_back(std::move(zone));
  zones_.back()->Open();
}

// Starts a stage of the maze, or a level of a trial (AIEventMode). The player must have won all earlier stages or
// levels.
void Matchmaker::Handle(Account& account, const C2S_Battle_Zone_Create& request) {
  const Type type = request.ZoneType();
  const int id = request.MazeID();
  const auto refuse = [&] {
    Send<S2C_Battle_Zone_Create>(account.uaid, static_cast<int>(SERVER_ERROR::FAILED_CREATE_BATTLE_ZONE), 0, type, 0);
  };
  if (!CanPayFor(account, type) || IsAboutToEnterBattle(account.uaid)) {
    refuse();
    return;
  }
  if (type == Type::PVE) {
    if (!CanPlayStage(account, id)) {
      refuse();
      return;
    }
    EndSearchAndGiveUpBattle(account.uaid);
    OpenZone(std::make_unique<MazeZone>(++last_zone_id_, id, PlayerOf(account), schedule_, *this));
    return;
  }
  const auto event = events.FindRunning(EventModeType::AIEventMode, static_cast<std::int64_t>(schedule_.now));
  const auto level = event ? NextTrialLevel(account, event->EventModeID) : nullptr;
  if (type != Type::AIEventMode || !level || level->EventAI_ID != id) {
    refuse();
    return;
  }
  EndSearchAndGiveUpBattle(account.uaid);
  List<ZonePlayer> players{PlayerOf(account), ComputerOf(*level)};
  players[1].powers = level->EventAIBuffID;
  OpenZone(std::make_unique<DuelZone>(
      ++last_zone_id_, type, level->EventAI_Map, level->EventAI_Map, players, schedule_, *this));
}

void Matchmaker::Handle(Account& account, const C2S_Battle_Zone_Get_Room_Info& request) {
  for (const auto& zone : zones_)
    if (zone->key == request.KeyNumber()) {
      Send<S2C_Battle_Zone_Get_Room_Info>(account.uaid, 0, zone->id, zone->map, zone->key);
      return;
    }
  Send<S2C_Battle_Zone_Get_Room_Info>(account.uaid, static_cast<int>(SERVER_ERROR::FAILED_ENTER_NO_ROOM), 0, 0, 0);
}

void Matchmaker::Handle(Account& account, const C2S_Battle_Zone_Enter& request) {
  BattleZone* const zone = ZoneOf(account.uaid);
  const bool found = zone && zone->id == request.UniqueMapID();
  if (!found || zone->key != request.KeyNumber()) {
    const auto error = found ? SERVER_ERROR::FAILED_ENTER_WRONG_KEYNUMBER : SERVER_ERROR::FAILED_ENTER_NO_ROOM;
    Send<S2C_Battle_Zone_Enter>(account.uaid, {.Result = static_cast<int>(error)});
    return;
  }
  ZonePlayer& player = *zone->Find(account.uaid);
  const Ticket* const ticket = TakeTicketAtFirstEntry(account, zone->type, player);
  const Packet answer = Build<S2C_Battle_Zone_Enter>({.UniqueMapID = zone->id,
      .BattleMapID = zone->map,
      .ZoneType = zone->type,
      .TeamType = player.team,
      .LocationType = player.location,
      .StTicketInfo = ticket ? Value<TicketInfo>(ToRecord(*ticket)) : nullptr,
      .UserInfo = ToRecords(zone->players)});
  Deliver(account.uaid, answer);
  zone->BeginLoading(player);
}

// ---- returning to a battle, and leaving it ----

void Matchmaker::Handle(Account& account, const C2S_Battle_Zone_ReEnter& request) {
  BattleZone* const zone = ZoneOf(account.uaid);
  if (!zone || zone->id != request.UniqueMapID() || zone->Find(account.uaid)->is_out) {
    Send<S2C_Battle_Zone_ReEnter>(account.uaid, {.Result = static_cast<int>(SERVER_ERROR::FAILED_ENTER_NO_ROOM)});
    return;
  }
  ZonePlayer& player = *zone->Find(account.uaid);
  // If the connection was lost before the client entered the battle, the player pays the ticket only now.
  if (TakeTicketAtFirstEntry(account, zone->type, player))
    Send<S2C_User_Ticket_Update>(account.uaid, ToRecords(account.tickets));
  const Packet answer = Build<S2C_Battle_Zone_ReEnter>({.UniqueMapID = zone->id,
      .BattleMapID = zone->map,
      .ZoneType = zone->type,
      .TeamType = player.team,
      .LocationType = player.location,
      .UserInfo = ToRecords(zone->players)});
  Deliver(account.uaid, answer);
  zone->BeginLoading(player);
}

void Matchmaker::Handle(Account& account, const C2S_User_Battle_ReEnter& request) {
  if (!request.Reenter()) EndSearchAndGiveUpBattle(account.uaid);
}

int Matchmaker::UnfinishedBattleId(int uaid) {
  BattleZone* const zone = ZoneOf(uaid);
  return zone && !zone->Find(uaid)->is_out ? zone->id : 0;
}

void Matchmaker::OnSignIn(int uaid) {
  if (BattleZone* const zone = ZoneOf(uaid)) zone->Find(uaid)->place = ZonePlayer::Place::Lobby;
}

void Matchmaker::Leave(int uaid) {
  std::erase_if(waiting_, [uaid](const WaitingPlayer& player) { return player.uaid == uaid; });
  if (BattleZone* const zone = ZoneOf(uaid)) zone->Leave(*zone->Find(uaid));
  RemoveAbandonedZones();
}

void Matchmaker::EndSearchAndGiveUpBattle(int uaid) {
  if (BattleZone* const zone = ZoneOf(uaid)) {
    ZonePlayer& player = *zone->Find(uaid);
    zone->GiveUp(player);
    zone->SendLaterMessages(player);
  }
  Leave(uaid);
}

void Matchmaker::RemoveAbandonedZones() {
  std::erase_if(zones_, [](const auto& zone) { return zone->HaveAllLeftForGood(); });
}

// Returns the player's current battle, or null if there is none. A battle that is over still counts while the player
// looks at its result.
BattleZone* Matchmaker::ZoneOf(int uaid) {
  for (const auto& zone : zones_)
    if (const ZonePlayer* const player = zone->Find(uaid); player && !player->HasLeftForGood()) return zone.get();
  return nullptr;
}

bool Matchmaker::IsAboutToEnterBattle(int uaid) {
  BattleZone* const zone = ZoneOf(uaid);
  if (!zone) return false;
  const ZonePlayer& player = *zone->Find(uaid);
  return !zone->round() && !player.is_ready && !player.has_entered;
}

void Matchmaker::CreditCoopRounds(ZonePlayer& player) {
  const auto account = accounts_.Find(player.uaid);
  if (!account) return;
  accounts_.BeginChange(*account);
  const int new_rounds = player.rounds_won - player.credited_rounds;
  player.credited_rounds = player.rounds_won;
  Feats& feats = account->feats;
  feats.best_coop_round = std::max(feats.best_coop_round, player.rounds_won);
  feats.exchangeable_coop_rounds =
      std::min(feats.exchangeable_coop_rounds + new_rounds, GameConstant("MaxCoopTotalClearRound")->IntValue);
}

Winnings Matchmaker::Credit(BattleZone& zone, const ZonePlayer& player) {
  const auto account = accounts_.Find(player.uaid);
  if (!account) return {};  // the account was deleted meanwhile
  accounts_.BeginChange(*account);
  // Players pay the ticket when they enter the battle. A player who has never entered it can still win, for example
  // because the opponent has given up. Such a player pays now.
  const bool has_won = player.rounds_won > 0 || zone.winner == player.team;
  if (has_won) TakeTicketAtFirstEntry(*account, zone.type, *zone.Find(player.uaid));
  account->feats.spent_ticket = 0;
  Winnings winnings = CreditBattle(*account, zone, player, events, static_cast<std::int64_t>(schedule_.now));
  // `build_progress_messages` uses the account, but may be called after the account was deleted from `accounts_`. The
  // lambda around this function holds a shared pointer to the account, which keeps the account in memory.
  if (winnings.build_progress_messages)
    winnings.build_progress_messages = [account, build = std::move(winnings.build_progress_messages)] {
      List<Packet> messages = build();
      // The battle can have changed the tickets, and so can a gift that came while the player looked at the result.
      messages.push_back(Build<S2C_User_Ticket_Update>(ToRecords(account->tickets)));
      return messages;
    };
  return winnings;
}

}  // namespace backend
