#pragma once
#include <list>

#include "backend/game/account_store.h"
#include "backend/game/battle_zone.h"
#include "backend/game/event_modes.h"

namespace NetworkVeltrane {
struct C2S_User_Battle_ReEnter;
}

namespace backend {

// Brings players together, and runs the battles in which they meet. It knows accounts and the schedule's time, but no
// connections: a player may lose his and find his way back.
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
  // All others are for the battle in which the player is.
  template <class Message>
  void Handle(Account& account, const Message& request) {
    BattleZone* const zone = ZoneOf(account.uaid);
    constexpr bool is_exit = std::is_same_v<Message, NetworkVeltrane::C2S_Battle_Zone_Exit>;
    if (!zone) {
      if constexpr (is_exit) Send<NetworkVeltrane::S2C_Battle_Zone_Exit>(account.uaid, 0);  // the way out is never shut
      return;
    }
    ZonePlayer& player = *zone->Find(account.uaid);
    constexpr bool is_load = std::is_same_v<Message, NetworkVeltrane::C2S_Battle_Zone_Load_Complete>;
    if (is_exit || (is_load ? player.loads : player.present && !player.finished)) zone->Handle(player, request);
    Tidy();
  }

  Events events;

  void Arrive(int uaid);      // he has signed in, and may come back to his battle
  void Leave(int uaid);       // his connection has ended
  void MatchWithComputers();  // all who wait now
  int Unfinished(int uaid);   // the battle to which the player may return, or 0

  void Deliver(int uaid, const NetworkVeltrane::Packet& message) override { delivery_(uaid, message); }
  void CountCoopRounds(ZonePlayer& player) override;
  Winnings Credit(BattleZone& zone, const ZonePlayer& player) override;

 private:
  using Type = BattleZoneType;
  struct Waiting {
    int id;  // of a friendly room its number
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
  double Patience(const Waiting& one) const;  // seconds until a computer comes
  void Look();                                // for pairs among those who wait
  void Rest(const List<int>& uaids);
  void Announce(Type type, const List<int>& uaids);
  void Add(std::unique_ptr<BattleZone> zone);
  void Quit(int uaid);  // whatever the player was in before he begins something new
  void Tidy();
  BattleZone* ZoneOf(int uaid);

  AccountStore& accounts_;
  Schedule& schedule_;
  const Delivery delivery_;
  std::list<Waiting> waiting_;
  std::set<int> duelled_;  // players who met another one a moment ago
  std::list<std::unique_ptr<BattleZone>> zones_;
  int last_zone_ = 0;
  bool looks_ = false;  // a look is planned already
};

}  // namespace backend
