#pragma once
#include <deque>
#include <list>
#include <random>

#include "backend/game/connection.h"
#include "tests/game_server.h"

namespace tests {

struct Delay {
  double min = 0, max = 0;            // limits of the random delay of each message, in seconds
  double seconds_between_pauses = 0;  // on average; 0 if the connection never pauses
};
constexpr Delay NoDelay, ConstantDelay{0.8, 0.8}, ChangingDelay{0.3, 1.5}, PausingDelay{0.1, 0.3, 20};

// Simulates a bad mobile network. The game connects to this object instead of the server. The object passes all
// messages on in both directions, but late and often in pieces. The same seed gives the same delays and pieces.
class SlowConnection : public engine::Object {
 public:
  SlowConnection(const GameServer& game_server, unsigned seed, const Delay& delay = NoDelay);
  ~SlowConnection() override;

  tests::Delay delay;
  std::string Address() const { return "127.0.0.1:" + std::to_string(listener_.port()); }
  bool IsBusy() const;  // whether a message is on its way, or the connection pauses

 private:
  struct Piece {
    double arrival_time;
    std::string bytes;  // empty: the sender has closed the connection
  };
  struct Direction {
    int source, target;  // sockets
    std::deque<Piece> pieces = {};
    double last_arrival_time = 0;
    bool is_source_closed = false;
  };
  struct Connection {
    Direction to_server, to_client;
    bool has_ended = false;

    void CloseSockets() const;
  };

  void TransferInEachFrame();
  void Transfer();
  void Connect(int client);
  void Receive(Direction& direction);
  // Sets when the data will arrive, after a random delay. Cuts some of it in two.
  void AddPieces(Direction& direction, std::string received);
  static bool SendArrivedPieces(Direction& direction);  // returns false if the connection has ended
  double RandomFraction() { return static_cast<double>(random_() % 1001) / 1000; }

  const GameServer& game_server_;
  std::mt19937 random_;
  backend::Listener listener_{0};
  std::list<Connection> connections_;
  double next_pause_start_ = 0, pause_end_ = 0;  // next_pause_start_ is 0 until the first pause is planned
};

}  // namespace tests
