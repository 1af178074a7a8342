#pragma once
#include <map>
#include <random>
#include <set>

#include "backend/patch/patch_server.h"
#include "engine/input.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "tests/journeys/reach.h"
#include "tests/journeys/steady.h"
#include "tests/slow_line.h"

namespace tests {

// A player without a plan, on a new device and with servers of its own. It does whatever the screen allows, from the
// first start on, and gets some of every item when it first reaches the lobby. The seed decides all that happens. Each
// fault that it finds fails the test.
class Wanderer : public engine::Object {
 public:
  explicit Wanderer(unsigned seed);
  // At one in `returns` returns to the lobby, it compares what the game shows before and after a restart.
  void Play(int acts, int returns);

 private:
  // What the player does.
  void Act();
  void Press(const Place& place);
  void TapAnywhere();
  void Drag(const Place& place, Vector2 to);
  void Type();
  void Hit(engine::Key key);
  bool Learn();
  void PlaceCard();
  void GetPresent();
  void Order(const std::string& order);  // For the game server.
  void DisturbServers();
  std::string Asked();
  void HandleDevice();
  void Rest(float seconds);
  void Settle();
  void StartAgain();

  // What the player checks.
  void RunFrame();
  void PassTime();
  std::vector<Place> InReach() {
    return tests::InReach([this] { return Part(); });
  }
  void LookAround();
  void LookAtTexts();
  void LookForTheWayOut();
  void LookForLeftovers();
  void CompareBooks();
  void BecomeRich();
  void FindAllAsItWas();

  int Number(int end) { return static_cast<int>(chance_() % static_cast<unsigned>(end)); }
  float Part() { return static_cast<float>(Number(1001)) / 1000; }
  template <class Choice>
  const auto& AnyOf(const Choice& choice) {
    return choice[Number(static_cast<int>(std::size(choice)))];
  }
  const Place& LeastKnown(const std::vector<Place>& places);
  void Note(const std::string& act);
  void Found(const std::string& fault);  // Reports each fault once.

  std::mt19937 chance_;
  Folder folder_;  // The game server's accounts.
  GameServer game_;
  std::optional<SlowLine> line_;  // Set when the line to the game server is slow.
  backend::PatchServer patches_;
  std::optional<Player> player_;
  Steady steady_{game_.control_port()};

  std::vector<std::string> acts_;
  std::set<std::string> found_;
  std::unordered_set<std::string> seen_;  // Names of shown objects, and kinds of battles.
  std::map<std::string, int> touched_;    // How often each widget was touched, by path without digits.
  std::vector<int> items_;                // All items; empty before the first visit to the lobby.
  double told_ = engine::Clock::real;     // The game's time up to which the server's clock went.

  std::set<std::string> popups_;  // Popups that were open in the last frame.
  bool opened_ = false;           // Whether a popup has opened since the last LookAround.
  int asked_ = 0;                 // Touches and orders that may still open a popup.
  int tries_ = 0;                 // Acts that count for the next search for a dead end.
  bool chose_ = false;            // Whether the last press in a common popup said yes to a question.
  std::set<std::string> met_;     // Widgets that were in reach during those acts.
  std::set<std::string> gifts_;   // Rewards seen since the last search that found no dead end.

  struct Growth {
    size_t most = 0;
    int times = 0;
  };
  bool home_ = false;
  int returns_ = 1;
  std::map<std::string, Growth> growth_;
};

}  // namespace tests
