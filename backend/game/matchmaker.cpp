#include "backend/game/matchmaker.h"

#include <algorithm>

#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "engine/random.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/enums.h"
#include "tables/battle_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

constexpr int Life = 1000, ClassTooLow = 33, DeathMatchClass = 3;

bool IsFriendly(BattleZoneType type) {
  return type == BattleZoneType::PVP_Friendly || type == BattleZoneType::Coop_Friendly;
}
bool IsCoop(BattleZoneType type) {
  return type == BattleZoneType::Coop_Friendly || type == BattleZoneType::Coop_Matching;
}
bool IsMatched(BattleZoneType type) {
  return type >= BattleZoneType::PVP_Friendly && type <= BattleZoneType::MirrorMode && type != BattleZoneType::PVE &&
         type != BattleZoneType::AIEventMode;
}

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

int MapOf(BattleZoneType type, int player_class) {
  if (IsCoop(type)) return TBL::COOPMAPDATA_TABLE::RowsRef().at(0)->CoopMapID;
  const auto& maps = TBL::PVPMAPDATA_TABLE::RowsRef();
  int map = maps.at(0)->MapID;
  for (const auto& row : maps)
    if (row->ClassLv <= player_class) map = row->MapID;
  return map;
}

using Deck = std::vector<Record<st_battle_deck_info>>;

Record<BattleZoneUserInfo> PlayerRecord(const Account& account, BattleTeamType team, BattleLocationType location) {
  Deck deck;
  const List<int>& cards = account.decks[static_cast<size_t>(account.deck)].cards;
  for (size_t i = 0; i < cards.size(); ++i) deck.emplace_back(i, cards[i], account.LevelOf(cards[i]));
  std::vector<int> masteries, emoticons;
  const List<int>& levels = account.masteries[static_cast<size_t>(account.mastery_deck)].levels;
  for (size_t i = 0; i < levels.size(); ++i)
    if (levels[i] > 0) masteries.push_back(TBL::MasteryKey(static_cast<int>(i) + 1, levels[i]));
  List<Emoticon> used = account.emoticons;
  std::ranges::sort(used, {}, &Emoticon::slot);
  for (const Emoticon& one : used)
    if (one.slot > 0) emoticons.push_back(one.id);
  return Record<BattleZoneUserInfo>(account.uaid, account.nickname, Life, Life, team, location, account.player_class,
      account.level, deck, masteries, emoticons, account.avatar, 0);
}

Record<BattleZoneUserInfo> ComputerRecord(int level, BattleTeamType team, BattleLocationType location) {
  const auto row = TBL::EVENTMODEAIDATA_TABLE::FindById(level);
  const std::pair<int, int> cards[] = {{row->AI_DeckCard0, row->AI_DeckCardLv0},
      {row->AI_DeckCard1, row->AI_DeckCardLv1}, {row->AI_DeckCard2, row->AI_DeckCardLv2},
      {row->AI_DeckCard3, row->AI_DeckCardLv3}, {row->AI_DeckCard4, row->AI_DeckCardLv4},
      {row->AI_DeckCard5, row->AI_DeckCardLv5}, {row->AI_DeckCard6, row->AI_DeckCardLv6},
      {row->AI_DeckCard7, row->AI_DeckCardLv7}};
  Deck deck;
  for (const auto& [id, card_level] : cards) deck.emplace_back(deck.size(), id, card_level);
  return Record<BattleZoneUserInfo>(-level, row->EventAI_Name, Life, Life, team, location,
      TBL::ClassOfTrophies(row->EventAI_Trophy), row->EventAI_Level, deck, nullptr, nullptr, row->EventAI_AVTID, level);
}

}  // namespace

// ---- waiting --------------------------------------------------------------------

