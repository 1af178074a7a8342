#include <sys/resource.h>
#include <time.h>

#include "protocol/shop_generated.h"
#include "tests/backend/game_client.h"
#include "tests/content.h"
#include "tests/support.h"
#include "tests/wait_until.h"

using namespace NetworkVeltrane;
using tests::GameClient, tests::GameServer;

struct BackendLogin : testing::Test {
  const tests::TemporaryFolder folder;
  const std::string accounts_folder = folder.At("accounts");
};

TEST_F(BackendLogin, AGuestCanSignInAgainAfterTheServerWasKilled) {
  int account = 0;
  std::string token, sub_token, name;
  {
    const GameServer server(accounts_folder);
    GameClient client(server.port());
    const auto login = client.SignIn(AuthType::Guest, "");
    ASSERT_EQ(login->Result(), 0);
    account = login->UAID();
    token = login->SGuestID();
    sub_token = login->SGuestSubID();
    EXPECT_FALSE(token.empty());
    name = client.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(account)->NickName();
    EXPECT_TRUE(client.Next<S2C_User_Load_SubData>());
  }
  const GameServer server(accounts_folder);
  GameClient client(server.port()), thief(server.port());
  EXPECT_NE(thief.SignIn(AuthType::Guest, token, "another")->Result(), 0);
  const auto login = client.SignIn(AuthType::Guest, token, sub_token);
  EXPECT_EQ(login->UAID(), account);
  EXPECT_TRUE(login->SGuestID().empty());
  EXPECT_EQ((client.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(account)->NickName()), name);
}

TEST_F(BackendLogin, ASecondDeviceSignsTheFirstOneOut) {
  const GameServer server(accounts_folder, 0, {"--password", "1234"});
  GameClient first(server.port()), second(server.port());
  const int account = first.SignIn("anna")->UAID();
  EXPECT_EQ(second.SignIn("anna")->UAID(), account);
  EXPECT_EQ(first.Next<S2C_User_Kick_Out>()->Reason(), 0);
}

// Guests can link their account to an Apple account. If the server's answer is lost, the device still signs in with the
// guest's tokens. So these tokens must stay valid, and linking the account again must succeed.
TEST_F(BackendLogin, ALinkedGuestCanSignInWithTheOldTokensAndLinkAgain) {
  const GameServer server(accounts_folder);
  GameClient guest(server.port()), returned_guest(server.port()), other(server.port());
  const auto link = [](GameClient& client) {
    return client.Ask<S2C_Guest_Link, C2S_Guest_Link>(AuthType::Apple, "a token")->NResult();
  };
  const auto login = guest.SignIn(AuthType::Guest, "");
  EXPECT_EQ(link(guest), 0);
  EXPECT_EQ(returned_guest.SignIn(AuthType::Guest, login->SGuestID(), login->SGuestSubID())->UAID(), login->UAID());
  EXPECT_EQ(link(returned_guest), 0);
  EXPECT_EQ(returned_guest.SignIn(AuthType::Apple, "a token")->UAID(), login->UAID());
  other.SignIn("anna");
  EXPECT_EQ(link(other), 3) << "the token belongs to the guest's account";
}

// The order "move" makes clients connect again. A purchase that still arrives on the old connection must not take
// effect, since the client would never get the answer.
TEST_F(BackendLogin, RequestsOnTheOldConnectionAreIgnoredAfterAMove) {
  const GameServer server(accounts_folder);
  GameClient client(server.port()), moved(server.port());
  const int account = client.SignIn("anna")->UAID();
  const auto gold = [](GameClient& player) {
    return tests::Count(player.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0)->Iteminfos(), 1);
  };
  // The first load of a day gives the player gold, but its answer contains the old amount. So the test loads twice.
  gold(client);
  const int old_gold = gold(client);
  server.Order("move " + server.Address());
  client.Send<C2S_User_Shop_Buy>(ShopType::Basic, PackageType::None, 301, 1);
  const int key = client.Next<S2C_ReLogin>()->NKey();
  server.WaitForAnswers();
  EXPECT_EQ((moved.Ask<S2C_KeyLogin, C2S_KeyLogin>(key, account)->NResult()), 0);
  EXPECT_EQ(gold(moved), old_gold);
}

// A client that moves to another server signs in there with a key, and doesn't load the account again. If the player
// has meanwhile used the account on another device, the client's data is out of date, so the server must refuse the
// key.
TEST_F(BackendLogin, AClientCanNotCompleteItsMoveAfterASignInOnAnotherDevice) {
  const GameServer server(accounts_folder);
  GameClient phone(server.port()), moved_phone(server.port()), tablet(server.port());
  const int account = phone.SignIn("anna")->UAID();
  server.Order("move " + server.Address());
  const int key = phone.Next<S2C_ReLogin>()->NKey();
  EXPECT_EQ(tablet.SignIn("anna")->UAID(), account);
  EXPECT_NE((moved_phone.Ask<S2C_KeyLogin, C2S_KeyLogin>(key, account)->NResult()), 0);
}

