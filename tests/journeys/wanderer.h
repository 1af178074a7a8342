#pragma once
#include <map>
#include <random>
#include <set>

#include "backend/patch/patch_server.h"
#include "engine/input.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "tests/journeys/reproducible_run.h"
#include "tests/journeys/touchable_widgets.h"
#include "tests/slow_connection.h"

namespace tests {

// A simulated player who acts at random, beginning with the first start of the game on a new device. The same seed
// gives the same game. Each fault that the player finds makes the test fail.
class Wanderer : public engine::Object {
 public:
  explicit Wanderer(unsigned seed);
  // Lets the player act `act_count` times. Each time the player returns to the lobby, the game restarts with the
  // probability 1 / `lobby_returns_per_restart`. After a restart, all pages must show the same as before.
  void Play(int act_count, int lobby_returns_per_restart);

 private:
  // ---- what the player does ----
  void Act();
  bool AdvanceTutorialOrBattle(int random_percent);
  void TouchOrDrag(int random_percent);
  void Press(const TouchableWidget& widget);
  void TapAnywhere();
  void Drag(const TouchableWidget& widget, Vector2 to);
  void TypeText();
  void PressKey(engine::Key key);
  bool FollowTutorial();
  void PlaceCard();
  void SendHelpfulOrder();
  void SendOrder(const std::string& order);  // a command to the game server; "give 1 5000" gives the player 5000 gold
  void DisturbServers();
  void DisturbPatchServer();
  void DisturbGameServer();
  void SignInOnAnotherDevice();
  std::string RecentRequestType();
  void SuspendGame();
  void ResizeScreen();
  void RunFrames(float seconds);
  void AwaitAnswers();
  void Restart();

  // ---- running and checking the game ----
  void RunFrame();
  void CheckNewPopups();
  void AdvanceServerClock();
  std::vector<TouchableWidget> TouchableWidgets() {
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
  void CheckBattle();
  void CompareBattleAfterRestart();
  bool ClearLobby();

  int RandomBelow(int end) { return static_cast<int>(random_() % static_cast<unsigned>(end)); }
  float RandomFraction() { return static_cast<float>(RandomBelow(1001)) / 1000; }
  template <class Container>
  const auto& RandomElement(const Container& container) {
    return container[RandomBelow(static_cast<int>(std::size(container)))];
  }
  const TouchableWidget& ChooseRarelyTouched(const std::vector<TouchableWidget>& widgets);
  void LogAct(const std::string& act);
  void ReportOnce(const std::string& fault);

  std::mt19937 random_;
  TemporaryFolder folder_;  // for the game server's accounts
  GameServer game_server_;
  std::optional<SlowConnection> slow_connection_;  // set if the connection to the game server is slow
  backend::PatchServer patch_server_;
  std::optional<Player> player_;
  // Makes the same seed always give the same game: each frame waits until all answers and downloads have arrived. While
  // DisturbPatchServer simulates a server that sends nothing, frames only wait for answers.
  ReproducibleRun reproducible_run_{game_server_.control_port()};

  std::vector<std::string> acts_;  // descriptions of all acts so far
  std::set<std::string> reported_faults_;
  // The names of all objects that have been on the screen, and of all kinds of battles that were played. They are
  // logged at the end, so that tools/wander can list the screens that never appeared.
  std::unordered_set<std::string> seen_names_;
  std::map<std::string, int> touch_counts_;  // touches of each widget, by path; entries of a list count as one widget
  std::vector<int> item_ids_;                // of all items; empty before the first visit to the lobby
  double server_advanced_until_ = engine::Clock::real;  // the server's clock was advanced up to this time

  std::set<std::string> previous_popups_;  // names of the popups that were open in the previous frame
  bool has_popup_opened_ = false;          // since the last call of CheckGame
  int allowed_popups_ = 0;                 // number of popups that earlier touches and orders may still open
  bool has_answered_yes_ = false;          // whether the player answered the last question with "yes"

  // ---- the check for dead ends: screens that the player can't leave ----
  int acts_in_dead_end_check_ = 0;         // acts since the current check began
  std::set<std::string> reachable_paths_;  // paths of the widgets that could be touched during the current check
  std::set<std::string> seen_rewards_;     // rewards shown so far; each new reward restarts the check

  bool has_slept_ = false;  // since the last call of CheckBattle

  // ---- checks in the lobby ----
  struct Growth {
    size_t max_count = 0;
    int times = 0;  // how often `max_count` has increased
  };
  bool was_in_lobby_ = false;
  int lobby_returns_per_restart_ = 1;
  std::map<std::string, Growth> growth_;  // how the numbers of objects, callbacks and so on have grown
};

}  // namespace tests
