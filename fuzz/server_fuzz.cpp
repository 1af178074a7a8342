// Ten players send random requests to the game server while they play. Another player repeats random requests, to find
// those that give something for free each time. This test is disabled in normal test runs; tools/fuzz runs it many
// times.
#include <fmt/format.h>

#include "backend/game/account_store.h"
#include "backend/game/game_data.h"
#include "backend/program.h"
#include "fuzz/message_generator.h"
#include "protocol/account_generated.h"
#include "tests/backend/battle_client.h"
#include "tests/backend/game_client.h"
#include "tests/content.h"
#include "tests/support.h"

using namespace NetworkVeltrane;

namespace {

// A player who answers the server's messages during battles, as the real client does.
class Player : public tests::BattleClient<Player> {
 public:
  Player(int port, const std::string& id) : client(port), uaid_(client.SignIn(id)->UAID()) {}

  tests::GameClient client;
  int uaid() const { return uaid_; }
  template <class Message, class... Fields>
  void Send(const Fields&... fields) {
    client.Send<Message>(fields...);
  }

 private:
  const int uaid_;
};

struct ServerFuzz : testing::Test {
  static constexpr int PlayerCount = 10;

  const tests::TemporaryFolder folder;
  const std::string accounts_folder = folder.At("accounts");
  tests::GameServer game_server{accounts_folder};
  std::optional<Player> players[PlayerCount + 1];  // the last player is only for CheckRepeatedRequest
  tests::MessageGenerator generator{
      "C2S_", /*rare_ids=*/{PacketId<C2S_Account_Drop>, PacketId<C2S_CreateGuest>, PacketId<C2S_Login>,
          PacketId<C2S_KeyLogin>, PacketId<C2S_AuthLogin>, PacketId<C2S_Matching_Enter>, PacketId<C2S_Matching_Exit>,
          PacketId<C2S_Battle_Zone_Create>, PacketId<C2S_Battle_Zone_Exit>, PacketId<C2S_Battle_Zone_Giveup>,
          PacketId<C2S_User_Battle_ReEnter>}};

  void SetUp() override {
    // Removes the listener that makes the test fail when an error is reported, since random requests may cause errors.
    engine::ErrorReported.Clear();
    game_server.Order(fmt::format("chance {}", generator.RandomBelow(1'000'000)));  // seeds the server's random numbers
    backend::LoadTables(backend::BesideProgram("content/patch"));
  }

  Player& ConnectedPlayer(int index) {
    std::optional<Player>& player = players[index];
    if (player && !player->client.ended()) return *player;
    player.emplace(game_server.port(), fmt::format("player {}", index));
    player->Send<C2S_User_Load_Data>(0);
    constexpr BattleZoneType Modes[] = {BattleZoneType::PVP_Matching, BattleZoneType::Coop_Matching};
    if (index < PlayerCount) player->Send<C2S_Matching_Enter>(static_cast<int>(Modes[generator.RandomBelow(2)]), 0);
    return *player;
  }

  // Returns all messages from the server that the player has not received yet.
  static std::vector<Packet> ReceiveMessages(Player& player) {
    player.Send<C2S_KeepAlive>(0);  // the answer to this comes last, and marks the end
    std::vector<Packet> received;
    for (auto message = player.client.Receive(); message && message->Id() != PacketId<S2C_KeepAlive>;
        message = player.client.Receive())
      received.push_back(*message);
    return received;
  }

  void SendRequests(int index) {
    Player& player = ConnectedPlayer(index);
    generator.frequent_numbers = {player.uaid(), player.zone};
    for (int count = generator.RandomBelow(20); count > 0; --count) {
      const auto [request, cpp_code] = generator.Next();
      if (request.Id() == PacketId<C2S_KeepAlive>) continue;  // ReceiveMessages would stop at its answer
      engine::Log(fmt::format("player {}: {}", index, cpp_code));
      player.client.Send(request);
    }
    for (auto received = ReceiveMessages(player); !received.empty(); received = ReceiveMessages(player))
      for (const Packet& message : received) {
        if (generator.RandomBelow(10) == 0) generator.CollectNumbers(message);
        if (generator.RandomBelow(50)) player.Answer(message);
      }
    if (generator.RandomBelow(200) == 0) players[index].reset();
    // The player may have disconnected. This waits until the server has noticed it.
    game_server.WaitForAnswers();
  }

