#pragma once
#include <deque>
#include <list>
#include <random>

#include "backend/game/connection.h"
#include "tests/game_server.h"

namespace tests {

struct Delay {
  double min = 0, max = 0;    // seconds that a message takes in each direction
  double between_pauses = 0;  // average seconds between two pauses; 0 for no pauses
};
constexpr Delay NoDelay, LongDelay{0.8, 0.8}, ChangingDelay{0.3, 1.5}, PausingDelay{0.1, 0.3, 20};

// Simulates a bad mobile network between the game and its server: the game connects to this object's Address. Messages
// arrive late, measured by the game's clock, and often in pieces. The same seed gives the same delays and pieces.
class SlowLine : public engine::Object {
 public:
  SlowLine(const GameServer& game, unsigned seed, const Delay& delay = NoDelay);
  ~SlowLine() override;

  tests::Delay delay;
  std::string Address() const { return "127.0.0.1:" + std::to_string(listener_.port()); }
  bool IsBusy() const;  // whether a message is on its way, or the line pauses

 private:
  struct Piece {
    double arrival_time;
    std::string bytes;  // empty for the end of the connection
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
  void ReceivePieces(Direction& direction);
  static bool SendArrivedPieces(Direction& direction);  // returns false at the end of the connection
  double RandomFraction() { return static_cast<double>(random_() % 1001) / 1000; }

  const GameServer& game_;
  std::mt19937 random_;
  backend::Listener listener_{0};
  std::list<Connection> connections_;
  double next_pause_start_ = 0, pause_end_ = 0;
};

}  // namespace tests