void Matchmaker::Enter(Session& session, Type type, int room) {
  const auto refuse = [&](int result) { session.Send<S2C_Matching_Enter>(result, static_cast<int>(type), 0); };
  if (!IsMatched(type)) return refuse(static_cast<int>(SERVER_ERROR::FAILED_MATCHING_WRONG_USER_STATE));
  if (type == Type::DeathMatchMode && session.account->player_class < DeathMatchClass) return refuse(ClassTooLow);
  Leave(session);

  const auto partner = std::ranges::find_if(
      waiting_, [&](const Waiting& one) { return one.type == type && (IsFriendly(type) ? one.id == room : true); });
  if (room != 0 && partner == waiting_.end())
    return refuse(static_cast<int>(SERVER_ERROR::FAILED_MATCHING_CANT_FIND_FRIENDLY_ROOM));
  if (partner == waiting_.end()) {
    int id = 0;
    do id = engine::Random::Range(1000, 1000000);
    while (std::ranges::count(waiting_, id, &Waiting::id));
    waiting_.push_back({id, type, &session});
    return session.Send<S2C_Matching_Enter>(0, static_cast<int>(type), id);
  }
  session.Send<S2C_Matching_Enter>(0, static_cast<int>(type), partner->id);
  Session& other = *partner->session;
  waiting_.erase(partner);
  Announce(type, {&other, &session});
}

void Matchmaker::MatchWithComputers() {
  for (const Waiting& one : std::exchange(waiting_, {})) Announce(one.type, {one.session});
}

void Matchmaker::Leave(const Session& session) {
  std::erase_if(waiting_, [&](const Waiting& one) { return one.session == &session; });
  LeaveZone(session);
}

// ---- battle zones ---------------------------------------------------------------

Matchmaker::Zone& Matchmaker::AddZone(Type type, int map) {
  return zones_.emplace_back(++last_zone_, RandomNumber(), map, type, std::vector<Member>());
}

Matchmaker::Zone* Matchmaker::ZoneOf(const Session& session) {
  for (Zone& zone : zones_)
    if (std::ranges::count(zone.members, &session, &Member::session)) return &zone;
  return nullptr;
}

// A single player gets a computer as the other one.
void Matchmaker::Announce(Type type, std::vector<Session*> players) {
  Zone& zone = AddZone(type, MapOf(type, players[0]->account->player_class));
  for (Session* const player : players) zone.members.push_back({player->account, player});
  const bool computer = players.size() == 1;
  if (computer) zone.members.push_back({nullptr, nullptr});
  for (size_t i = 0; i < players.size(); ++i) {
    const std::string enemy =
        computer ? TBL::EVENTMODEAIDATA_TABLE::RowsRef().at(0)->EventAI_Name : players[1 - i]->account->nickname;
    players[i]->Send<S2C_Matching_Complete>(0, enemy, zone.map, computer);
    players[i]->Send<S2C_Battle_Zone_Create>(0, zone.id, type, zone.key);
  }
}

void Matchmaker::EnterZone(Session& session, Account& account, const C2S_Battle_Zone_Enter& request) {
  const auto refuse = [&](SERVER_ERROR error) {
    session.Send<S2C_Battle_Zone_Enter>(
        static_cast<int>(error), 0, 0, Type::None, BattleTeamType::None, BattleLocationType::None, nullptr, nullptr);
  };
  Zone* const zone = ZoneOf(session);
  if (!zone || zone->id != request.UniqueMapID()) return refuse(SERVER_ERROR::FAILED_ENTER_NO_ROOM);
  if (zone->key != request.KeyNumber()) return refuse(SERVER_ERROR::FAILED_ENTER_WRONG_KEYNUMBER);
  Member& self = *std::ranges::find(zone->members, &session, &Member::session);
  const auto ticket = std::ranges::find(account.tickets, Id(TicketOf(zone->type)), &Ticket::id);
  if (ticket != account.tickets.end() && !self.entered) {
    if (ticket->count <= 0) return refuse(SERVER_ERROR::FAILED_ENTER_WRONG_PARAM);
    --ticket->count;
  }
  self.entered = true;

  const auto side = [&](size_t place) {
    const bool first = place == 0;
    return std::pair{first || IsCoop(zone->type) ? BattleTeamType::Red : BattleTeamType::Blue,
        first ? BattleLocationType::South : BattleLocationType::North};
  };
  std::vector<Record<BattleZoneUserInfo>> users;
  for (size_t i = 0; i < zone->members.size(); ++i) {
    const auto [team, location] = side(i);
    const int level =
        zone->type == Type::AIEventMode ? zone->map : TBL::EVENTMODEAIDATA_TABLE::RowsRef().at(0)->EventAI_ID;
    const auto& member = zone->members[i];
    users.push_back(
        member.account ? PlayerRecord(*member.account, team, location) : ComputerRecord(level, team, location));
    if (member.session && member.session != &session) member.session->Send<S2C_Battle_Zone_User_Enter>(account.uaid);
  }
  const int map =
      zone->type == Type::AIEventMode ? TBL::EVENTMODEAIDATA_TABLE::FindById(zone->map)->EventAI_Map : zone->map;
  const auto [team, location] = side(static_cast<size_t>(&self - zone->members.data()));
  const auto answer = [&](const auto& ticket_record) {
    session.Send<S2C_Battle_Zone_Enter>(0, zone->id, map, zone->type, team, location, ticket_record, users);
  };
  if (ticket == account.tickets.end())
    answer(nullptr);
  else
    answer(ToRecord(*ticket));
}