  void GiveRandomOrder() {
    // The first four orders, which let the battles go on, are much more frequent.
    const std::string orders[] = {"match", "advance 1", "advance 3", "advance 20", "finish", "step", "give 2 1000",
        "give 21 300", "mail 9001000 1 A pack", "advance 90000"};
    const bool is_frequent = generator.RandomBelow(10) > 0;
    const std::string& order = orders[generator.RandomBelow(is_frequent ? 4 : std::size(orders))];
    engine::Log(order);
    game_server.Order(order);
  }

  // ---- checks of the accounts ----

  // Returns the amounts of all that the account owns, by name.
  static std::map<std::string, std::int64_t> Possessions(const backend::Account& account) {
    std::map<std::string, std::int64_t> amounts;
    for (const auto& item : account.items) amounts[fmt::format("item {}", item.id)] = item.count;
    for (const auto& card : account.cards) {
      amounts[fmt::format("level of card {}", card.id)] = card.level;
      amounts[fmt::format("copies of card {}", card.id)] = card.count;
    }
    for (const auto& ticket : account.tickets) amounts[fmt::format("ticket {}", ticket.id)] = ticket.count;
    for (const auto& pack : account.packs) amounts["packs"] += pack.id != 0;
    amounts["avatars"] = std::ssize(account.avatars);
    amounts["emoticons"] = std::ssize(account.emoticons);
    return amounts;
  }

  void CheckAccounts() {
    const backend::AccountStore store(accounts_folder);
    for (const auto& account : store.All()) {
      for (const auto& [name, amount] : Possessions(*account)) EXPECT_GE(amount, 0) << account->uaid << ": " << name;
      for (const auto& card : account->cards) EXPECT_TRUE(TBL::CARDDATA_TABLE::FindById(card.id)) << card.id;
      for (const auto& deck : account->decks)
        for (const int card : deck.cards)
          EXPECT_TRUE(!card || account->LevelOf(card))
              << "a deck has the card " << card << ", which the player doesn't own";
    }
  }

  // Checks that the player can't get something for free twice by repeating a random request.
  void CheckRepeatedRequest() {
    Player& player = ConnectedPlayer(PlayerCount);
    const auto [request, cpp_code] = generator.Next();
    if ((request.Id() & 0xFF) != 3) return;  // the low byte is 3 in requests about the account
    engine::Log(fmt::format("player {}: {}", PlayerCount, cpp_code));
    const auto possessions = [&] { return Possessions(*backend::AccountStore(accounts_folder).Find(player.uaid())); };
    const auto send_and_list_free_gains = [&] {
      game_server.WaitForAnswers();  // afterwards, the changes of all earlier requests are saved
      auto previous = possessions();
      player.client.Send(request);
      game_server.WaitForAnswers();
      std::string gained;
      bool paid = false;
      for (const auto& [name, amount] : possessions()) {
        if (amount > previous[name]) gained += fmt::format("{} from {} to {}, ", name, previous[name], amount);
        paid = paid || amount < previous[name];
      }
      return paid ? "" : gained;
    };
    const bool gives_something_free = !send_and_list_free_gains().empty();
    if (gives_something_free)
      EXPECT_EQ(send_and_list_free_gains(), "")
          << "the player gets something for free each time this is sent: " << cpp_code;
    for (const Packet& message : ReceiveMessages(player)) generator.CollectNumbers(message);
  }
};

TEST_F(ServerFuzz, DISABLED_RandomRequestsNeitherCrashTheServerNorDamageAccounts) {
  for (int i = 0; i < 2000 && !HasFailure(); ++i) {
    SendRequests(generator.RandomBelow(PlayerCount));
    if (generator.RandomBelow(10) == 0) GiveRandomOrder();
    CheckRepeatedRequest();
    if (generator.RandomBelow(100) == 0) CheckAccounts();
  }
  game_server.Kill();
  CheckAccounts();
  game_server.Start();
  EXPECT_EQ(tests::GameClient(game_server.port()).SignIn("player 1")->Result(), 0);
}

}  // namespace
