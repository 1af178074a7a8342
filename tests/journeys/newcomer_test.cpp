// Tests of the tutorial with new players, who complete, interrupt or skip it.
#include "account/card_data_info.h"
#include "account/card_pack_info.h"
#include "app/veltrane_app.h"
#include "engine/device.h"
#include "engine/graphics.h"
#include "engine/input.h"
#include "lobby/card_level_up_ui.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_character.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "progression/quest_slot.h"
#include "progression/quest_ui.h"
#include "progression/quest_widgets.h"
#include "shop/card_pack_open_popup.h"
#include "shop/shop_manager.h"
#include "shop/shop_page.h"
#include "shop/shop_product_group_item.h"
#include "shop/shop_product_slot.h"
#include "tables/text_tables.h"
#include "tests/journeys/auto_player.h"
#include "tests/tutorial/tutorial_player.h"
#include "tests/wait_until.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_battle_ui.h"
#include "tutorial/tutorial_lobby_ui.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

using engine::Input, engine::Key;

namespace {

bool IsShown(const Ref<Component>& page) { return page && page->shown(); }

struct NewcomerJourney : tests::BattleJourneyFixture {
  void SetUp() override {}  // the tests call StartWithNewAccount instead
  // Signs in with a new account in which some steps of the tutorial are already completed. `completed_step_bits` has
  // one bit for each of these steps (see TutorialID).
  void StartWithNewAccount(int completed_step_bits) {
    game_server.Order("begin " + std::to_string(completed_step_bits));
    StartOnNewDevice();
    ASSERT_TRUE(player->GetToStartPrompt() && player->SignInAsGuest());
  }
  void EnterName() {
    player->Tap("CreateNicknamePopup/All/Card/Name");
    tests::RunFrames(2);
    Input::Text("Willow");
    tests::RunFrames(2);
    player->Tap("CreateNicknamePopup/All/Card/Ok") && player->Tap("CommonPopup/btn_2_ok");
  }
  template <class F>
  bool FollowTutorialUntil(F condition) {
    for (int tries = 0; tries < 1500 && !condition(); ++tries) {
      player->program.at_each_second();
      if (player->program.Shows("CreateNicknamePopup")) EnterName();
      if (!tests::DoNextTutorialStep()) tests::RunFrames(5);
    }
    return condition();
  }
  static bool IsTutorialOver() { return User().CheckTutorial(TutorialID::EndTutorial) && !UI().IsTutorial; }

  static bool HoldsPack(const Ref<LobbyCardPackSlot>& slot) { return slot->info && slot->info->Id != 0; }
  static int CopiesOfCards() {
    int copies = 0;
    for (const auto& [_, card] : User().CardDataDic) copies += card->CardCount;
    return copies;
  }

  // Waits until the client has sent at least `count` messages about completed tutorial steps. Returns whether it has
  // sent exactly `count`.
  bool WaitForTutorialUpdates(int count) const {
    constexpr const char* TutorialUpdate = "3/116 ";  // the id of C2S_User_Tutorial_Update
    int sent_count = 0;
    const auto has_sent_all = [&] {
      const std::string new_requests = game_server.Order("received");
      for (size_t found = 0; (found = new_requests.find(TutorialUpdate, found)) != new_requests.npos; ++found)
        ++sent_count;
      return sent_count >= count;
    };
    return tests::WaitUntil(has_sent_all, [] { tests::RunFrames(1); }) && sent_count == count;
  }