// A device that loses its network can't close its connection. If the server kept all such connections, it would reach
// its limit of open connections, and nobody else could connect.
TEST_F(BackendLogin, SilentConnectionsAreClosed) {
  const GameServer server(accounts_folder, 0, {"--silence", "10000"});
  GameClient anna(server.port()), asleep(server.port()), stranger(server.port());
  anna.SignIn("anna");
  asleep.SignIn("bert");
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE((anna.Ask<S2C_KeepAlive, C2S_KeepAlive>(0)));
    EXPECT_TRUE((stranger.Ask<S2C_KeepAlive, C2S_KeepAlive>(0)));
    server.Order("silence 6000");  // as if all clients had sent nothing for 6000 seconds
  }
  EXPECT_TRUE((anna.Ask<S2C_KeepAlive, C2S_KeepAlive>(0)));
  EXPECT_FALSE(stranger.Next<S2C_KeepAlive>());  // closed although not silent, since the client has never signed in
  EXPECT_FALSE(asleep.Next<S2C_KeepAlive>());
}

TEST_F(BackendLogin, ConnectionsBeyondTheLimitWaitUntilOthersEnd) {
  const GameServer server(accounts_folder);
  std::list<GameClient> clients;
  clients.emplace_back(server.port());
  // A server that was built with a sanitizer opens a file for its first request, so the test limits the number of open
  // files only after this request.
  clients.front().Ask<S2C_KeepAlive, C2S_KeepAlive>(0);
  const rlimit file_limit{20, 20};
  ASSERT_EQ(prlimit(server.process_id(), RLIMIT_NOFILE, &file_limit, nullptr), 0);
  while (clients.size() < 30) clients.emplace_back(server.port());
  EXPECT_TRUE((clients.front().Ask<S2C_KeepAlive, C2S_KeepAlive>(0)));

  clockid_t clock{};
  timespec before{}, after{};
  clock_getcpuclockid(server.process_id(), &clock);
  clock_gettime(clock, &before);
  usleep(500'000);
  clock_gettime(clock, &after);
  EXPECT_LT(after.tv_sec - before.tv_sec + 1e-9 * static_cast<double>(after.tv_nsec - before.tv_nsec), 0.1)
      << "the server must not use the processor while connections wait";

  while (clients.size() > 1) clients.pop_front();
  EXPECT_TRUE((clients.front().Ask<S2C_KeepAlive, C2S_KeepAlive>(0)));
}

TEST_F(BackendLogin, AControlConnectionThatReadsNoAnswersBlocksNoPlayers) {
  const GameServer server(accounts_folder);
  GameClient client(server.port());
  const int control = tests::LoopbackServer::Connect(server.control_port());
  // The server repeats each order in its answer, so the unread answers soon fill the buffers of the connection.
  const std::string order = std::string(4'000, 'x') + "\n";
  for (int i = 0; i < 4'000; ++i) tests::LoopbackServer::Write(control, order);
  EXPECT_TRUE((client.Ask<S2C_KeepAlive, C2S_KeepAlive>(0)));
  close(control);
}

TEST_F(BackendLogin, PlayersCanBeSentToAnotherPortDuringAndAfterTheSignIn) {
  const GameServer server(accounts_folder);
  const int second_port = std::stoi(server.Order("listen"));
  server.Order("redirect 127.0.0.1:" + std::to_string(second_port));
  GameClient client(server.port()), redirected(second_port);
  const auto login = client.SignIn(AuthType::Google, "a token");
  EXPECT_EQ(login->SServerIP(), "127.0.0.1");
  EXPECT_EQ(login->NServerPort(), second_port);
  const auto second_login = redirected.SignIn(AuthType::Google, "a token");
  EXPECT_TRUE(second_login->SServerIP().empty());

  server.Order("move 127.0.0.1:" + std::to_string(second_port));
  const int key = redirected.Next<S2C_ReLogin>()->NKey();
  // The server has told the client to connect again, so it must ignore this message. NTutorial must not change.
  redirected.Send<C2S_User_Tutorial_Update>(16);
  GameClient moved(second_port);
  EXPECT_EQ((moved.Ask<S2C_KeyLogin, C2S_KeyLogin>(key, second_login->UAID())->NResult()), 0);
  EXPECT_FALSE((moved.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(second_login->UAID())->NTutorial() & 16));
  EXPECT_NE((moved.Ask<S2C_KeyLogin, C2S_KeyLogin>(key, second_login->UAID())->NResult()), 0)
      << "a key is valid only once";
}

TEST_F(BackendLogin, ControlOrdersAreExecutedOrRefused) {
  const GameServer server(accounts_folder);
  GameClient client(server.port());
  server.Order("refuse 1000");
  EXPECT_EQ(client.SignIn("anna")->Result(), 1000);
  const auto before = client.Ask<S2C_Time_Sync, C2S_Time_Sync>(5, 0)->Servertimestamp();
  server.Order("advance 3600");
  EXPECT_GE((client.Ask<S2C_Time_Sync, C2S_Time_Sync>(5, 0)->Servertimestamp()), before + 3600);
  for (const char* wrong : {"dance", "event 77 0 60", "give 0 0"})
    EXPECT_THROW(server.Order(wrong), std::runtime_error) << wrong;
  EXPECT_TRUE(server.Order("received").ends_with("2/1 3/7 3/7 ")) << "a C2S_Login and two C2S_Time_Sync";
  server.Order("cut");
  EXPECT_FALSE(client.Next<S2C_KeepAlive>());
}
