#pragma once
#include <map>
#include <random>
#include <set>

#include "backend/patch/patch_server.h"
#include "engine/input.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "tests/journeys/reach.h"
#include "tests/slow_line.h"

namespace tests {

// A player without a plan, on a new device and with servers of their own: does whatever the screen allows, from the
// first start on, and has something of everything once in the lobby. All follows from the seed. What is wrong fails the
// test.
class Wanderer : public engine::Object {
 public:
  explicit Wanderer(unsigned seed);
  ~Wanderer() override;
  // At one in so many returns to the lobby, they compare it with what a new start shows.
  void Play(int acts, int returns);

 private:
  // What they do.
  void Act();
  void Press(const Place& place);
  void TapAnywhere();
  void Drag(const Place& place, Vector2 to);
  void Type();
  void Hit(engine::Key key);
  bool Learn();
  void PlaceCard();
  void GetPresent();
  void Order(const std::string& order);  // of the game server
  void DisturbServers();
  std::string Asked();
  void HandleDevice();
  void Rest(float seconds);
  void Settle();
  void StartAgain();

  // What they see.
  void RunFrame();
  void AwaitServers();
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
  void Found(const std::string& fault);  // each once

  std::mt19937 chance_;
  Folder folder_;  // of the game server
  GameServer game_;
  std::optional<SlowLine> line_;  // to it, where that is slow
  backend::PatchServer patches_;
  std::optional<Player> player_;

  std::vector<std::string> acts_;
  std::set<std::string> found_;
  std::unordered_set<std::string> seen_;  // names of objects, and kinds of battles
  std::map<std::string, int> touched_;    // how often, by path without numbers
  std::vector<int> items_;                // that the server can give
  double told_ = engine::Clock::real;     // the time that the server knows

  std::set<std::string> popups_;  // open in the last frame
  bool opened_ = false;           // some since they last looked around
  bool stalls_ = false;           // the patch server: no download ends
  bool stalled_ = false;          // or did, and one may still wait for it
  int asked_ = 0;                 // touches, and orders, whose popup may still come
  int tries_ = 0;                 // to get anywhere
  bool chose_ = false;            // to do what a question asked, which notices don't
  std::set<std::string> met_;     // the widgets in reach meanwhile
  std::set<std::string> gifts_;   // seen since they last got anywhere else

  struct Growth {
    size_t most = 0;
    int times = 0;
  };
  bool home_ = false;
  int returns_ = 1;
  std::map<std::string, Growth> growth_;
};

}  // namespace tests
