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

// The ticket that a battle costs. All other battles are free, even if the lobby shows a ticket for them.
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
bool HasTicket(Account& account, BattleZoneType type) {
  const Ticket* const ticket = FindTicket(account, type);
  return !ticket || ticket->count > 0;
}
// Takes the ticket of a player who enters the battle for the first time. Returns null if no ticket is due.
const Ticket* TakeTicket(Account& account, BattleZoneType type, ZonePlayer& player) {
  Ticket* const ticket = std::exchange(player.entered, true) ? nullptr : FindTicket(account, type);
  if (ticket && ticket->count > 0) {
    --ticket->count;
    account.feats.ticket = ticket->id;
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
  return maps[player_class <= 3 ? 0 : player_class <= 6 ? 1 : 2]->CoopMapID;
}

// Eight random cards, at least five of them characters.
List<ZoneCard> RandomDeck() {
  constexpr int Cards = 8, Characters = 5, Level = 6;
  List<int> ids;
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef())
    if (card->OnOff && card->CardType != E_CARDTYPE::Monster) ids.push_back(card->CardID);
  List<ZoneCard> deck;
  while (deck.size() < Cards) {
    const int id = ids[engine::Random::Range(0, static_cast<int>(ids.size()))];
    const bool is_character = TBL::CARDDATA_TABLE::FindById(id)->CardType == E_CARDTYPE::Character;
    if ((is_character || deck.size() >= Characters) && !std::ranges::count(deck, id, &ZoneCard::id))
      deck.push_back({id, 1, Level});
  }
  return deck;
}

}  // namespace

// Battles end when the server ends. Players who were in a battle then get their ticket back at the next start.
Matchmaker::Matchmaker(AccountStore& accounts, Schedule& schedule, Delivery delivery)
    : accounts_(accounts), schedule_(schedule), delivery_(std::move(delivery)) {
  for (const auto& account : accounts_.All()) {
    Ticket* const ticket = account->feats.ticket ? FindTicket(*account, account->feats.ticket) : nullptr;
    if (!ticket) continue;
    accounts_.BeginChange(*account);
    account->feats.ticket = 0;
    ++ticket->count;
  }
  accounts_.Commit();
}

// ---- waiting ----

