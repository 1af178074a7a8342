#pragma once
#include "backend/game/game_server.h"
#include "protocol/enums.h"

namespace backend {

// Brings players together, and announces the battle zones in which they meet.
class Matchmaker {
 public:
  explicit Matchmaker(GameServer& server) : server_(server) {}

  void AddHandlers();
  void Leave(const Session& session);  // whatever it waits for, and its zone
  void MatchWithComputers();           // all who wait now

 private:
  using Type = NetworkVeltrane::BattleZoneType;
  struct Waiting {
    int id;  // of a friendly room its number
    Type type;
    Session* session;
  };
  struct Member {
    Shared<Account> account;  // null for a computer
    Session* session;
    bool entered = false;
  };
  struct Zone {
    int id, key, map;
    Type type;
    std::vector<Member> members;
  };

  void Enter(Session& session, Type type, int room);
  void Announce(Type type, std::vector<Session*> players);
  void EnterZone(Session& session, Account& account, const NetworkVeltrane::C2S_Battle_Zone_Enter& request);
  void LeaveZone(const Session& session);
  Zone& AddZone(Type type, int map);
  Zone* ZoneOf(const Session& session);

  GameServer& server_;
  std::list<Waiting> waiting_;
  std::list<Zone> zones_;
  int last_zone_ = 0;
};

}  // namespace backend
