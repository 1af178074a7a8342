#pragma once
// A fixture for battles on the server, without sockets and without a real clock. RunUntil and PassTime put the clock
// forward, and let the players answer the server's messages as clients do.
#include <deque>

#include "backend/game/game_data.h"
#include "backend/game/matchmaker.h"
#include "backend/game/new_account.h"
#include "backend/program.h"
#include "engine/random.h"
#include "tests/backend/battle_client.h"
#include "tests/content.h"
#include "tests/support.h"

namespace tests {

using backend::Place;

struct Battles : testing::Test {
  class Player;

  void SetUp() override {
    backend::LoadTables(backend::BesideProgram("content/patch"));
    engine::Random::Seed(7);
    schedule.now = static_cast<double>(backend::StartOfDay("2026-06-01"));
  }

  // Lets players answer and time pass until `done` returns true. Gives up after ten minutes of the schedule's time, and
  // returns false.
  bool RunUntil(const std::function<bool()>& done);
  void PassTime(double seconds) {
    const double end = schedule.now + seconds;
    // The clock jumps from callback to callback, so there must be a callback at `end`.
    schedule.After(seconds, {[] {}});
    RunUntil([&] { return schedule.now >= end; });
  }

  const TemporaryFolder folder;
  backend::AccountStore accounts{folder.At("accounts")};
  backend::Schedule schedule;
  std::map<int, Player*> players;
  backend::Matchmaker matchmaker{
      accounts, schedule, [this](int uaid, const Packet& message) { Deliver(uaid, message); }};
  void Deliver(int uaid, const Packet& message);
};

class Battles::Player : public BattleClient<Battles::Player> {
 public:
  explicit Player(Battles& fixture) : account(fixture.accounts.Create()), fixture_(fixture) {
    backend::FillNewAccount(*account, static_cast<std::int64_t>(fixture.schedule.now), backend::TutorialDone);
    fixture_.accounts.Commit();
    fixture_.players[uaid()] = this;
  }

  const engine::Shared<backend::Account> account;
  int uaid() const { return account->uaid; }

  engine::List<Packet> received;
  engine::List<double> arrival_times;  // When each message in `received` arrived.
  // Send drops messages with these ids, so that tests can simulate a client that does not answer.
  std::set<std::uint16_t> ids_to_drop;
  template <class Message, class... Fields>
  void Send(const Fields&... fields) {
    if (ids_to_drop.contains(PacketId<Message>)) return;
    fixture_.matchmaker.Handle(*account, *Build<Message>(fields...).template Read<Message>());
    fixture_.accounts.Commit();
  }
  template <class Message>
  engine::List<engine::Shared<const Message>> All() const {
    engine::List<engine::Shared<const Message>> all;
    for (const Packet& packet : received)
      if (const auto message = packet.Read<Message>()) all.push_back(message);
    return all;
  }
  template <class Message>
  engine::Shared<const Message> Last() const {
    const auto all = All<Message>();
    return all.empty() ? nullptr : all.back();
  }
  template <class Answer, class Message, class... Fields>
  engine::Shared<const Answer> Ask(const Fields&... fields) {
    received.clear();
    arrival_times.clear();
    Send<Message>(fields...);
    return Last<Answer>();
  }

  // Seconds from the first received message with the id `from` to the next message with the id `to`.
  double SecondsBetween(std::uint16_t from, std::uint16_t to) const {
    size_t index = 0;
    while (received[index].Id() != from) ++index;
    const double start = arrival_times[index];
    while (received[index].Id() != to) ++index;
    return arrival_times[index] - start;
  }

  std::deque<Packet> unanswered;  // Messages for which RunUntil has not called Answer yet.

 private:
  Battles& fixture_;
};

inline void Battles::Deliver(int uaid, const Packet& message) {
  if (!players.contains(uaid)) return;  // the test has removed this player
  Player& player = *players[uaid];
  player.received.push_back(message);
  player.arrival_times.push_back(schedule.now);
  player.unanswered.push_back(message);
}

inline bool Battles::RunUntil(const std::function<bool()>& done) {
  for (const double end = schedule.now + 600; !done();) {
    const auto next =
        std::ranges::find_if(players, [](const auto& entry) { return !entry.second->unanswered.empty(); });
    if (next != players.end()) {
      const Packet packet = next->second->unanswered.front();
      next->second->unanswered.pop_front();
      next->second->Answer(packet);
    } else if (schedule.next_time() < end) {
      schedule.RunNext();
      accounts.Commit();
    } else {
      return false;
    }
  }
  return true;
}

}  // namespace tests
