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

// What a player asked the shop for, and among which offers.
struct Purchase {
  ShopType shop{};
  int offer = 0, item = 0, rotations = 0;
  std::int64_t until = 0;  // when the offers change
  double at = 0;           // seconds since 1970
};

struct Session {
  Session(int socket, bool at_first_door) : connection(socket), at_first_door(at_first_door) {}

  template <class Message, class... Fields>
  void Send(const Fields&... fields) {
    connection.Send(NetworkVeltrane::Build<Message>(fields...));
  }
  template <class Answer>
  void Refuse(int result) {
    connection.Send(Refusal(NetworkVeltrane::PacketId<Answer>, result));
  }

  Connection connection;
  const bool at_first_door;
  Shared<Account> account;     // null until it signed in
  bool loaded = false;         // the account was sent
  double in_battle_until = 0;  // seconds since 1970; then the lobby stands, which hears of other things
  Purchase bought;             // the last one
  bool stalled = false;        // nothing is read or sent any more
  bool gone = false;
  // When it said something, from its sign-in on.
  std::chrono::steady_clock::time_point heard = std::chrono::steady_clock::now();
  // Whom he invited, as he was told last.
  NetworkVeltrane::Packet friends;
};

// The stand-in game server. It answers on one thread; handlers of a message family add themselves (see handlers.h).
class GameServer {
 public:
  struct Options {
    std::string accounts = "accounts";  // their folder
    int port = 10000, control_port = 0;
    std::string password;  // that accounts need which sign in by their id; empty when any will do
    int silence = 300;     // seconds after which a connection ends that says nothing, or does not sign in
  };
  explicit GameServer(const Options& options);
  ~GameServer();

  void Run();
  std::string Obey(const std::string& order);  // see Orders in main.cpp; throws when it can't be done

  int port() const { return doors_.front().port(); }
  int control_port() const { return control_.port(); }

  // A handler for a message of anybody, or only of those who are signed in. Others' messages are dropped.
  template <class Message, class Handler>
  void OnAnybodys(Handler handler) {
    handlers_[NetworkVeltrane::PacketId<Message>] = [handler](Session& session, const NetworkVeltrane::Packet& packet) {
      if (const auto message = packet.Read<Message>())
        handler(session, *message);
      else
        throw std::runtime_error(Describe(packet) + " is damaged");
    };
  }
  template <class Message, class Handler>
  void On(Handler handler) {
    OnAnybodys<Message>([this, handler](Session& session, const Message& message) {
      if (!session.account) return;
      accounts.Change(*session.account);
      handler(session, *session.account, message);
    });
  }

  Session* SessionOf(const Account& account);
  std::int64_t Now() const { return static_cast<std::int64_t>(schedule.now); }  // seconds since 1970, as told

  AccountStore accounts;
  Schedule schedule;  // its time is that of the request which is being answered
  const std::unique_ptr<Matchmaker> matchmaker;
  const Options options;

  // What the control channel asks of logins, the first three at the first door.
  struct Orders {
    int refusal = 0;      // the result that they get, or 0
    std::string address;  // the server that they are sent to, or empty
    int port = 0;
    int lost = 0;                         // a packet id: who sends that next is cut off before the answer, or 0
    int begin = 0;                        // steps of the tutorial that new accounts have behind them
    std::map<std::string, Item> coupons;  // by their code in small letters
    bool poster = false;                  // is among the news
  } orders;
  std::map<int, int> keys;  // of players on their way to another server: key and account

  void Leave(Session& session);  // before its account or the session goes

 private:
  struct Controller {
    int socket;
    std::string unread = {};   // what is no whole line yet
    std::string answers = {};  // which leave when what was ordered is done, and players were told
  };
  static constexpr size_t MostReceived = 1'000'000;

  void Receive(Session& session);
  void Receive(Controller& controller);
  static void Answer(Controller& controller);
  void NoteWhere(Session& session, std::uint16_t request);
  // What fails leaves no trace, neither in accounts nor on its way to players. Whether it was done.
  bool Attempt(engine::Callback<> what);
  void FollowChanges();  // what follows from them is committed or undone with them
  void Settle(bool done);
  double Time() const;

  std::map<std::uint16_t, std::function<void(Session&, const NetworkVeltrane::Packet&)>> handlers_;
  std::list<Listener> doors_;
  Listener control_;
  std::list<Session> sessions_;
  std::list<Controller> controllers_;
  List<std::uint16_t> received_;  // ids of packets
  std::optional<double> stands_;  // the machine's time at which the server's clock was stopped
  double ahead_ = 0;              // seconds of the server's clock before that
  int closed_season_ = -1;        // the last one; 0 before the first
};

}  // namespace backend
