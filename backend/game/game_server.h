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

// A purchase in the shop. If the same request comes again within a second, it counts as a double press of the button,
// and buys nothing.
struct Purchase {
  ShopType shop{};
  int offer = 0, item = 0;
  // Copied from Account::shop. When the bonus shop gets new offers, they have the same numbers as the old ones. But one
  // of these two values changes, which shows that the purchase is a different one.
  int rotations = 0;
  std::int64_t until = 0;
  double time = 0;  // when the request arrived, in Unix seconds
};

// A client's connection, and the player who has signed in on it.
struct Session {
  Session(int socket, bool is_on_first_port) : connection(socket), is_on_first_port(is_on_first_port) {}

  template <class Message, class First = typename Message::Fields, class... Rest>
  void Send(const First& first = {}, const Rest&... rest) {
    connection.Send(NetworkVeltrane::Build<Message>(first, rest...));
  }
  template <class Answer>
  void Refuse(int result) {
    connection.Send(Refusal(NetworkVeltrane::PacketId<Answer>, result));
  }

  Connection connection;
  // False on the extra ports that testers open with the order "listen" (see ExecuteOrder). The orders "refuse" and
  // "redirect" don't apply there.
  const bool is_on_first_port;
  Shared<Account> account;            // null while no player is signed in
  bool has_received_account = false;  // the client has got the account's data, so changes can be sent to it
  // The client counts as in a battle until this Unix time. It is infinite during the battle. After the battle, it is
  // the time by which the client will have loaded the lobby. Changes that only the lobby can show, such as new quests,
  // wait until then.
  double in_battle_until = 0;
  Purchase last_purchase;   // the last successful one
  bool is_stalled = false;  // the server neither reads from this connection nor writes to it; for tests
  bool is_disconnected = false;
  bool is_ready = false;  // data has arrived, or more data can be sent; see WaitForSockets
  // When the last packet from a signed-in player arrived. If there was none yet, when the connection began.
  std::chrono::steady_clock::time_point last_packet_at = std::chrono::steady_clock::now();
  // The last message about invited friends, so that an unchanged one is not sent again.
  NetworkVeltrane::Packet last_invitations;
};

// A game server for playing and testing on one machine. It runs on a single thread. The functions in handlers.h
// register its message handlers.
class GameServer {
 public:
  struct Options {
    std::string accounts = "accounts";   // folder of the account files
    int port = 10000, control_port = 0;  // 0 picks a free port
    std::string password;                // for signing in with an account's id; if empty, any password is accepted
    // A connection is closed if its player has sent nothing for this many seconds, or if nobody has signed in on it
    // within this many seconds.
    int idle_timeout = 300;
  };
  explicit GameServer(const Options& options);
  ~GameServer();

  void Run();
  // Executes an order, such as "give 1 5000", and returns its answer. Throws if it fails. main.cpp lists all orders.
  std::string ExecuteOrder(const std::string& order);

  int port() const { return listeners_.front().port(); }
  int control_port() const { return control_listener_.port(); }

  // Registers the handler of a message that any client may send.
  template <class Message, class Handler>
  void OnFromAnyone(Handler handler) {
    handlers_[NetworkVeltrane::PacketId<Message>] = [handler](Session& session, const NetworkVeltrane::Packet& packet) {
      if (const auto message = packet.Read<Message>())
        handler(session, *message);
      else
        throw std::runtime_error(Describe(packet) + " is damaged");
    };
  }
  // Registers the handler of a message that only signed-in players may send. From other clients, the message is
  // ignored. The handler may change the player's account.
  template <class Message, class Handler>
  void On(Handler handler) {
    OnFromAnyone<Message>([this, handler](Session& session, const Message& message) {
      if (!session.account) return;
      accounts.BeginChange(*session.account);
      handler(session, *session.account, message);
    });
  }

  Session* SessionOf(const Account& account);
  // The server's time in whole Unix seconds, as messages contain it.
  std::int64_t Now() const { return static_cast<std::int64_t>(schedule.now); }

  AccountStore accounts;
  Schedule schedule;  // its `now` does not change while a request is handled
  const std::unique_ptr<Matchmaker> matchmaker;
  const Options options;

  // Values that orders can change. The first three only affect sign-ins on the server's first port.
  struct Settings {
    int refusal = 0;            // result code with which sign-ins are refused; 0 if they are accepted
    std::string redirect_host;  // host to which sign-ins are redirected; empty for none
    int redirect_port = 0;
    // Id of a packet, or 0. The next client that sends this packet is disconnected before it gets the answer.
    int unanswered_packet = 0;
    int initial_tutorial = 0;  // tutorial steps that new accounts have already finished, as in Account::tutorial
    std::map<std::string, Item> coupons;  // what each coupon gives; the key is its code in lower case
    bool has_poster = false;              // whether the news contains an entry that is only a picture
  } settings;
  // A player whom the order "move" has told to connect again, and to sign in with a key.
  struct MovedPlayer {
    int uaid = 0;
    bool has_received_account = false;  // copied from the player's old session
  };
  std::map<int, MovedPlayer> moved_players_by_key;  // an entry is removed when its player signs in

  void SignOut(Session& session);  // must be called before the session or its account is deleted

 private:
  struct PolledListener : Listener {
    using Listener::Listener;
    bool is_ready = false;  // a client waits to be accepted
  };
  // A connection that gives orders to the server.
  struct ControlConnection {
    int socket;
    bool is_ready = false;    // data has arrived, or more data can be sent
    std::string unread = {};  // the beginning of a line whose end has not arrived yet
    // The answers to orders. They are sent after the messages to players that result from the orders.
    std::string answers = {};
  };
  static constexpr size_t MaxRecordedPackets = 1'000'000;

  // The steps of Run.
  bool WaitForSockets();
  void RunScheduledTasks();
  void AcceptConnections();
  void SignOutLostPlayers();
  void SendToPlayers();
  void AnswerOrders();

  bool MaySend(const Session& session) const;
  void Receive(Session& session);
  void HandlePacket(Session& session, const NetworkVeltrane::Packet& packet);
  void Receive(ControlConnection& control);
  static void SendAnswers(ControlConnection& control);
  void UpdateInBattle(Session& session, std::uint16_t request);
  // Runs `action`, and commits the changes of accounts and the messages to players that it has caused. If it throws,
  // undoes them and returns false.
  bool RunTransaction(engine::Callback<> action);
  // Updates everything that results from changes of accounts, such as the player's class or the progress in quests.
  void UpdateChangedAccounts();
  void CommitOrRollBack(bool commit);  // commits or undoes all account changes and messages since the last call
  double Time() const;                 // the server's clock, in Unix seconds

  std::map<std::uint16_t, std::function<void(Session&, const NetworkVeltrane::Packet&)>> handlers_;
  std::list<PolledListener> listeners_;
  PolledListener control_listener_;
  std::list<Session> sessions_;
  std::list<ControlConnection> control_connections_;
  const size_t max_sessions_;
  bool can_accept_ = true;                // false for up to a second after the system could not open another connection
  List<std::uint16_t> received_packets_;  // packet ids, for the order "received"
  // The server's time is the machine's time plus `clock_offset_`, in seconds. The order "stand" stops the clock: then
  // `clock_stopped_at_` is used instead of the machine's time.
  std::optional<double> clock_stopped_at_;
  double clock_offset_ = 0;
  // The last season that CloseSeason has closed; 0 if none has ended yet; -1 before the first call.
  int closed_season_ = -1;
};

}  // namespace backend
