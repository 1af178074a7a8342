#pragma once
#include "battle_view/auto_battle_play_agent.h"
#include "progression/maze.h"
#include "progression/maze_item.h"
#include "tests/journeys/battle_journey.h"
#include "ui/ui_manager.h"

namespace tests {

// Leads a test's player through the game modes. In battles, the game's auto-play places the cards.
struct AutoPlayer {
  Player& player;
  std::function<void()> at_each_second = [] {};  // called after each second of game time

  template <class F>
  bool WaitUntil(F condition, int seconds = 60) const {
    return RunUntil(condition, seconds, at_each_second);
  }
  bool WaitForPage(const std::string& page) const {
    return WaitUntil([&] {
      return player.program.Shows(page) && !UI().isUIChange && UI().CurrentSceneFadeOutState != SceneFadeOutState::Play;
    });
  }
  // Opens the page of a game mode for the first time, and skips the guide that explains it.
  bool OpenModePage(const std::string& mode, const std::string& page) const {
    return player.Tap("Battle/Modes") && player.Tap("Modes/Card/" + mode) && WaitForPage(page) && SkipGuide();
  }
  bool SkipGuide() const {
    return player.Tap("TutorialLobbyUI/SkipButton") && player.Tap("TutorialLobbyUI/Skip/Box/Ok");
  }
  // Waits for a battle, plays it to its end, and returns to `page`.
  bool FightAndReturnTo(const std::string& page) const {
    const char* const close_button = "BattleResultPopup/Button/CloseBtn";
    const auto has_battle_begun = [] { return BattleManager::Current() && Battle().m_bDrawCardEffectComplete; };
    if (!WaitUntil(has_battle_begun, 600)) return false;
    AutoBattlePlayAgent& auto_play = Battle().battleUI->object().AddChild("auto-play").Add<AutoBattlePlayAgent>();
    const bool has_ended = WaitUntil([&] {
      // Auto-play places its cards once for each round number. A lost round of the maze is repeated with the same
      // number, so auto-play must forget the number at the end of each round.
      if (BattleManager::Current() && Battle().RoundBattleEnd) auto_play.ResetCurrentRound();
      return player.program.Shows(close_button);
    }, 3000);
    if (has_ended) player.program.Tap(close_button);
    return has_ended && WaitForPage(page);
  }
  // Enters the maze's first stage. The maze's page must be open.
  void EnterFirstStage() const {
    const MazeItem& first = *UI().MazeUI->list[0];
    engine::Input::Tap(first.object());
    RunFrames(10);
    engine::Input::Tap(*first.MazeButton);
  }
  bool FightFirstMazeStage() const {
    EnterFirstStage();
    return FightAndReturnTo("MazeUI");
  }
};

}  // namespace tests
