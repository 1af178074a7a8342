#include "net/session.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/main_thread.h"
#include "shop/shop_packets.h"
#include "tests/content.h"
#include "tests/net/network_fixture.h"

namespace NetworkVeltrane {
namespace {

using tests::NetworkTest;

// Each SessionTest runs twice. With a simulated clock, the main thread receives the packets. With the real clock, an
// I/O thread receives them.
struct SessionTest : tests::NetworkTest, testing::WithParamInterface<bool> {
  void SetUp() override {
    engine::Clock::simulated = GetParam();
    NetworkTest::SetUp();
  }
  void TearDown() override {
    NetworkTest::TearDown();
    engine::Clock::simulated = true;
    tests::RunFrames(1);  // a frame with a simulated clock ends the I/O thread
  }
};
INSTANTIATE_TEST_SUITE_P(Runs, SessionTest, testing::Values(true, false),
    [](const auto& run) { return run.param ? "MainThread" : "IoThread"; });

int last_number = 0;  // the number in the last packet that was handled
void CheckNumber(const S2C_User_Now& next) { EXPECT_EQ(next.TTime(), ++last_number); }

TEST_P(SessionTest, PacketsArriveOnceAndInOrder) {
  constexpr int Count = 100'000;
  tests::FakeServer server([](const Packet&) {
    tests::FakeServer::Answers answers;
    for (int i = 1; i <= Count; ++i) answers.push_back(Build<S2C_User_Now>(i));
    return answers;
  });
  last_number = 0;
  PacketHandler::Instance().AddAction(CheckNumber);
  Connect(server);
  // Game time stands still meanwhile. Otherwise, the client could disconnect, since its request for the time gets no
  // answer.
  EXPECT_TRUE(WaitUntil([] { return last_number >= Count; }, 0));
  EXPECT_EQ(server.Names(), "C2S_Time_Sync");
}

TEST_P(SessionTest, ADamagedStreamEndsTheConnection) {
  tests::FakeServer server;
  last_number = 0;
  PacketHandler::Instance().AddAction(CheckNumber);
  Connect(server);
  server.Send(Build<S2C_User_Now>(1));
  server.Send(std::string(7, '\0'));
  ASSERT_TRUE(WaitUntil([&] { return session().IsConnected == Connection::DISCONNECT; }));
  EXPECT_EQ(last_number, 1);
  EXPECT_EQ(Session::LastError(), "ReceiveCallback Func : a frame of 0 bytes, id 0");

  Connect(server);  // the new connection starts without the damaged bytes
  last_number = 0;
  ASSERT_TRUE(WaitUntil([&] { return server.Received().size() == 2; }));
  server.Send(Build<S2C_User_Now>(1));
  EXPECT_TRUE(WaitUntil([] { return last_number == 1; }));
}

// A server that does not answer connection attempts, since the queue of its listener is full.
struct UnresponsiveServer {
  UnresponsiveServer() {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof address;
    auto* const generic_address = reinterpret_cast<sockaddr*>(&address);
    bind(listener, generic_address, size);
    listen(listener, 0);
    getsockname(listener, generic_address, &size);
    connect(filler, generic_address, size);
    port = ntohs(address.sin_port);
  }
  ~UnresponsiveServer() {
    close(filler);
    close(listener);
  }
  int listener = socket(AF_INET, SOCK_STREAM, 0), filler = socket(AF_INET, SOCK_STREAM, 0), port = 0;
};

TEST_F(NetworkTest, AFailedConnectionAttemptIsReportedOnce) {
  const UnresponsiveServer unresponsive;
  const struct {
    const char* address;
    int port;
    bool times_out;
    const char* log;
  } cases[] = {
      {"127.0.0.1", 1, false, "Connectcallback Func : ConnectionRefused"},  // no server uses this port
      {"localhost", 80, false, "Connectcallback Func : InvalidArgument"},   // the address must be numeric
      {"127.0.0.1", unresponsive.port, true, ""},
  };
  for (const auto& [address, port, times_out, log] : cases) {
    int disconnections = 0, ended_attempts = 0;
    std::vector<std::string> lines;
    const Action<engine::LogKind, std::string> listener{
        &Network(), [&](auto, std::string line) { lines.push_back(line); }};
    engine::logged.Add(listener);
    const Action<> count_disconnection{&Network(), [&] { ++disconnections; }};
    sessions().OnSessionDisconnected.Add(count_disconnection);
    Network().ReqConnect_ToLoginServer(address, port, {&Network(), [&] { ++ended_attempts; }});
    EXPECT_EQ(session().IsConnected, Connection::REQUEST);
    Network().ReqConnect_ToLoginServer(address, port, {&Network(), [&] { ADD_FAILURE() << "two attempts at once"; }});
    const double start = engine::Clock::real;
    ASSERT_TRUE(WaitUntil([&] { return ended_attempts > 0; }, 0.1f)) << address;
    const bool has_timed_out = engine::Clock::real - start >= 5;  // seconds
    EXPECT_EQ(has_timed_out, times_out) << address;
    EXPECT_EQ(session().IsConnected, Connection::DISCONNECT);
    EXPECT_EQ(disconnections, 1) << address;
    if (*log) EXPECT_THAT(lines, testing::Contains(log));
    engine::logged.Remove(listener);
    sessions().OnSessionDisconnected.Remove(count_disconnection);
  }
}

TEST_F(NetworkTest, AReplacedConnectionAttemptDoesNotCallBack) {
  const tests::FakeServer first, second;
  std::string ended;
  for (const auto& [server, name] : {std::pair(&first, '1'), std::pair(&second, '2')}) {
    Connect(*server, {&Network(), [&ended, name] { ended += name; }});
    if (name == '1') session().DisconnectFromServer();
  }
  ASSERT_TRUE(WaitUntil([&] { return second.Names() == "C2S_Time_Sync"; }));
  tests::RunFrames(3);
  EXPECT_EQ(ended, "2");
}

TEST_F(NetworkTest, AnUnresponsiveServerIsDisconnectedAfterFifteenSeconds) {
  const tests::FakeServer server;
  Connect(server);
  const double since = engine::Clock::real;
  EXPECT_FALSE(sessions().IsAnswerOverdue());
  ASSERT_TRUE(WaitUntil([] { return sessions().IsAnswerOverdue(); }, 0.1f))
      << "the player is told long before the connection is closed";
  EXPECT_NEAR(engine::Clock::real - since, 3, 0.5);
  ASSERT_TRUE(WaitUntil([] { return Notice() != ""; }, 0.1f));
  EXPECT_FALSE(sessions().IsAnswerOverdue());
  EXPECT_NEAR(engine::Clock::real - since, 15, 1);
}

TEST_F(NetworkTest, ASlowAnswerIsNoticedSoonerWhileThePlayerWaits) {
  const tests::FakeServer server;
  Connect(server);
  tests::RunFrames(15);  // 1.5 seconds
  EXPECT_FALSE(sessions().IsAnswerOverdue()) << "the player is not waiting for an answer";
  Network().TryBeginRequest<C2S_User_Shop_Buy>();
  tests::RunFrames(11);  // 1.1 seconds
  EXPECT_TRUE(sessions().IsAnswerOverdue());
  sessions().TimeSync(0, 0);  // simulates the server's answer to a time request
  EXPECT_TRUE(sessions().IsAnswerOverdue()) << "this answer belongs to a time request from before the player's request";
  sessions().TimeSync(0, 0);
  EXPECT_FALSE(sessions().IsAnswerOverdue());
  tests::RunFrames(3);
  Network().TryBeginRequest<C2S_User_Shop_Rotate>();  // also sends a time request, to test whether the server responds
  // Every 3 seconds, the client checks whether the latest time request has been answered. The next check falls into
  // these five frames. It finds no answer, but the request is too new for the answer to be overdue.
  tests::RunFrames(5);
  EXPECT_FALSE(sessions().IsAnswerOverdue()) << "the player has waited for half a second only";
}

TEST_F(NetworkTest, AMissingInternetConnectionIsReportedAfterTenSeconds) {
  {
    const tests::BuiltInAssets config_with_unreachable_host(
        {{"ServiceConfig/network_config.json", R"({"PingAddress": "127.0.0.1:1"})"}});
    sessions().TestConnection();
  }
  tests::RunFrames(9, 1);
  EXPECT_EQ(Notice(), "");
  tests::RunFrames(3, 1);
  EXPECT_EQ(Notice(), "인터넷 상태가 불안정 합니다.");
}

TEST_F(NetworkTest, AFailedSendDoesNotBlockTheNextOne) {
  constexpr int MainCommand = 3, SubCommand = 144;  // the packet type of C2S_User_Now
  EXPECT_TRUE(Network().IsEnableSendPacket(MainCommand, SubCommand));
  Network().SetPacketResponseInfo(MainCommand, SubCommand, /*is_answered=*/false);
  EXPECT_FALSE(Network().IsEnableSendPacket(MainCommand, SubCommand));
  EXPECT_FALSE(Network().SendToServer(Build<C2S_User_Now>(0)));
  EXPECT_TRUE(Network().IsEnableSendPacket(MainCommand, SubCommand));

  tests::FakeServer server;
  Connect(server);
  EXPECT_FALSE(Network().SendToServer(Packet(7, std::vector<std::uint8_t>(MaxFrameSize)))) << "too long";
  Network().SetPacketResponseInfo(MainCommand, SubCommand, /*is_answered=*/false);
  EXPECT_TRUE(Network().SendToServer(Build<C2S_User_Now>(0)));
  EXPECT_FALSE(Network().IsEnableSendPacket(MainCommand, SubCommand));
  Network().ClearPacketResponseInfo();
  EXPECT_TRUE(Network().IsEnableSendPacket(MainCommand, SubCommand));
}

}  // namespace
}  // namespace NetworkVeltrane
