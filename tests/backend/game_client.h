#pragma once
// A client without a user interface, for tests of the game server. The test sends requests through it, and reads the
// server's messages.
#include <sys/socket.h>
#include <unistd.h>

#include "protocol/account_generated.h"
#include "protocol/enums.h"
#include "protocol/frame.h"
#include "protocol/login_generated.h"
#include "tests/game_server.h"
#include "tests/loopback_server.h"

namespace tests {

class GameClient {
 public:
  explicit GameClient(int port) : connection_(LoopbackServer::Connect(port)) {
    const timeval limit{.tv_sec = 180, .tv_usec = 0};  // more than any answer takes, even on a busy machine
    setsockopt(connection_, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
  }
  ~GameClient() { close(connection_); }
  GameClient(const GameClient&) = delete;

  template <class Message, class First = typename Message::Fields, class... Rest>
  void Send(const First& first = {}, const Rest&... rest) {
    Send(NetworkVeltrane::Build<Message>(first, rest...));
  }
  void Send(const NetworkVeltrane::Packet& packet) {
    const auto frame = NetworkVeltrane::Frame(packet);
    LoopbackServer::Write(connection_, std::string(frame.begin(), frame.end()));
  }
  // Returns the next message, or nothing when the server has closed the connection. If `waits` is false, also returns
  // nothing when no message has arrived.
  std::optional<NetworkVeltrane::Packet> Receive(bool waits = true) {
    while (!ended_) {
      if (auto packet = reader_.Next()) return packet;
      const auto free = reader_.PrepareSpace();
      const ssize_t count = recv(connection_, free.data(), free.size(), waits ? 0 : MSG_DONTWAIT);
      if (count < 0 && waits) throw std::runtime_error("no answer");
      if (count < 0 && errno == EAGAIN) return {};
      ended_ = count <= 0;
      if (!ended_) reader_.Received(static_cast<size_t>(count));
    }
    return {};
  }
  bool ended() const { return ended_; }
  // Returns the next message of the type `Message`, and drops all messages before it. Null when the server has closed
  // the connection.
  template <class Message>
  engine::Shared<const Message> Next() {
    while (const auto packet = Receive())
      if (auto message = packet->Read<Message>()) return message;
    return nullptr;
  }
  template <class Answer, class Message, class First = typename Message::Fields, class... Rest>
  engine::Shared<const Answer> Ask(const First& first = {}, const Rest&... rest) {
    Send<Message>(first, rest...);
    return Next<Answer>();
  }

  engine::Shared<const NetworkVeltrane::S2C_Login> SignIn(const std::string& id) {
    using namespace NetworkVeltrane;
    return Ask<S2C_Login, C2S_Login>(
        {.AccountID = id, .Password = "1234", .OsType = OSType::android, .EProtocolVersion = ProtocolVersion::Current});
  }
  engine::Shared<const NetworkVeltrane::S2C_Login> SignIn(
      NetworkVeltrane::AuthType type, const std::string& token, const std::string& sub_token = "") {
    using namespace NetworkVeltrane;
    return Ask<S2C_Login, C2S_AuthLogin>({.EProtocolVersion = ProtocolVersion::Current,
        .EOSType = OSType::android,
        .EAuthType = type,
        .SAuthToken = token,
        .SSubAuthToken = sub_token});
  }

 private:
  const int connection_;
  NetworkVeltrane::FrameReader reader_;
  bool ended_ = false;
};

// Adds up the counts of the item with the id `item` in `items`, a list of ItemInfo from a message.
inline int Count(const auto& items, int item) {
  int count = 0;
  for (const NetworkVeltrane::ItemInfo* info : items) count += info->ItemID() == item ? info->ItemCount() : 0;
  return count;
}

}  // namespace tests