void Matchmaker::Handle(Account& account, const C2S_Matching_Enter& request) {
  const int uaid = account.uaid, room = request.NID();
  const Type type = request.Type() > 0 && request.Type() < 128 ? static_cast<Type>(request.Type()) : Type::None;
  const auto answer = [&](int result, int id) { Send<S2C_Matching_Enter>(uaid, result, request.Type(), id); };
  if (!UsesMatchmaker(type) || !HasTicket(account, type) || !IsOpen(type)) {
    answer(static_cast<int>(SERVER_ERROR::FAILED_MATCHING_WRONG_USER_STATE), 0);
    return;
  }
  if (type == Type::DeathMatchMode && account.player_class < MinDeathMatchClass) {
    answer(ClassTooLow, 0);
    return;
  }
  Abandon(uaid);

  if (room) {
    const auto host = std::ranges::find(waiting_, room, &WaitingPlayer::id);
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
  while (std::ranges::count(waiting_, id, &WaitingPlayer::id));
  waiting_.push_back({id, type, uaid, schedule_.now});
  answer(0, id);
  MatchWaitingPlayers();
}

void Matchmaker::Handle(Account& account, const C2S_Matching_Exit& request) {
  const bool was_waiting = std::erase_if(
      waiting_, [&](const WaitingPlayer& player) { return player.uaid == account.uaid && player.id == request.NID(); });
  Send<S2C_Matching_Exit>(
      account.uaid, was_waiting ? 0 : static_cast<int>(SERVER_ERROR::FAILED_MATCHING_WRONG_USER_STATE));
}

// The battles of event modes are open while the event runs.
bool Matchmaker::IsOpen(Type type) const {
  const auto runs = [this](EventModeType event) {
    return bool(events.FindRunning(event, static_cast<std::int64_t>(schedule_.now)));
  };
  switch (type) {
    case Type::RandomDeckMode: return runs(EventModeType::RandomDeckMode);
    case Type::MirrorMode: return runs(EventModeType::MirrorMode);
    case Type::DeathMatchMode: return runs(EventModeType::DeathMatchMode);
    default: return true;
  }
}

double Matchmaker::SecondsUntilComputer(const WaitingPlayer& player) const {
  const auto row = TBL::CLASSDATA_TABLE::FindById(accounts_.Find(player.uaid)->player_class);
  return IsCoop(player.type) ? row->CoopMatching : row->PVPAIMatching;
}

// The trophies of the players may differ more with each second that the first of them has waited.
bool Matchmaker::CanBeMatched(const WaitingPlayer& first, const WaitingPlayer& second) const {
  if (first.type != second.type || IsFriendly(first.type)) return false;
  if (!IsCoop(first.type) && (recently_duelled_.contains(first.uaid) || recently_duelled_.contains(second.uaid)))
    return false;
  const auto first_account = accounts_.Find(first.uaid), second_account = accounts_.Find(second.uaid);
  const auto row = TBL::CLASSDATA_TABLE::FindById(first_account->player_class);
  const int difference_per_second = IsCoop(first.type) ? row->CoopRatingSearch : row->PVPRatingSearch;
  constexpr int Trophy = Id(UserItemType::Trophy);
  return std::abs(first_account->Count(Trophy) - second_account->Count(Trophy)) <=
         difference_per_second * (1 + schedule_.now - std::min(first.since, second.since));
}

void Matchmaker::MatchWaitingPlayers() {
  for (auto player = waiting_.begin(); player != waiting_.end();) {
    const auto other = std::find_if(std::next(player), waiting_.end(),
        [&](const WaitingPlayer& candidate) { return CanBeMatched(*player, candidate); });
    const bool paired = other != waiting_.end();
    const bool gets_computer =
        !IsFriendly(player->type) && schedule_.now >= player->since + SecondsUntilComputer(*player);
    if (!paired && !gets_computer) {
      ++player;
      continue;
    }
    const Type type = player->type;
    const List<int> uaids = paired ? List<int>{player->uaid, other->uaid} : List<int>{player->uaid};
    if (paired) waiting_.erase(other);
    player = waiting_.erase(player);
    StartBattle(type, uaids);
  }
  const auto wants_any_opponent = [](const WaitingPlayer& player) { return !IsFriendly(player.type); };
  if (std::ranges::none_of(waiting_, wants_any_opponent) || std::exchange(matching_is_scheduled_, true)) return;
  schedule_.After(1, {this, [this] {
    matching_is_scheduled_ = false;
    MatchWaitingPlayers();
  }});
}

// For some time after the start of a duel, its players get only computers as opponents, which never give up. Otherwise,
// two players could give up in turns, and collect rewards as fast as they can send requests.
void Matchmaker::PreventRematch(const List<int>& uaids) {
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
  if (with_computer) players.push_back(ComputerFor(players[0]));
  const bool mirror = type == Type::MirrorMode;
  if (mirror || type == Type::RandomDeckMode) {
    for (ZonePlayer& player : players) player.deck = RandomDeck();
    if (mirror) {
      players[1].deck = players[0].deck;
      players[0].masteries = players[1].masteries = {};
    }
  }
  const int lower_class = std::min(players[0].player_class, players[1].player_class);
  for (size_t i = 0; i < uaids.size(); ++i)
    Send<S2C_Matching_Complete>(uaids[i], 0, players[1 - i].name, 0, with_computer);
  if (IsCoop(type)) {
    const int map = CoopMap(lower_class), scene = TBL::COOPMAPDATA_TABLE::FindById(map)->CoopThemeID;
    OpenZone(std::make_unique<CoopZone>(++last_zone_, type, map, scene, players, schedule_, *this));
  } else {
    if (!with_computer && !IsFriendly(type)) PreventRematch(uaids);
    const int map = DuelMap(lower_class);
    OpenZone(std::make_unique<DuelZone>(++last_zone_, type, map, map, players, schedule_, *this));
  }
}

void Matchmaker::OpenZone(std::unique_ptr<BattleZone> zone) {
  for (const ZonePlayer& player : zone->players)
    if (!player.IsComputer()) Send<S2C_Battle_Zone_Create>(player.uaid, 0, zone->id, zone->type, zone->key);
  zones_.push_back(std::move(zone));
  zones_.back()->Open();
}

// Starts a stage of the maze or a level of the trial. The player must have won the stage or level before it.
void Matchmaker::Handle(Account& account, const C2S_Battle_Zone_Create& request) {
  const Type type = request.ZoneType();
  const int id = request.MazeID();
  const auto refuse = [&] {
    Send<S2C_Battle_Zone_Create>(account.uaid, static_cast<int>(SERVER_ERROR::FAILED_CREATE_BATTLE_ZONE), 0, type, 0);
  };
  if (!HasTicket(account, type)) {
    refuse();
    return;
  }
  if (type == Type::PVE) {
    const auto cleared = std::ranges::find(account.mazes, account.maze_theme, &MazeClear::theme);
    const int reached = cleared == account.mazes.end() ? account.maze_theme : cleared->maze;
    if (!TBL::MAZEMAPDATA_TABLE::FindById(id) || TBL::MazeTheme(id) != account.maze_theme || id > reached + 1) {
      refuse();
      return;
    }
    Abandon(account.uaid);
    OpenZone(std::make_unique<MazeZone>(++last_zone_, id, PlayerOf(account), schedule_, *this));
    return;
  }
  const auto event = events.FindRunning(EventModeType::AIEventMode, static_cast<std::int64_t>(schedule_.now));
  const auto level = event ? NextTrial(account, event->EventModeID) : nullptr;
  if (type != Type::AIEventMode || !level || level->EventAI_ID != id) {
    refuse();
    return;
  }
  Abandon(account.uaid);
  List<ZonePlayer> players{PlayerOf(account), ComputerOf(*level)};
  players[1].powers = level->EventAIBuffID;
  OpenZone(std::make_unique<DuelZone>(
      ++last_zone_, type, level->EventAI_Map, level->EventAI_Map, players, schedule_, *this));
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
    Send<S2C_Battle_Zone_Enter>(account.uaid,
        static_cast<int>(found ? SERVER_ERROR::FAILED_ENTER_WRONG_KEYNUMBER : SERVER_ERROR::FAILED_ENTER_NO_ROOM), 0, 0,
        Type::None, BattleTeamType::None, BattleLocationType::None, nullptr, nullptr);
    return;
  }
  ZonePlayer& player = *zone->Find(account.uaid);
  const auto answer = [&](const auto& ticket) {
    Send<S2C_Battle_Zone_Enter>(account.uaid, 0, zone->id, zone->map, zone->type, player.team, player.location, ticket,
        ToRecords(zone->players));
  };
  const Ticket* const ticket = TakeTicket(account, zone->type, player);
  if (ticket) {
    answer(ToRecord(*ticket));
  } else {
    answer(nullptr);
  }
  zone->BeginLoading(player);
}

