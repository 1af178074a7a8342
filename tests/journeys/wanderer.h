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

// A player who acts at random, on a new device and with servers of its own. From the first start on, it uses whatever
// the screen offers; when it first reaches the lobby, it gets some of every item. The same seed gives the same game.
// The test fails with each fault that the player finds.
class Wanderer : public engine::Object {
 public:
  explicit Wanderer(unsigned seed);
  // About once in `returns_per_restart` returns to the lobby, compares what the game shows before and after a restart.
  void Play(int act_count, int returns_per_restart);

 private:
  // ---- what the player does ----
  void Act();
  bool AdvanceTutorialOrBattle(int chance);
  void TouchOrDrag(int chance);
  void Press(const Place& place);
  void TapAnywhere();
  void Drag(const Place& place, Vector2 to);
  void TypeText();
  void PressKey(engine::Key key);
  bool FollowTutorial();
  void PlaceCard();
  void SendHelpfulOrder();
  void SendOrder(const std::string& order);  // to the game server
  void DisturbServers();
  std::string RecentRequest();
  void ResizeScreenOrSuspendGame();
  void RunFrames(float seconds);
  void AwaitAnswers();
  void Restart();

  // ---- what the player checks ----
  void RunFrame();
  void CheckNewPopups();
  void AdvanceServerClock();
  std::vector<Place> TouchableWidgets() {
    return tests::TouchableWidgets([this] { return RandomFraction(); });
  }
  void CheckGame();
  void CheckTextSizes();
  void CheckForDeadEnd();
  void CheckAfterReturnToLobby();
  void CheckForLeaks();
  void CompareWithServer();
  void GetSomeOfEverything();
  void CompareAfterRestart();

  int RandomBelow(int end) { return static_cast<int>(random_() % static_cast<unsigned>(end)); }
  float RandomFraction() { return static_cast<float>(RandomBelow(1001)) / 1000; }
  template <class Container>
  const auto& RandomElement(const Container& container) {
    return container[RandomBelow(static_cast<int>(std::size(container)))];
  }
  const Place& ChooseRarelyTouched(const std::vector<Place>& places);
  void LogAct(const std::string& act);
  void ReportOnce(const std::string& fault);

  std::mt19937 random_;
  TemporaryFolder folder_;  // for the game server's accounts
  GameServer game_;
  std::optional<SlowLine> line_;  // set if the connection to the game server is slow
  backend::PatchServer patches_;
  std::optional<Player> player_;
  ReproducibleRun steady_{game_.control_port()};

  std::vector<std::string> acts_;  // descriptions of all acts so far
  std::set<std::string> reported_faults_;
  std::unordered_set<std::string> seen_names_;  // names of shown objects, and kinds of battles
  std::map<std::string, int> touch_counts_;     // how often each widget was touched, by its path without digits
  std::vector<int> item_ids_;                   // all items; empty before the first visit to the lobby
  double server_time_ = engine::Clock::real;    // the game's time to which the server's clock was advanced last

  std::set<std::string> open_popups_;      // in the last frame
  bool has_popup_opened_ = false;          // since the last CheckGame
  int allowed_popups_ = 0;                 // how many popups earlier touches and orders may still open
  bool has_confirmed_ = false;             // the last press in a question's popup was on its "yes" button
  int acts_since_search_ = 0;              // acts since the last search for a dead end
  std::set<std::string> reachable_paths_;  // widgets that could be touched during those acts
  std::set<std::string> seen_rewards_;     // rewards that were shown since the last search that found no dead end

  struct Growth {
    size_t max_count = 0;
    int times = 0;  // how often the count has exceeded the highest one before
  };
  bool was_in_lobby_ = false;
  int returns_per_restart_ = 1;
  std::map<std::string, Growth> growth_;  // of objects, callbacks and so on, by description
};

}  // namespace tests