  static bool HasTouchableButton(const SceneObject& page) {
    bool is_any_touchable = false;
    page.EachInChildren<Button>([&](const Button& button) {
      const SceneObject* touched =
          button.object().Shown() ? Input::TouchableAt(tests::ScreenPosition(button.object())) : nullptr;
      while (touched && touched != &button.object()) touched = touched->parent();
      is_any_touchable |= touched != nullptr;
    });
    return is_any_touchable;
  }
  // Follows the guide that a page shows when it is opened for the first time.
  void FollowGuide() {
    tests::RunFrames(30);
    FollowTutorialUntil([] { return !IsShown(TutorialAgent::Instance().tutorialLobbyUI); });
  }
  void ExpectTouchableButtonsOnAllPages() {
    ASSERT_TRUE(player->ReturnToLobby());
    UI().LobbyUIPanelHolder->OnClick(PanelHolder::Home);
    ASSERT_TRUE(player->CloseAutomaticPopups());
    for (const int tab : {PanelHolder::Shop, PanelHolder::Deck, PanelHolder::Events, PanelHolder::Home}) {
      UI().LobbyUIPanelHolder->OnClick(tab);
      FollowGuide();
      EXPECT_TRUE(HasTouchableButton(UI().LobbyUIPanelHolder->panels[tab]->object())) << tab;
    }
    const engine::Graphic& face = *UI().LobbyUIPanelHolder->LobbyCharacter->GetInChildren<LobbyCharacter>()->Face;
    EXPECT_EQ(Input::TouchableAt(tests::ScreenPosition(face.object())), &face.object());

    const std::pair<const char*, Action<>> pages[] = {{"masteries", [] { UI().SetMasteryUI(); }},
        {"maze", [] { UI().SetMazeUI(true); }}, {"co-op", [] { UI().SetCooperationUI(true); }},
        {"avatar", [] { UI().SetAvatarInfoUI(User().GetAvatarDataInfo(User().CurAvatarID)); }},
        {"level-up", [] { UI().SetCardLevelUpUI(1010000, 1, 0, 0); }},
        {"pack", [] { UI().SetCardPackOpenUI(9001000, {{1, 5}}, nullptr); }}};
    for (const auto& [name, open] : pages) {
      open();
      FollowGuide();
      EXPECT_TRUE(HasTouchableButton(UI().NowUICanvas->object())) << name;
      ASSERT_TRUE(player->ReturnToLobby()) << name;
    }
  }
};

TEST_F(NewcomerJourney, TheTutorialIsCompletedAndAllPartsOfTheGameCanBeUsed) {
  StartWithNewAccount(0);
  ASSERT_TRUE(FollowTutorialUntil(IsTutorialOver));
  EXPECT_EQ(User().UserName, "Willow");
  // The bits of all steps up to EndTutorial, with two exceptions: SkipTutorial, because the player skipped nothing, and
  // PVPStart, because the game never sets it.
  EXPECT_EQ(User().tutorialStep, 109);
  EXPECT_TRUE(WaitForTutorialUpdates(6))
      << "after each step, the client sends the bits of all completed steps: 1, 5, 13, 45, 109; after the "
         "tutorial's last text, it sends 109 again";
  EXPECT_EQ(User().CardPackInfoList[0]->Id, 0) << "the first card pack was opened, so its slot is empty";
  EXPECT_EQ(User().m_level, 2) << "the level-up of a card gives the player experience";
  ASSERT_TRUE(player->CloseAutomaticPopups());

  // Plays duels until one is won.
  const tests::AutoPlayer auto_player{*player, [this] { AdvanceServerAndSecondPlayer(); }};
  int old_trophies = 0, lost_duels = 0;
  do {
    old_trophies = User().m_iTrophy;
    ASSERT_TRUE(StartDuelWithComputer());
    ASSERT_TRUE(auto_player.FightAndReturnTo("LobbyUI") && player->CloseRewards() && player->CloseAutomaticPopups());
  } while (User().m_iTrophy <= old_trophies && ++lost_duels < 8);
  EXPECT_GT(User().m_iTrophy, old_trophies) << "no duel was won";

  // Opens the card pack that the duel has brought.
  game_server.Order("give 2 500");  // jewels
  ASSERT_TRUE(player->CloseRewards());
  const int old_copies = CopiesOfCards();
  const auto pack = std::ranges::find_if(UI().LobbyUIPanelHolder->LobbyCardPackSlotList, HoldsPack);
  Input::Tap((*pack)->object());
  ASSERT_TRUE(player->Tap("CardPackPopup/Card/Open") && player->CloseRewards());
  game_server.Order(fmt::format("advance {}", (*pack)->UnpackingTime()));
  ASSERT_TRUE(player->CloseRewards() && player->Tap("CardPackPopup/Card/Receive") && player->CloseRewards());
  EXPECT_GT(CopiesOfCards(), old_copies) << "the pack from the duel contains cards";

  // Levels up a card.
  const auto card = User().GetCurDeckCardList()[0];
  const int level = card->Level;
  game_server.Order(fmt::format("give {} 500", card->CardID));
  game_server.Order("give 1 100000");  // gold
  ASSERT_TRUE(player->CloseRewards() && player->Tap("Tabs/Row/Deck") && player->CloseRewards());
  // Selects the card in the deck, because its place in the collection may be off the screen.
  Input::Tap(UI().lobbyDeckInfo->DeckCardList[0]->object());
  ASSERT_TRUE(player->Tap("InfoBtn") && player->Tap("NewCardInfoPopup/Card/Buttons/LevelUp") && player->CloseRewards());
  EXPECT_EQ(card->Level, level + 1);
  ASSERT_TRUE(player->Tap("NewCardInfoPopup/Card/Close") && player->Tap("Tabs/Row/Home") && player->CloseRewards());

  // Wins a stage of the maze.
  ASSERT_TRUE(auto_player.OpenModePage("Maze", "MazeUI"));
  ASSERT_TRUE(auto_player.FightFirstMazeStage() && player->CloseRewards());
  EXPECT_FALSE(User().IsEmptyMazeClearInfo());
  ASSERT_TRUE(player->Tap("MazeUI/Close") && player->WaitForLobby() && player->CloseRewards());

  // Takes the reward of a quest.
  game_server.Order("finish");  // completes all quests
  ASSERT_TRUE(player->Tap("Sides/Quest") &&
              auto_player.WaitUntil([&] { return UI().questUI->QuestSlotList[0]->Icon->IsOpen; }));
  Input::Tap(UI().questUI->QuestSlotList[0]->Icon->object());
  ASSERT_TRUE(player->Tap("RewardUI/Close") && player->CloseRewards() && player->Tap("QuestUI/Card/Close"));
  EXPECT_GT(User().m_iQuestPoint, 0);

  // Buys a card pack in the shop.
  ASSERT_TRUE(player->Tap("Tabs/Row/Shop") && player->CloseRewards());
  ShopPage& shop = *ShopManager::Instance().shopPage;
  SceneObject& pack_slot = shop.shopDic[ShopProductGrop::Cardpack]->slotList[0]->object();
  shop.SetSelectUI(&pack_slot);
  tests::RunFrames(3);
  Input::Tap(pack_slot);
  const int old_jewels = User().TotalJewel(), copies_before_purchase = CopiesOfCards();
  ASSERT_TRUE(player->Tap("ShopBuyCardPackPopup/Card/Buy") && player->CloseRewards());
  EXPECT_LT(User().TotalJewel(), old_jewels);
  EXPECT_GT(CopiesOfCards(), copies_before_purchase);

  // Restarts the game.
  const tests::AccountValues account_values = tests::ClientAccountValues();
  ASSERT_TRUE(RestartToLobby());
  EXPECT_TRUE(IsTutorialOver());
  EXPECT_EQ(User().UserName, "Willow");
  EXPECT_EQ(tests::ClientAccountValues(), account_values);
  ExpectTouchableButtonsOnAllPages();
}

// ---- players who quit or skip the tutorial ----

// Returns whether the tutorial's battle is in this round and shows a text.
bool IsInRound(int round) {
  const auto page = TutorialAgent::Instance().tutorialBattleUI;
  return page && static_cast<int>(page->curTutorialStep) == round && page->NolloBox->active();
}
// Returns whether the lobby's tutorial is in this lesson and shows this text.
bool IsInLesson(int lesson, const char* text_key) {
  const auto page = TutorialAgent::Instance().tutorialLobbyUI;
  return page && static_cast<int>(page->curTutorialStep) == lesson && *page->dec->text == TBL::Text(text_key);
}

TEST_F(NewcomerJourney, TheTutorialCanBeCompletedDespiteRestarts) {
  StartWithNewAccount(0);
  ASSERT_TRUE(player->program.WaitUntil([&] { return player->program.Shows("CreateNicknamePopup"); }));
  ASSERT_TRUE(RestartAndSignIn());
  ASSERT_TRUE(FollowTutorialUntil([] { return IsInRound(2); }));
  ASSERT_TRUE(RestartAndSignIn());
  ASSERT_TRUE(FollowTutorialUntil([] { return IsInRound(1); })) << "the battle starts again";
  ASSERT_TRUE(FollowTutorialUntil([&] { return player->program.Shows("BattleResultPopup"); }));
  ASSERT_TRUE(RestartAndSignIn());
  ASSERT_TRUE(FollowTutorialUntil([] { return IsInLesson(1, "Tutorial_Info0028"); }));
  EXPECT_EQ(User().CardPackInfoList[0]->Id, 9013000) << "the card pack for winning the first battle";
  ASSERT_TRUE(FollowTutorialUntil([] { return TutorialAgent::Instance().tutorialLobbyUI->FingerTouch->active(); }));
  VeltraneApp::Instance().RebootApp();  // the game also does this after a lost connection
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton"));
  ASSERT_TRUE(FollowTutorialUntil(IsTutorialOver));
  EXPECT_EQ(User().tutorialStep, 77) << "after the restart, the remaining lessons are skipped";
}

// A moment at which the player skips the tutorial.
struct SkipMoment {
  const char* name;
  int initial_step_bits;  // the steps that are completed at the beginning, one bit for each (see TutorialID)
  bool (*has_come)();
  int final_step_bits;  // the steps that count as completed when the player has skipped the tutorial
};

struct SkippedTutorial : NewcomerJourney, testing::WithParamInterface<SkipMoment> {};

TEST_P(SkippedTutorial, LeavesAllPagesUsable) {
  StartWithNewAccount(GetParam().initial_step_bits);
  ASSERT_TRUE(FollowTutorialUntil(GetParam().has_come));
  const bool is_in_battle = UI().currentUI == CurrentUIType::Battle;
  const std::string page = is_in_battle ? "TutorialBattleUI/" : "TutorialLobbyUI/";
  ASSERT_TRUE(player->Tap(page + "SkipButton") && player->Tap(page + "Skip/Box/Ok"));
  ASSERT_TRUE(FollowTutorialUntil(IsTutorialOver));
  EXPECT_EQ(User().tutorialStep, GetParam().final_step_bits);
  if (is_in_battle)
    EXPECT_TRUE(WaitForTutorialUpdates(3))
        << "the client sends the bits 3 and 67, and 67 again after the tutorial's last text";
  ExpectTouchableButtonsOnAllPages();
}

INSTANTIATE_TEST_SUITE_P(At, SkippedTutorial,
    testing::Values(SkipMoment{"Round1", 1, [] { return IsInRound(1); }, 67},
        SkipMoment{"Round2", 1, [] { return IsInRound(2); }, 67},
        SkipMoment{"Round3", 1, [] { return IsInRound(3); }, 67},
        SkipMoment{"TheCardPack", 5, [] { return IsInLesson(1, "Tutorial_Info0028"); }, 77},
        SkipMoment{"TheOpenCardPack", 5, [] { return IsShown(UI().cardPackOpenPopup); }, 77},
        SkipMoment{"TheDeck", 5, [] { return IsInLesson(2, "Tutorial_Info0030"); }, 77},
        SkipMoment{"TheLevelUp", 5, [] { return IsShown(UI().cardLevelUpUI); }, 77},
        SkipMoment{"TheCard", 5, [] { return IsInLesson(2, "Tutorial_Info0082"); }, 77},
        SkipMoment{"TheMasteries", 5, [] { return IsInLesson(3, "Tutorial_Info0036"); }, 77},
        SkipMoment{"TheFarewell", 5, [] { return IsInLesson(4, "Tutorial_Info0038"); }, 77}),
    [](const auto& info) { return std::string(info.param.name); });

}  // namespace
