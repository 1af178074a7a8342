#pragma once
#include <deque>
#include <list>
#include <random>

#include "backend/game/connection.h"
#include "tests/game_server.h"

namespace tests {

struct Delay {
  double least = 0, most = 0;  // Seconds that a message takes in each direction.
  double pauses = 0;           // Average seconds between two pauses; 0 for no pauses.
};
constexpr Delay NoDelay, LongDelay{0.8, 0.8}, ChangingDelay{0.3, 1.5}, PausingDelay{0.1, 0.3, 20};

// Simulates a bad mobile network between the game and its server. Messages arrive late by the game's clock, and often
// in pieces; the seed decides when and how. It works by itself in each frame.
class SlowLine : public engine::Object {
 public:
  SlowLine(const GameServer& game, unsigned seed, const Delay& delay = NoDelay);
  ~SlowLine() override;

  tests::Delay delay;
  std::string Address() const { return "127.0.0.1:" + std::to_string(door_.port()); }
  bool IsBusy() const;  // Whether a message is on its way, or the line pauses.

 private:
  struct Piece {
    double due;
    std::string bytes;  // Empty at the end of the connection.
  };
  struct Way {
    int from, to;
    std::deque<Piece> pieces = {};
    double last = 0;  // When the latest piece arrives.
    bool ended = false;
  };
  struct Line {
    Way up, down;
    bool over = false;
  };

  void CarryOnEachFrame();
  void Carry();
  void Open(int client);
  void Take(Way& way);            // Receives all that was sent.
  static bool Deliver(Way& way);  // Sends what is due. False at the end of the connection.
  double RandomFraction() { return static_cast<double>(chance_() % 1001) / 1000; }

  const GameServer& game_;
  std::mt19937 chance_;
  backend::Listener door_{0};
  std::list<Line> lines_;
  double pause_begins_ = 0, pause_ends_ = 0;
};

}  // namespace tests