void Matchmaker::LeaveZone(const Session& session) {
  Zone* const zone = ZoneOf(session);
  if (!zone) return;
  std::erase_if(zone->members, [&](const Member& member) { return member.session == &session; });
  for (const Member& member : zone->members)
    if (member.session) member.session->Send<S2C_Battle_Zone_User_Exit>(session.account->uaid);
  zones_.remove_if([](const Zone& one) {
    return std::ranges::none_of(one.members, [](const Member& member) { return member.session; });
  });
}

void Matchmaker::AddHandlers() {
  server_.On<C2S_Matching_Enter>([this](Session& session, Account&, const C2S_Matching_Enter& request) {
    const int type = request.Type();
    Enter(session, type > 0 && type < 128 ? static_cast<Type>(type) : Type::None, request.NID());
  });
  server_.On<C2S_Matching_Exit>([this](Session& session, Account&, const C2S_Matching_Exit& request) {
    const auto own = std::ranges::find(waiting_, &session, &Waiting::session);
    const bool waits = own != waiting_.end() && own->id == request.NID();
    if (waits) waiting_.erase(own);
    session.Send<S2C_Matching_Exit>(waits ? 0 : static_cast<int>(SERVER_ERROR::FAILED_MATCHING_WRONG_USER_STATE));
  });

  server_.On<C2S_Battle_Zone_Create>([this](Session& session, Account&, const C2S_Battle_Zone_Create& request) {
    const int id = request.MazeID();
    const bool maze = request.ZoneType() == Type::PVE && TBL::MAZEMAPDATA_TABLE::FindById(id);
    const bool event = request.ZoneType() == Type::AIEventMode && TBL::EVENTMODEAIDATA_TABLE::FindById(id);
    if (!maze && !event)
      return session.Send<S2C_Battle_Zone_Create>(
          static_cast<int>(SERVER_ERROR::FAILED_CREATE_BATTLE_ZONE), 0, request.ZoneType(), 0);
    Leave(session);
    Zone& zone = AddZone(request.ZoneType(), id);
    zone.members.push_back({session.account, &session});
    if (event) zone.members.push_back({nullptr, nullptr});
    session.Send<S2C_Battle_Zone_Create>(0, zone.id, zone.type, zone.key);
  });
  server_.On<C2S_Battle_Zone_Enter>([this](Session& session, Account& account, const C2S_Battle_Zone_Enter& request) {
    EnterZone(session, account, request);
  });
  server_.On<C2S_Battle_Zone_Load_Complete>([](Session& session, Account&, const C2S_Battle_Zone_Load_Complete&) {
    session.Send<S2C_Battle_Zone_Load_Complete>(0);
  });
  server_.On<C2S_Battle_Zone_Giveup>([this](Session& session, Account& account, const C2S_Battle_Zone_Giveup&) {
    if (Zone* const zone = ZoneOf(session))
      for (const Member& member : zone->members)
        if (member.session) member.session->Send<S2C_Battle_Zone_Giveup>(account.uaid);
  });
  server_.On<C2S_Battle_Zone_Exit>([this](Session& session, Account&, const C2S_Battle_Zone_Exit&) {
    LeaveZone(session);
    session.Send<S2C_Battle_Zone_Exit>(0);
  });
  // A zone ends for whoever loses the connection.
  server_.On<C2S_Battle_Zone_ReEnter>([](Session& session, Account&, const C2S_Battle_Zone_ReEnter&) {
    session.Send<S2C_Battle_Zone_ReEnter>(static_cast<int>(SERVER_ERROR::FAILED_ENTER_NO_ROOM), 0, 0, Type::None,
        BattleTeamType::None, BattleLocationType::None, nullptr);
  });
}

}  // namespace backend
