#pragma once
#include <list>

#include "backend/game/account_store.h"
#include "backend/game/battle_zone.h"
#include "backend/game/event_modes.h"

namespace NetworkVeltrane {
struct C2S_User_Battle_ReEnter;
}

namespace backend {

// Matches players and runs their battles. It knows accounts but no connections, so players who lose theirs can return
// to the battle.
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
  // All other requests go to the player's battle.
  template <class Message>
  void Handle(Account& account, const Message& request) {
    BattleZone* const zone = ZoneOf(account.uaid);
    constexpr bool is_exit = std::is_same_v<Message, NetworkVeltrane::C2S_Battle_Zone_Exit>;
    if (!zone) {
      if constexpr (is_exit) Send<NetworkVeltrane::S2C_Battle_Zone_Exit>(account.uaid, 0);  // clients can always leave
      return;
    }
    ZonePlayer& player = *zone->Find(account.uaid);
    constexpr bool is_load = std::is_same_v<Message, NetworkVeltrane::C2S_Battle_Zone_Load_Complete>;
    if (is_exit || (is_load ? player.loads : player.present && !player.finished)) zone->Handle(player, request);
    Tidy();
  }

  Events events;

  void Arrive(int uaid);      // the player has signed in, and may return to an unfinished battle
  void Leave(int uaid);       // the player's connection has ended
  void MatchWithComputers();  // gives all players who wait now a computer as opponent or partner
  int Unfinished(int uaid);   // id of the battle to which the player may return, or 0

  void Deliver(int uaid, const NetworkVeltrane::Packet& message) override { delivery_(uaid, message); }
  void CountCoopRounds(ZonePlayer& player) override;
  Winnings Credit(BattleZone& zone, const ZonePlayer& player) override;

 private:
  using Type = BattleZoneType;
  struct Waiting {
    int id;  // for a friendly battle, the room number that the friend types
    Type type;
    int uaid;
    double since;
  };

  template <class Message, class... Fields>
  void Send(int uaid, const Fields&... fields) {
    delivery_(uaid, NetworkVeltrane::Build<Message>(fields...));
  }
  bool IsOpen(Type type) const;
  bool Suits(const Waiting& one, const Waiting& other) const;
  double Patience(const Waiting& one) const;  // seconds until the player gets a computer as opponent or partner
  void Look();                                // looks for pairs among the waiting players
  void Rest(const List<int>& uaids);
  void Announce(Type type, const List<int>& uaids);
  void Add(std::unique_ptr<BattleZone> zone);
  void Quit(int uaid);  // ends the player's search, and gives up an unfinished battle
  void Tidy();
  BattleZone* ZoneOf(int uaid);

  AccountStore& accounts_;
  Schedule& schedule_;
  const Delivery delivery_;
  std::list<Waiting> waiting_;
  std::set<int> duelled_;  // players who began a duel with another player a short time ago; see Rest
  std::list<std::unique_ptr<BattleZone>> zones_;
  int last_zone_ = 0;
  bool looks_ = false;  // the next Look is scheduled already
};

}  // namespace backend
