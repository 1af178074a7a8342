#pragma once
#include <chrono>
#include <list>
#include <map>

#include "backend/game/account_store.h"
#include "backend/game/connection.h"
#include "backend/game/refusals.h"
#include "backend/game/schedule.h"
#include "protocol/enums.h"

namespace backend {

class Matchmaker;

// What a player bought, and from which offers; used to recognise a double press.
struct Purchase {
  ShopType shop{};
  int offer = 0, item = 0, rotations = 0;
  std::int64_t until = 0;  // when the offers change
  double time = 0;         // Unix seconds
};

struct Session {
  Session(int socket, bool on_first_port) : connection(socket), on_first_port(on_first_port) {}

  template <class Message, class... Fields>
  void Send(const Fields&... fields) {
    connection.Send(NetworkVeltrane::Build<Message>(fields...));
  }
  template <class Answer>
  void Refuse(int result) {
    connection.Send(Refusal(NetworkVeltrane::PacketId<Answer>, result));
  }

  Connection connection;
  const bool on_first_port;    // the order "listen" opens more ports
  Shared<Account> account;     // null until the player has signed in
  bool loaded = false;         // the client has received the account
  double in_battle_until = 0;  // Unix seconds; messages for the lobby are held back until then
  Purchase last_purchase;
  bool stalled = false;  // neither reads nor sends, by order of the control channel
  bool disconnected = false;
  bool ready = false;  // the last poll found the socket ready
  // When the last packet came or, before the player has signed in, when the connection began.
  std::chrono::steady_clock::time_point last_packet_at = std::chrono::steady_clock::now();
  // The last message about invited friends, so that an unchanged one is not sent again.
  NetworkVeltrane::Packet last_invitations;
};

// The stand-in game server. It runs on a single thread. The functions of handlers.h register the message handlers.
class GameServer {
 public:
  struct Options {
    std::string accounts = "accounts";  // folder of the account files
    int port = 10000, control_port = 0;
    std::string password;  // for sign-ins by account id; empty accepts any
    int silence = 300;     // seconds without a packet, or without a sign-in, after which a connection is closed
  };
  explicit GameServer(const Options& options);
  ~GameServer();

  void Run();
  // Executes one of the orders that main.cpp lists, and returns its answer. Throws if it fails.
  std::string ExecuteOrder(const std::string& order);

  int port() const { return listeners_.front().port(); }
  int control_port() const { return control_listener_.port(); }

  // Registers the handler of a message. `OnFromAnyone` also handles messages of players who have not signed in, which
  // `On` ignores.
  template <class Message, class Handler>
  void OnFromAnyone(Handler handler) {
    handlers_[NetworkVeltrane::PacketId<Message>] = [handler](Session& session, const NetworkVeltrane::Packet& packet) {
      if (const auto message = packet.Read<Message>())
        handler(session, *message);
      else
        throw std::runtime_error(Describe(packet) + " is damaged");
    };
  }
  template <class Message, class Handler>
  void On(Handler handler) {
    OnFromAnyone<Message>([this, handler](Session& session, const Message& message) {
      if (!session.account) return;
      accounts.BeginChange(*session.account);
      handler(session, *session.account, message);
    });
  }

  Session* SessionOf(const Account& account);
  // The time that clients get, in Unix seconds.
  std::int64_t Now() const { return static_cast<std::int64_t>(schedule.now); }

  AccountStore accounts;
  Schedule schedule;  // its `now` stands still while a request is handled
  const std::unique_ptr<Matchmaker> matchmaker;
  const Options options;

  // Settings that orders have changed. The first three apply to logins on the first port only.
  struct Orders {
    int refusal = 0;           // result with which logins are refused, or 0
    std::string address;       // server to which logins are redirected, or empty
    int port = 0;              // of that server
    int packet_to_lose = 0;    // packet id; the next client that sends it is disconnected before the answer. 0 for none
    int initial_tutorial = 0;  // tutorial steps that new accounts have done already, as in Account::tutorial
    std::map<std::string, Item> coupons;  // by code in lower case
    bool poster = false;                  // whether the news contain a poster
  } orders;
  std::map<int, int> login_keys;  // login keys of players who were sent to another server, with their uaids

  void SignOut(Session& session);  // call before the session or its account is removed

 private:
  struct PolledListener : Listener {
    using Listener::Listener;
    bool ready = false;  // as in Session
  };
  // A connection that gives orders to the server.
  struct ControlConnection {
    int socket;
    bool ready = false;        // as in Session
    std::string unread = {};   // the beginning of a line whose end has not come yet
    std::string answers = {};  // sent when the orders are done and their messages to players were sent
  };
  static constexpr size_t MaxRecordedPackets = 1'000'000;

  // The steps of Run.
  bool AwaitSockets();
  void RunScheduledTasks();
  void AcceptConnections();
  void EndLostSessions();
  void SendToPlayers();
  void AnswerOrders();

  bool MaySend(const Session& session) const;
  void Receive(Session& session);
  void Receive(ControlConnection& control);
  static void SendAnswers(ControlConnection& control);
  void UpdateInBattle(Session& session, std::uint16_t request);
  // Runs `action`. If it throws, undoes its changes of accounts and its messages. Returns whether it succeeded.
  bool Attempt(engine::Callback<> action);
  void UpdateChangedAccounts();        // updates what depends on the changes, such as the player's class
  void CommitOrRollBack(bool commit);  // changes of accounts, and messages that were not sent yet
  double Time() const;                 // the server's clock, in Unix seconds

  std::map<std::uint16_t, std::function<void(Session&, const NetworkVeltrane::Packet&)>> handlers_;
  std::list<PolledListener> listeners_;
  PolledListener control_listener_;
  std::list<Session> sessions_;
  std::list<ControlConnection> control_connections_;
  const size_t max_sessions_;
  bool can_accept_ = true;                // false for up to a second after the system could not open another connection
  List<std::uint16_t> received_packets_;  // packet ids, for the order "received"
  std::optional<double> clock_stopped_at_;  // set while the server's clock is stopped; takes the place of the machine's
  double clock_offset_ = 0;  // seconds by which the server's clock is ahead of `clock_stopped_at_` or the machine's
  int closed_season_ = -1;   // last season whose ranking was stored; 0 if none has ended yet
};

}  // namespace backend
