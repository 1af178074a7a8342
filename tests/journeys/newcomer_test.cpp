// Somebody who has never seen the game, and does what it shows him.
#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "backend/patch/patch_server.h"
#include "engine/device.h"
#include "engine/graphics.h"
#include "engine/input.h"
#include "lobby/lobby_character.h"
#include "lobby/panel_holder.h"
#include "shop/card_level_up_ui.h"
#include "shop/card_pack_open_popup.h"
#include "tables/text_tables.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "tests/tutorial/pupil.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_battle_ui.h"
#include "tutorial/tutorial_lobby_ui.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

using engine::Input, engine::Key;

namespace {

struct NewcomerJourney : testing::Test {
  tests::Folder server;
  tests::GameServer game{server.At("accounts")};
  backend::PatchServer patches{tests::PackedFolder()};
  std::optional<tests::Player> player;

  static UserInfoManager& account() { return UserInfoManager::Instance(); }
  static UIManager& ui() { return UIManager::Instance(); }

  void Begin(int steps) {
    game.Order("begin " + std::to_string(steps));
    patches.SetGameServer(game.Address());
    player.emplace(patches.VersionFileAddress());
    ASSERT_TRUE(player->GetsToPrompt() && player->ChoosesGuest());
  }
  void DiesAndComesBack() {
    player->program.End();
    player->program.Start();
    ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton"));
  }
  void TakesName() {
    player->Tap("CreateNicknamePopup/All/Card/Name");
    tests::Frames(2);
    Input::Text("Willow");
    tests::Frames(2);
    player->Tap("CreateNicknamePopup/All/Card/Ok") && player->Tap("CommonPopup/btn_2_ok");
  }
  template <class F>
  bool FollowsUntil(F done) {
    for (int acts = 0; acts < 1500 && !done(); ++acts) {
      if (player->program.Shows("CreateNicknamePopup")) TakesName();
      if (!tests::FollowsLesson()) tests::Frames(5);
    }
    return done();
  }
  static bool IsFree() { return account().CheckTutorial(TutorialID::EndTutorial) && !ui().IsTutorial; }

  int StepsTold() const {
    const std::string all = game.Order("received");
    int count = 0;
    for (size_t at = 0; (at = all.find("3/116 ", at)) != all.npos; ++at) ++count;
    return count;
  }