// ---- coming back ----

void Matchmaker::Handle(Account& account, const C2S_Battle_Zone_ReEnter& request) {
  BattleZone* const zone = ZoneOf(account.uaid);
  if (!zone || zone->id != request.UniqueMapID() || zone->Find(account.uaid)->finished) {
    Send<S2C_Battle_Zone_ReEnter>(account.uaid, static_cast<int>(SERVER_ERROR::FAILED_ENTER_NO_ROOM), 0, 0, Type::None,
        BattleTeamType::None, BattleLocationType::None, nullptr);
    return;
  }
  ZonePlayer& player = *zone->Find(account.uaid);
  if (TakeTicket(account, zone->type, player))  // the connection was lost before the player had entered
    Send<S2C_User_Ticket_Update>(account.uaid, ToRecords(account.tickets));
  Send<S2C_Battle_Zone_ReEnter>(
      account.uaid, 0, zone->id, zone->map, zone->type, player.team, player.location, ToRecords(zone->players));
  zone->BeginLoading(player);
}

void Matchmaker::Handle(Account& account, const C2S_User_Battle_ReEnter& request) {
  if (!request.Reenter()) Abandon(account.uaid);
}

int Matchmaker::UnfinishedBattle(int uaid) {
  BattleZone* const zone = ZoneOf(uaid);
  return zone && !zone->Find(uaid)->finished ? zone->id : 0;
}

void Matchmaker::OnSignIn(int uaid) {
  if (BattleZone* const zone = ZoneOf(uaid)) zone->Find(uaid)->elsewhere = true;
}

void Matchmaker::Leave(int uaid) {
  std::erase_if(waiting_, [uaid](const WaitingPlayer& player) { return player.uaid == uaid; });
  if (BattleZone* const zone = ZoneOf(uaid)) zone->Leave(*zone->Find(uaid));
  RemoveLeftZones();
}

void Matchmaker::Abandon(int uaid) {
  if (BattleZone* const zone = ZoneOf(uaid)) {
    ZonePlayer& player = *zone->Find(uaid);
    zone->GiveUp(player);
    zone->SendLaterMessages(player);
  }
  Leave(uaid);
}

void Matchmaker::RemoveLeftZones() {
  std::erase_if(zones_, [](const auto& zone) { return zone->IsLeft(); });
}

// The battle that the player is in, or whose result the player still looks at.
BattleZone* Matchmaker::ZoneOf(int uaid) {
  for (const auto& zone : zones_)
    if (const ZonePlayer* const player = zone->Find(uaid); player && !player->HasLeft()) return zone.get();
  return nullptr;
}

void Matchmaker::CountCoopRounds(ZonePlayer& player) {
  const auto account = accounts_.Find(player.uaid);
  if (!account) return;
  accounts_.BeginChange(*account);
  const int new_rounds = player.rounds_won - std::exchange(player.counted_rounds, player.rounds_won);
  Feats& feats = account->feats;
  feats.best_coop_round = std::max(feats.best_coop_round, player.rounds_won);
  feats.coop_rounds = std::min(feats.coop_rounds + new_rounds, GameConstant("MaxCoopTotalClearRound")->IntValue);
}

Winnings Matchmaker::Credit(BattleZone& zone, const ZonePlayer& player) {
  const auto account = accounts_.Find(player.uaid);
  if (!account) return {};  // the account was deleted meanwhile
  accounts_.BeginChange(*account);
  // Players who win something also pay the ticket if they have never entered the battle.
  const bool gains = player.rounds_won > 0 || zone.winner == player.team;
  const bool pays = gains && TakeTicket(*account, zone.type, *zone.Find(player.uaid));
  account->feats.ticket = 0;
  Winnings won = CreditBattle(*account, zone, player, events, static_cast<std::int64_t>(schedule_.now));
  if (pays) won.later_messages.push_back(Build<S2C_User_Ticket_Update>(ToRecords(account->tickets)));
  if (won.progress_messages)  // keeps the account alive, which may be deleted before the function is called
    won.progress_messages = [account, messages = std::move(won.progress_messages)] { return messages(); };
  return won;
}

}  // namespace backend
