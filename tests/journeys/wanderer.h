#pragma once
#include <map>
#include <random>
#include <set>

#include "backend/patch/patch_server.h"
#include "engine/input.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "tests/journeys/steady.h"
#include "tests/journeys/touchable_widgets.h"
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
  void PressKey(engine::Key key);
  bool FollowLesson();
  void PlaceCard();
  void GetPresent();
  void Order(const std::string& order);  // For the game server.
  void DisturbServers();
  std::string RecentRequest();
  void HandleDevice();
  void Rest(float seconds);
  void AwaitAnswers();
  void StartAgain();

  // What the player checks.
  void RunFrame();
  void PassTime();
  std::vector<Place> TouchableWidgets() {
    return tests::TouchableWidgets([this] { return RandomFraction(); });
  }
  void LookAround();
  void LookAtTexts();
  void LookForDeadEnds();
  void LookForLeaks();
  void CompareWithServer();
  void GetSomeOfEverything();
  void CompareAfterRestart();

  int RandomBelow(int end) { return static_cast<int>(chance_() % static_cast<unsigned>(end)); }
  float RandomFraction() { return static_cast<float>(RandomBelow(1001)) / 1000; }
  template <class Choice>
  const auto& AnyOf(const Choice& choice) {
    return choice[RandomBelow(static_cast<int>(std::size(choice)))];
  }
  const Place& LeastKnown(const std::vector<Place>& places);
  void LogAct(const std::string& act);
  void ReportFinding(const std::string& fault);  // Reports each fault once.

  std::mt19937 chance_;
  Folder folder_;  // The game server's accounts.
  GameServer game_;
  std::optional<SlowLine> line_;  // Set when the line to the game server is slow.
  backend::PatchServer patches_;
  std::optional<Player> player_;
  Steady steady_{game_.control_port()};

  std::vector<std::string> acts_;
  std::set<std::string> found_;
  std::unordered_set<std::string> seen_names_;  // Names of shown objects, and kinds of battles.
  std::map<std::string, int> touch_counts_;     // How often each widget was touched, by path without digits.
  std::vector<int> items_;                      // All items; empty before the first visit to the lobby.
  double server_time_ = engine::Clock::real;    // The game's time up to which the server's clock went.

  std::set<std::string> popups_;           // Popups that were open in the last frame.
  bool opened_ = false;                    // Whether a popup has opened since the last LookAround.
  int expected_popups_ = 0;                // Touches and orders that may still open a popup.
  int acts_since_search_ = 0;              // Acts that count for the next search for a dead end.
  bool confirmed_ = false;                 // Whether the last press in a common popup said yes to a question.
  std::set<std::string> reachable_paths_;  // Widgets that were in reach during those acts.
  std::set<std::string> seen_rewards_;     // Rewards seen since the last search that found no dead end.

  struct Growth {
    size_t most = 0;
    int times = 0;
  };
  bool was_home_ = false;
  int returns_ = 1;
  std::map<std::string, Growth> growth_;
};

}  // namespace tests