  // Leaves what he was shown, and whatever else is open.
  static bool GoesHome() {
    const auto home = [] {
      return ui().NowUICanvas == ui().LobbyUICanvas && !ui().isUIChange && !PopupManager::Instance().IsAnyOpen();
    };
    for (int tries = 0; tries < 30 && !home(); ++tries) {
      Input::KeyDown(Key::Escape), tests::Frames(1), Input::KeyUp(Key::Escape);
      tests::PressAt(engine::Device::screen * 0.5f);
      tests::Frames(10);
    }
    return home();
  }
  // A finger reaches one of its buttons.
  static bool TakesTouches(const SceneObject& page) {
    bool reached = false;
    page.EachInChildren<Button>([&](const Button& button) {
      const SceneObject* touched = button.object().Shown() ? Input::At(tests::OnScreen(button.object())) : nullptr;
      while (touched && touched != &button.object()) touched = touched->parent();
      reached |= touched != nullptr;
    });
    return reached;
  }
  // Pages explain themselves once.
  void HearsGuide() {
    tests::Frames(30);
    FollowsUntil([] { return !TutorialAgent::Instance().tutorialLobbyUI->shown(); });
  }
  void ExpectEveryPageTakesTouches() {
    ASSERT_TRUE(GoesHome());
    ui().LobbyUIPanelHolder->OnClick(PanelHolder::Home);
    ASSERT_TRUE(player->Rests());
    for (const int tab : {PanelHolder::Shop, PanelHolder::Deck, PanelHolder::Events, PanelHolder::Home}) {
      ui().LobbyUIPanelHolder->OnClick(tab);
      HearsGuide();
      EXPECT_TRUE(TakesTouches(ui().LobbyUIPanelHolder->panels[static_cast<size_t>(tab)]->object())) << tab;
    }
    const engine::Graphic& face = *ui().LobbyUIPanelHolder->LobbyCharacter->GetInChildren<LobbyCharacter>()->Face;
    EXPECT_EQ(Input::At(tests::OnScreen(face.object())), &face.object());

    const std::pair<const char*, Action<>> pages[] = {{"masteries", [] { ui().SetMasteryUI(); }},
        {"maze", [] { ui().SetMazeUI(true); }}, {"co-op", [] { ui().SetCooperationUI(true); }},
        {"avatar", [] { ui().SetAvatarInfoUI(account().GetAvatarDataInfo(account().CurAvatarID)); }},
        {"level-up", [] { ui().SetCardLevelUpUI(1010000, 1, 0, 0); }},
        {"pack", [] { ui().SetCardPackOpenUI(9001000, {{1, 5}}, nullptr); }}};
    for (const auto& [name, open] : pages) {
      open();
      HearsGuide();
      EXPECT_TRUE(TakesTouches(ui().NowUICanvas->object())) << name;
      ASSERT_TRUE(GoesHome()) << name;
    }
  }
};

TEST_F(NewcomerJourney, LeadsFromAnEmptyDeviceToTheFreeLobby) {
  Begin(0);
  ASSERT_TRUE(FollowsUntil(IsFree));
  EXPECT_EQ(account().UserName, "Willow");
  EXPECT_EQ(account().tutorialStep, 109);
  EXPECT_EQ(StepsTold(), 6) << "1, 5, 13, 45, 109, 109";
  EXPECT_EQ(account().CardPackInfoList[0]->Id, 0) << "the first bag was opened";
  EXPECT_EQ(account().m_level, 2);
  ExpectEveryPageTakesTouches();
  DiesAndComesBack();
  ASSERT_TRUE(player->GetsToLobby());
  EXPECT_TRUE(IsFree());
}

// ---- who doesn't wait for the end -------------------------------------------------------------

bool InRound(int round) {
  const auto teacher = TutorialAgent::Instance().tutorialBattleUI;
  return teacher && static_cast<int>(teacher->curTutorialStep) == round && teacher->NolloBox->active();
}
bool InLesson(int lesson, const char* key) {
  const auto teacher = TutorialAgent::Instance().tutorialLobbyUI;
  return teacher && static_cast<int>(teacher->curTutorialStep) == lesson && *teacher->dec->text == TBL::Text(key);
}
bool IsShown(const Ref<Component>& page) { return page && page->shown(); }

TEST_F(NewcomerJourney, GoesOnWhereItCanWhenTheGameHasEnded) {
  Begin(0);
  ASSERT_TRUE(player->program.Until([&] { return player->program.Shows("CreateNicknamePopup"); }));
  DiesAndComesBack();
  ASSERT_TRUE(FollowsUntil([] { return InRound(2); }));
  DiesAndComesBack();
  ASSERT_TRUE(FollowsUntil([] { return InRound(1); })) << "the battle begins anew";
  ASSERT_TRUE(FollowsUntil([&] { return player->program.Shows("BattleResultPopup"); }));
  DiesAndComesBack();
  ASSERT_TRUE(FollowsUntil([] { return InLesson(1, "Tutorial_Info0028"); }));
  EXPECT_EQ(account().CardPackInfoList[0]->Id, 9013000);
  DiesAndComesBack();
  ASSERT_TRUE(FollowsUntil(IsFree));
  EXPECT_EQ(account().tutorialStep, 77) << "lessons are not repeated";
}

struct Moment {
  const char* name;
  int begin;  // steps that are behind the player
  bool (*comes)();
  int steps;  // at the end
};

struct NewcomerSkips : NewcomerJourney, testing::WithParamInterface<Moment> {};

TEST_P(NewcomerSkips, AndEveryPageTakesTouches) {
  Begin(GetParam().begin);
  ASSERT_TRUE(FollowsUntil(GetParam().comes));
  const bool battle = ui().currentUI == CurrentUIType::Battle;
  const std::string page = battle ? "TutorialBattleUI/" : "TutorialLobbyUI/";
  ASSERT_TRUE(player->Tap(page + "SkipButton") && player->Tap(page + "Skip/Box/Ok"));
  ASSERT_TRUE(FollowsUntil(IsFree));
  EXPECT_EQ(account().tutorialStep, GetParam().steps);
  if (battle) EXPECT_EQ(StepsTold(), 3) << "3, 67, 67";
  ExpectEveryPageTakesTouches();
}

INSTANTIATE_TEST_SUITE_P(At, NewcomerSkips,
    testing::Values(Moment{"Round1", 1, [] { return InRound(1); }, 67},
        Moment{"Round2", 1, [] { return InRound(2); }, 67}, Moment{"Round3", 1, [] { return InRound(3); }, 67},
        Moment{"TheBag", 5, [] { return InLesson(1, "Tutorial_Info0028"); }, 77},
        Moment{"TheOpenBag", 5, [] { return IsShown(UIManager::Instance().cardPackOpenPopup); }, 77},
        Moment{"TheDeck", 5, [] { return InLesson(2, "Tutorial_Info0030"); }, 77},
        Moment{"TheLevelUp", 5, [] { return IsShown(UIManager::Instance().cardLevelUpUI); }, 77},
        Moment{"TheCard", 5, [] { return InLesson(2, "Tutorial_Info0082"); }, 77},
        Moment{"TheMasteries", 5, [] { return InLesson(3, "Tutorial_Info0036"); }, 77},
        Moment{"TheFarewell", 5, [] { return InLesson(4, "Tutorial_Info0038"); }, 77}),
    [](const auto& info) { return std::string(info.param.name); });

}  // namespace
