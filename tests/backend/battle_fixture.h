#pragma once
// Battles on the server, without sockets and without a real clock: players answer as clients do, and only the test
// moves the time on.
#include <deque>

#include "backend/game/game_data.h"
#include "backend/game/matchmaker.h"
#include "backend/game/new_account.h"
#include "backend/program.h"
#include "engine/random.h"
#include "tests/backend/battle_answers.h"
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

  // Lets players answer and time pass until `done` returns true. Returns false if that takes more than ten minutes.
  bool RunUntil(const std::function<bool()>& done);
  void PassTime(double seconds) {
    const double end = schedule.now + seconds;
    schedule.After(seconds, {[] {}});
    RunUntil([&] { return schedule.now >= end; });
  }

  const Folder folder;
  backend::AccountStore accounts{folder.At("accounts")};
  backend::Schedule schedule;
  std::map<int, Player*> players;
  backend::Matchmaker battles{accounts, schedule, [this](int uaid, const Packet& message) { Deliver(uaid, message); }};
  void Deliver(int uaid, const Packet& message);
};

class Battles::Player : public BattleAnswers<Battles::Player> {
 public:
  explicit Player(Battles& test) : account(test.accounts.Create()), test_(test) {
    backend::FillNewAccount(*account, static_cast<std::int64_t>(test.schedule.now), backend::TutorialDone);
    test_.accounts.Commit();
    test_.players[uaid()] = this;
  }

  const engine::Shared<backend::Account> account;
  int uaid() const { return account->uaid; }

  engine::List<Packet> received;
  engine::List<double> times;        // When each message in `received` came.
  std::set<std::uint16_t> not_sent;  // Ids of messages that Send ignores.
  template <class Message, class... Fields>
  void Send(const Fields&... fields) {
    if (not_sent.contains(PacketId<Message>)) return;
    test_.battles.Handle(*account, *Build<Message>(fields...).template Read<Message>());
    test_.accounts.Commit();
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
    times.clear();
    Send<Message>(fields...);
    return Last<Answer>();
  }

  // Seconds from the first message `from` to the next message `to`.
  double Seconds(std::uint16_t from, std::uint16_t to) const {
    size_t at = 0;
    while (received[at].Id() != from) ++at;
    const double start = times[at];
    while (received[at].Id() != to) ++at;
    return times[at] - start;
  }

  std::deque<Packet> unanswered;

 private:
  Battles& test_;
};

inline void Battles::Deliver(int uaid, const Packet& message) {
  if (!players.contains(uaid)) return;  // the player is not connected
  Player& player = *players[uaid];
  player.received.push_back(message);
  player.times.push_back(schedule.now);
  player.unanswered.push_back(message);
}

inline bool Battles::RunUntil(const std::function<bool()>& done) {
  for (const double end = schedule.now + 600; !done();) {
    const auto busy =
        std::ranges::find_if(players, [](const auto& entry) { return !entry.second->unanswered.empty(); });
    if (busy != players.end()) {
      const Packet packet = busy->second->unanswered.front();
      busy->second->unanswered.pop_front();
      busy->second->Answer(packet);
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
