#include "engine/socket.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>

#include "engine/main_thread.h"
#include "tests/loopback_server.h"
#include "tests/support.h"
#include "tests/wait_until.h"

using engine::Clock, engine::SocketError, engine::SocketOption, engine::TcpSocket, tests::LoopbackServer;

// Each test runs twice: if Clock::simulated is true, callbacks run on the main thread, otherwise on the I/O thread.
struct SocketTest : testing::TestWithParam<bool> {
  void SetUp() override { Clock::simulated = GetParam(); }
  void TearDown() override {
    Clock::simulated = true;
    tests::RunFrames(1);
  }
  static bool WaitUntil(const std::function<bool()>& condition) {
    return tests::WaitUntil(condition, [] { tests::RunFrames(1, 0.001f); });
  }
};
INSTANTIATE_TEST_SUITE_P(Runs, SocketTest, testing::Values(true, false),
    [](const auto& run) { return run.param ? "CallbacksOnMainThread" : "CallbacksOnIoThread"; });

TEST_P(SocketTest, SentDataArrivesCompleteAndInOrder) {
  std::string expected;
  for (int i = 0; i < 40; ++i) expected += std::string(50'000, static_cast<char>('a' + i % 26));
  const LoopbackServer echo([&](int connection) {
    std::string all(expected.size(), ' ');
    recv(connection, all.data(), all.size(), MSG_WAITALL);
    LoopbackServer::Write(connection, all);
  });

  TcpSocket socket("127.0.0.1", echo.port());
  socket.Set(SocketOption::KeepAlive, 1);
  socket.Set(SocketOption::KeepAliveTime, 10'000);
  EXPECT_EQ(socket.Get(SocketOption::KeepAliveTime), 10'000);
  std::atomic<int> connect_error = -1, end_error = -1;  // -1 until the callback has run
  std::atomic<int> sent_count = 0;
  EXPECT_FALSE(socket.last_operation_succeeded());
  socket.Connect([&](SocketError error) { connect_error = static_cast<int>(error); });
  ASSERT_TRUE(WaitUntil([&] { return connect_error >= 0; }));
  EXPECT_EQ(connect_error, 0);
  EXPECT_TRUE(socket.last_operation_succeeded());
  EXPECT_TRUE(socket.Established());
  socket.Set(SocketOption::NoDelay, 1);

  for (int i = 0; i < 40; ++i)
    socket.Send(std::vector<std::uint8_t>(50'000, static_cast<std::uint8_t>('a' + i % 26)),
        [&](SocketError error) { sent_count += error == SocketError::Success; });
  std::string received;
  std::vector<std::uint8_t> buffer(8192);
  std::function<void(SocketError, size_t)> next = [&](SocketError error, size_t count) {
    received.append(buffer.begin(), buffer.begin() + static_cast<long>(count));
    if (count > 0)
      socket.Receive(buffer, next);
    else
      end_error = static_cast<int>(error);
  };
  socket.Receive(buffer, next);
  ASSERT_TRUE(WaitUntil([&] { return end_error >= 0; }));
  EXPECT_EQ(end_error, 0);  // the other side has closed the connection, which is no error
  EXPECT_EQ(sent_count, 40);
  EXPECT_TRUE(received == expected);
  EXPECT_FALSE(socket.Established());
}

static bool HasIpv6Loopback() {
  sockaddr_in6 address{};
  address.sin6_family = AF_INET6;
  address.sin6_addr = in6addr_loopback;
  const int probe = socket(AF_INET6, SOCK_STREAM, 0);
  const bool is_bound = bind(probe, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
  close(probe);
  return is_bound;
}

TEST_P(SocketTest, FailuresAreReportedAsSocketErrors) {
  // "localhost" is an invalid argument, since only numeric addresses are accepted.
  for (const auto& [address, port, expected] :
      {std::tuple{"127.0.0.1", 1, SocketError::ConnectionRefused}, {"localhost", 80, SocketError::InvalidArgument},
          {"::1", 1, SocketError::ConnectionRefused}, {"127.0.0.1", 65536, SocketError::InvalidArgument}}) {
    if (address == std::string_view("::1") && !HasIpv6Loopback()) continue;
    TcpSocket socket(address, port);
    std::atomic<int> result = -1;
    socket.Connect([&](SocketError error) { result = static_cast<int>(error); });
    ASSERT_TRUE(WaitUntil([&] { return result >= 0; }));
    EXPECT_EQ(static_cast<SocketError>(int{result}), expected) << address;
    EXPECT_FALSE(socket.last_operation_succeeded());
  }
}

TEST_P(SocketTest, ADestroyedSocketReleasesItsCallbacksWithoutRunningThem) {
  const LoopbackServer server([](int connection) { LoopbackServer::Read(connection, "never"); });
  const auto buffer = std::make_shared<std::vector<std::uint8_t>>(100);
  std::atomic<bool> connected = false, received = false;
  {
    TcpSocket socket("127.0.0.1", server.port());
    socket.Connect([&](SocketError) { connected = true; });
    ASSERT_TRUE(WaitUntil([&] { return bool(connected); }));
    socket.Receive(*buffer, [&received, buffer](SocketError, size_t) { received = true; });
    tests::RunFrames(2);
    EXPECT_GT(buffer.use_count(), 1);
  }
  EXPECT_TRUE(WaitUntil([&] { return buffer.use_count() == 1; }));
  EXPECT_FALSE(received);
}

TEST_P(SocketTest, AllDataIsSentBeforeTheSocketCloses) {
  // A closed socket drops its remaining data if sending takes longer than close_timeout. This test needs a longer
  // timeout than usual, because on a busy machine the server may not read for several seconds.
  const auto usual_timeout = TcpSocket::close_timeout.exchange(std::chrono::minutes(3));
  constexpr size_t Count = 200, Size = 50'000;  // more than the system can buffer
  std::atomic<size_t> arrived = 0;
  std::atomic<bool> ended = false;
  const LoopbackServer server([&](int connection) {
    std::vector<char> some(Size);
    for (ssize_t count; (count = recv(connection, some.data(), some.size(), 0)) > 0;) arrived += count;
    ended = true;
  });
  TcpSocket socket("127.0.0.1", server.port());
  std::atomic<bool> connected = false;
  socket.Connect([&](SocketError) { connected = true; });
  ASSERT_TRUE(WaitUntil([&] { return bool(connected); }));
  for (size_t i = 0; i < Count; ++i) socket.Send(std::vector<std::uint8_t>(Size, '.'), nullptr);
  socket.Shutdown();
  socket.Close();
  EXPECT_TRUE(WaitUntil([&] { return bool(ended); }));
  EXPECT_EQ(arrived, Count * Size);
  TcpSocket::close_timeout = usual_timeout;
}

TEST_P(SocketTest, AnExceptionInACallbackDoesNotStopOtherCallbacks) {
  tests::ExpectFault("handled badly");
  const LoopbackServer server([](int connection) { LoopbackServer::Write(connection, "!"); });
  TcpSocket socket("127.0.0.1", server.port());
  std::atomic<bool> received = false;
  std::vector<std::uint8_t> buffer(1);
  socket.Connect([&](SocketError) {
    socket.Receive(buffer, [&](SocketError, size_t) { received = true; });
    throw std::runtime_error("handled badly");
  });
  EXPECT_TRUE(WaitUntil([&] { return bool(received); }));
  tests::RunFrames(1);
}
