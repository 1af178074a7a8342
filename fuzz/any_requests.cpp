// Fuzzes the game server: ten players send it random requests while they play. tools/fuzz runs this many times.
#include <fmt/format.h>

#include "backend/game/account_store.h"
#include "backend/game/game_data.h"
#include "backend/program.h"
#include "fuzz/any_message.h"
#include "protocol/account_generated.h"
#include "tests/backend/battle_answers.h"
#include "tests/backend/game_client.h"
#include "tests/content.h"
#include "tests/support.h"

using namespace NetworkVeltrane;

namespace {

// Plays battles as clients do, unless a random request ends them.
class Player : public tests::BattleAnswers<Player> {
 public:
  Player(int port, const std::string& id) : wire(port), uaid_(wire.SignIn(id)->UAID()) {}

  tests::GameClient wire;
  int uaid() const { return uaid_; }
  template <class Message, class... Fields>
  void Send(const Fields&... fields) {
    wire.Send<Message>(fields...);
  }

 private:
  const int uaid_;
};

struct AnyRequests : testing::Test {
  static constexpr int Players = 10;

  const tests::TemporaryFolder folder;
  const std::string accounts = folder.At("accounts");
  tests::GameServer game{accounts};
  std::optional<Player> players[Players + 1];  // the last one is for RepeatsRequest, and is in no battle
  tests::AnyMessage any{
      "C2S_", {PacketId<C2S_Account_Drop>, PacketId<C2S_CreateGuest>, PacketId<C2S_Login>, PacketId<C2S_KeyLogin>,
                  PacketId<C2S_AuthLogin>, PacketId<C2S_Matching_Enter>, PacketId<C2S_Matching_Exit>,
                  PacketId<C2S_Battle_Zone_Create>, PacketId<C2S_Battle_Zone_Exit>, PacketId<C2S_Battle_Zone_Giveup>,
                  PacketId<C2S_User_Battle_ReEnter>}};

  void SetUp() override {
    engine::reported.Clear();  // exceptions that refuse a request are allowed here
    game.Order(fmt::format("chance {}", any.RandomBelow(1'000'000)));
    backend::LoadTables(backend::BesideProgram("content/patch"));
  }

  Player& ConnectedPlayer(int index) {
    std::optional<Player>& player = players[index];
    if (player && !player->wire.ended()) return *player;
    player.emplace(game.port(), fmt::format("player {}", index));
    player->Send<C2S_User_Load_Data>(0);
    constexpr BattleZoneType Ways[] = {BattleZoneType::PVP_Matching, BattleZoneType::Coop_Matching};
    if (index < Players) player->Send<C2S_Matching_Enter>(static_cast<int>(Ways[any.RandomBelow(2)]), 0);
    return *player;
  }

  // All messages that have come for the player. The answer to a request that does nothing marks their end.
  static std::vector<Packet> ReceivedAnswers(Player& player) {
    player.Send<C2S_KeepAlive>(0);
    std::vector<Packet> all;
    for (auto one = player.wire.Receive(); one && one->Id() != PacketId<S2C_KeepAlive>; one = player.wire.Receive())
      all.push_back(*one);
    return all;
  }

  void SendRequests(int index) {
    Player& player = ConnectedPlayer(index);
    any.about = {player.uaid(), player.zone};
    for (int count = any.RandomBelow(20); count > 0; --count) {
      const auto [request, code] = any.Next();
      if (request.Id() == PacketId<C2S_KeepAlive>) continue;  // for ReceivedAnswers
      engine::Log(fmt::format("player {}: {}", index, code));
      player.wire.Send(request);
    }
    for (auto answers = ReceivedAnswers(player); !answers.empty(); answers = ReceivedAnswers(player))
      for (const Packet& answer : answers) {
        if (any.RandomBelow(10) == 0) any.CollectNumbers(answer);
        if (any.RandomBelow(50)) player.Answer(answer);
      }
    if (any.RandomBelow(200) == 0) players[index].reset();
    game.WaitForAnswers();  // so that the server knows who has gone
  }

  void AdvanceTime() {
    const std::string orders[] = {"match", "advance 1", "advance 3", "advance 20", "finish", "step", "give 2 1000",
        "give 21 300", "mail 9001000 1 A pack", "advance 90000"};
    const std::string& order = orders[any.RandomBelow(any.RandomBelow(10) ? 4 : std::size(orders))];
    engine::Log(order);
    game.Order(order);
  }

  // ---- what must never happen to accounts ----

  // All that the account owns, with its count.
  static std::map<std::string, std::int64_t> Owned(const backend::Account& account) {
    std::map<std::string, std::int64_t> owned;
    for (const auto& item : account.items) owned[fmt::format("item {}", item.id)] = item.count;
    for (const auto& card : account.cards) {
      owned[fmt::format("level of card {}", card.id)] = card.level;
      owned[fmt::format("copies of card {}", card.id)] = card.count;
    }
    for (const auto& ticket : account.tickets) owned[fmt::format("ticket {}", ticket.id)] = ticket.count;
    for (const auto& pack : account.packs) owned["packs"] += pack.id != 0;
    owned["avatars"] = std::ssize(account.avatars);
    owned["emoticons"] = std::ssize(account.emoticons);
    return owned;
  }

  void CheckAccounts() {
    const backend::AccountStore store(accounts);
    for (const auto& account : store.All()) {
      for (const auto& [what, count] : Owned(*account)) EXPECT_GE(count, 0) << account->uaid << ": " << what;
      for (const auto& card : account->cards) EXPECT_TRUE(TBL::CARDDATA_TABLE::FindById(card.id)) << card.id;
      for (const auto& deck : account->decks)
        for (const int card : deck.cards) EXPECT_TRUE(!card || account->LevelOf(card)) << "a deck has " << card;
    }
  }

  // A request that is sent again must not give the player anything more, unless it costs something.
  void RepeatsRequest() {
    Player& player = ConnectedPlayer(Players);
    const auto [request, code] = any.Next();
    if ((request.Id() & 0xFF) != 3) return;  // only requests about the account
    engine::Log(fmt::format("player {}: {}", Players, code));
    const auto owned = [&] { return Owned(*backend::AccountStore(accounts).Find(player.uaid())); };
    const auto gains = [&] {
      game.WaitForAnswers();  // all earlier requests are answered, and their changes saved
      auto before = owned();
      player.wire.Send(request);
      game.WaitForAnswers();
      std::string gained;
      bool paid = false;
      for (const auto& [what, count] : owned()) {
        if (count > before[what]) gained += fmt::format("{} from {} to {}, ", what, before[what], count);
        paid = paid || count < before[what];
      }
      return paid ? "" : gained;
    };
    if (!gains().empty()) EXPECT_EQ(gains(), "") << "for asking again: " << code;
    for (const Packet& answer : ReceivedAnswers(player)) any.CollectNumbers(answer);
  }
};

TEST_F(AnyRequests, DISABLED_EndNothing) {
  for (int i = 0; i < 2000 && !HasFailure(); ++i) {
    SendRequests(any.RandomBelow(Players));
    if (any.RandomBelow(10) == 0) AdvanceTime();
    RepeatsRequest();
    if (any.RandomBelow(100) == 0) CheckAccounts();
  }
  game.Kill();
  CheckAccounts();
  game.Start();
  EXPECT_EQ(tests::GameClient(game.port()).SignIn("player 1")->Result(), 0);
}

}  // namespace
