// Somebody who has never seen the game, and does what it shows him.
#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "backend/patch/patch_server.h"
#include "engine/input.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_lobby_ui.h"
#include "ui/ui_manager.h"

using engine::Input;

struct NewcomerJourney : testing::Test {
  tests::Folder server;
  tests::GameServer game{server.At("accounts")};
  backend::PatchServer patches{tests::PackedFolder()};
  std::optional<tests::Player> player;

  static UserInfoManager& account() { return UserInfoManager::Instance(); }
  static const UIManager& ui() { return UIManager::Instance(); }
  static Ref<TutorialLobbyUI> lesson() { return TutorialAgent::Instance().tutorialLobbyUI; }

  void Begin(int steps) {
    game.Order("begin " + std::to_string(steps));
    patches.SetGameServer(game.Address());
    player.emplace(patches.VersionFileAddress());
    ASSERT_TRUE(player->GetsToPrompt() && player->ChoosesGuest());
  }
  // Presses what is lit, and else anywhere, to read on.
  template <class F>
  bool FollowsUntil(F done) {
    for (int presses = 0; presses < 400 && !done(); ++presses) {
      const char* const lit = "TutorialLobbyUI/Frame";
      player->program.Shows(lit) ? player->program.Tap(lit) : Input::Tap(lesson()->object());
      tests::Frames(10, 0.05f);
    }
    return done();
  }
  static bool Free() { return !ui().IsTutorial && !lesson()->object().active(); }
  static void ExpectTouches() {
    for (const Ref<Canvas>& canvas : {ui().LobbyUICanvas, ui().AvatarCanvas, ui().CardPackOpenCanvas,
             ui().cardLevelUpUICanvas, ui().MasteryUICanvas})
      EXPECT_TRUE(!canvas || canvas->answers) << canvas->object().name;
  }
  int StepsTold() {
    const std::string all = game.Order("received");
    int count = 0;
    for (size_t at = 0; (at = all.find("3/116 ", at)) != all.npos; ++at) ++count;
    return count;
  }
};

TEST_F(NewcomerJourney, TakesANameSkipsTheBattleAndStandsInAFreeLobby) {
  Begin(0);
  tests::Program& program = player->program;
  ASSERT_TRUE(player->Tap("CreateNicknamePopup/All/Card/Name"));
  tests::Frames(2);
  Input::Text("Willow");
  tests::Frames(2);
  ASSERT_TRUE(player->Tap("CreateNicknamePopup/All/Card/Ok") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(
      program.Until([&] { return program.Shows("TutorialBattleUI") && !SceneChangeManager::Instance().IsLoading(); }));
  tests::Frames(200, 0.05f);  // the fight is announced
  ASSERT_TRUE(player->Tap("TutorialBattleUI/SkipButton") && player->Tap("TutorialBattleUI/Skip/Box/Ok"));
  ASSERT_TRUE(player->GetsToLobby());
  EXPECT_FALSE(ui().LobbyUICanvas->answers);
  ASSERT_TRUE(FollowsUntil(Free));
  ExpectTouches();
  EXPECT_EQ(account().UserName, "Willow");
  EXPECT_EQ(account().tutorialStep, 67);
  EXPECT_EQ(StepsTold(), 4) << "1, 3, 67, 67";

  program.End();
  program.Start();
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->GetsToLobby());
  EXPECT_FALSE(ui().IsTutorial);
}

TEST_F(NewcomerJourney, OpensTheFirstBagAndMaySkipTheRest) {
  Begin(5);
  ASSERT_TRUE(player->GetsToLobby());
  ASSERT_EQ(account().CardPackInfoList[0]->Id, 9013000);
  ASSERT_TRUE(FollowsUntil([] { return lesson()->curTutorialStep == TutorialLobbyUI::eTutorialLobby::CardLevelUp; }));
  EXPECT_EQ(account().CardPackInfoList[0]->Id, 0);
  ASSERT_TRUE(player->Tap("TutorialLobbyUI/SkipButton") && player->Tap("TutorialLobbyUI/Skip/Box/Ok"));
  ASSERT_TRUE(FollowsUntil(Free));
  ExpectTouches();
}
