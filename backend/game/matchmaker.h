#pragma once
#include <list>

#include "backend/game/account_store.h"
#include "backend/game/battle_zone.h"
#include "backend/game/event_modes.h"

namespace NetworkVeltrane {
struct C2S_User_Battle_ReEnter;
}

namespace backend {

// Matches players and runs their battles. Players are known by their accounts, not by their connections, so a player
// who has lost the connection can return to the battle.
class Matchmaker : public engine::Object, public ZoneHost {
 public:
  using Delivery = std::function<void(int uaid, const NetworkVeltrane::Packet& message)>;
  Matchmaker(AccountStore& accounts, Schedule& schedule, Delivery delivery);

  void Handle(Account& account, const NetworkVeltrane::C2S_Matching_Enter& request);
  void Handle(Account& account, const NetworkVeltrane::C2S_Matching_Exit& request);
  void Handle(Account& account, const NetworkVeltrane::C2S_Battle_Zone_Create& request);
  void Handle(Account& account, const NetworkVeltrane::C2S_Battle_Zone_Get_Room_Info& request);
  void Handle(Account& account, const NetworkVeltrane::C2S_Battle_Zone_Enter& request);
  void Handle(Account& account, const NetworkVeltrane::C2S_Battle_Zone_ReEnter& request);
  void Handle(Account& account, const NetworkVeltrane::C2S_User_Battle_ReEnter& request);
  // Passes any other request on to the player's battle. Ignores requests that don't fit the player's state, such as
  // moves while the client is still loading the battle.
  template <class Message>
  void Handle(Account& account, const Message& request) {
    BattleZone* const zone = ZoneOf(account.uaid);
    constexpr bool is_exit = std::is_same_v<Message, NetworkVeltrane::C2S_Battle_Zone_Exit>;
    if (!zone) {
      if constexpr (is_exit)
        Send<NetworkVeltrane::S2C_Battle_Zone_Exit>(account.uaid, 0);  // the client then loads the lobby
      return;
    }
    ZonePlayer& player = *zone->Find(account.uaid);
    player.is_silent = false;
    constexpr bool ends_loading = std::is_same_v<Message, NetworkVeltrane::C2S_Battle_Zone_Load_Complete>;
    const bool fits_state = player.IsPlaying() || (ends_loading && player.place == ZonePlayer::Place::Loading);
    if (is_exit || fits_state) zone->Handle(player, request);
    RemoveAbandonedZones();
  }

  Events events;

  void OnSignIn(int uaid);           // tells the player's battle, if there is one, that the player is in the lobby
  void Leave(int uaid);              // ends the search for a match; the player may still return to an unfinished battle
  void MatchWithComputers();         // gives a computer opponent or partner to every player who is waiting
  int UnfinishedBattleId(int uaid);  // id of the battle to which the player may return, or 0

  void Deliver(int uaid, const NetworkVeltrane::Packet& message) override { delivery_(uaid, message); }
  void CreditCoopRounds(ZonePlayer& player) override;
  Winnings Credit(BattleZone& zone, const ZonePlayer& player) override;

 private:
  using Type = BattleZoneType;
  struct WaitingPlayer {
    int search_id;  // to join a friendly battle, a friend enters this number
    Type type;
    int uaid;
    double since;  // Unix seconds
  };

  template <class Message, class First = typename Message::Fields, class... Rest>
  void Send(int uaid, const First& first = {}, const Rest&... rest) {
    delivery_(uaid, NetworkVeltrane::Build<Message>(first, rest...));
  }
  // Whether battles of this type can be played now. Returns false if the type belongs to an event that is not running.
  // Only for types that use the matchmaker: for all others, the result is always true.
  bool IsOpen(Type type) const;
  bool CanBeMatched(const WaitingPlayer& first, const WaitingPlayer& second) const;
  // Seconds after which a waiting player gets a computer as opponent or partner.
  double MaxWait(const WaitingPlayer& player) const;
  // Starts battles for all waiting players who can be matched now. Calls itself again each second while players wait.
  void MatchWaitingPlayers();
  void EndSearchesForClosedEvents();
  void StartPossibleBattles();
  // For two minutes, these players get only computers as opponents, except in friendly duels. Otherwise, two players
  // could collect rewards quickly by giving up in turns.
  void BlockDuelsBetweenPeople(const List<int>& uaids);
  void StartBattle(Type type, const List<int>& uaids);
  void OpenZone(std::unique_ptr<BattleZone> zone);
  void EndSearchAndGiveUpBattle(int uaid);
  void RemoveAbandonedZones();  // deletes the battles that all players have left for good
  BattleZone* ZoneOf(int uaid);
  // Whether a new battle is waiting for the player to enter it for the first time. If so, requests for other battles
  // must be refused, because they would make the player give up the new battle.
  bool IsAboutToEnterBattle(int uaid);

  AccountStore& accounts_;
  Schedule& schedule_;
  const Delivery delivery_;
  std::list<WaitingPlayer> waiting_;
  std::set<int> recently_duelled_;  // uaids; see BlockDuelsBetweenPeople
  std::list<std::unique_ptr<BattleZone>> zones_;
  int last_zone_id_ = 0;
  bool is_matching_scheduled_ = false;  // whether another call of MatchWaitingPlayers is scheduled
};

}  // namespace backend
