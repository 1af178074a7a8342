#pragma once
#include "battle_view/auto_battle_play_agent.h"
#include "progression/maze.h"
#include "progression/maze_item.h"
#include "tests/journeys/battle_journey.h"
#include "ui/ui_manager.h"

namespace tests {

// A player who leaves the battles to auto-play.
struct Person {
  Player& player;
  std::function<void()> at_each_second = [] {};

  template <class F>
  bool Until(F condition, int seconds = 60) const {
    return Passes(condition, seconds, at_each_second);
  }
  bool Reaches(const std::string& page) const {
    return Until([&] {
      return player.program.Shows(page) && !UI().isUIChange && UI().CurrentSceneFadeOutState != SceneFadeOutState::Play;
    });
  }
  // A page that is opened for the first time shows its guide.
  bool Opens(const std::string& mode, const std::string& page) const {
    return player.Tap("Battle/Modes") && player.Tap("Modes/Card/" + mode) && Reaches(page) && SkipsGuide();
  }
  bool SkipsGuide() const {
    return player.Tap("TutorialLobbyUI/SkipButton") && player.Tap("TutorialLobbyUI/Skip/Box/Ok");
  }
  // Fights a battle to its end, and returns to the page.
  bool Fights(const std::string& page) const {
    const char* const close = "BattleResultPopup/Button/CloseBtn";
    const auto battle = [] { return BattleManager::Current() && Battle().m_bDrawCardEffectComplete; };
    if (!Until(battle, 600)) return false;
    AutoBattlePlayAgent& hand = Battle().battleUI->object().AddChild("hand").Add<AutoBattlePlayAgent>();
    const bool ends = Until([&] {
      if (BattleManager::Current() && Battle().RoundBattleEnd) hand.ResetCurrentRound();  // also plays a repeated round
      return player.program.Shows(close);
    }, 3000);
    if (ends) player.program.Tap(close);
    return ends && Reaches(page);
  }
  // The maze's page must be open.
  void EntersFirstStage() const {
    const MazeItem& first = *UI().MazeUI->list[0];
    engine::Input::Tap(first.object());
    Frames(10);
    engine::Input::Tap(*first.MazeButton);
  }
  bool FightsFirstStage() const { return EntersFirstStage(), Fights("MazeUI"); }
};

}  // namespace tests
