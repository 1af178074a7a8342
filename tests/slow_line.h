#pragma once
#include <deque>
#include <list>
#include <random>

#include "backend/game/connection.h"
#include "tests/game_server.h"

namespace tests {

struct Delay {
  double least = 0, most = 0;  // seconds, each way
  double pauses = 0;           // seconds from one to the next, about; 0 for none
};
constexpr Delay NoDelay, LongDelay{0.8, 0.8}, ChangingDelay{0.3, 1.5}, PausingDelay{0.1, 0.3, 20};

// A bad mobile network between a game and its server. What either says arrives later by the game's own clock, and often
// in pieces; all of that follows from the seed. It carries in each frame, by itself.
class SlowLine : public engine::Object {
 public:
  SlowLine(const GameServer& game, unsigned seed, const Delay& delay = NoDelay);
  ~SlowLine() override;

  tests::Delay delay;
  std::string Address() const { return "127.0.0.1:" + std::to_string(door_.port()); }
  bool IsBusy() const;  // something is on its way

 private:
  struct Piece {
    double due;
    std::string bytes;  // none: nothing follows
  };
  struct Way {
    int from, to;
    std::deque<Piece> pieces = {};
    double last = 0;  // when the latest piece arrives
    bool ended = false;
  };
  struct Line {
    Way up, down;
    bool over = false;
  };

  void CarryOnEachFrame();
  void Carry();
  void Open(int client);
  bool Take(Way& way);            // what was said. Whether there was anything
  static bool Deliver(Way& way);  // what is due by now. False when that was the end
  double Part() { return static_cast<double>(chance_() % 1001) / 1000; }

  const GameServer& game_;
  std::mt19937 chance_;
  backend::Listener door_{0};
  std::list<Line> lines_;
  double pause_begins_ = 0, pause_ends_ = 0;
};

}  // namespace tests
