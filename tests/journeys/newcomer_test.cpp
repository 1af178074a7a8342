// A player who has never seen the game, and does what the tutorial shows.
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
#include "tests/journeys/person.h"
#include "tests/tutorial/pupil.h"
#include "tests/wait_until.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_battle_ui.h"
#include "tutorial/tutorial_lobby_ui.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

using engine::Input, engine::Key;

namespace {

bool IsShown(const Ref<Component>& page) { return page && page->shown(); }

struct NewcomerJourney : tests::BattleJourney {
  void SetUp() override {}
  void Begin(int steps) {
    game.Order("begin " + std::to_string(steps));
    GetsDevice();
    ASSERT_TRUE(player->GetsToPrompt() && player->ChoosesGuest());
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
  static bool IsFree() { return User().CheckTutorial(TutorialID::EndTutorial) && !UI().IsTutorial; }

  static bool HoldsPack(const Ref<LobbyCardPackSlot>& slot) { return slot->info && slot->info->Id != 0; }
  static int CopiesOfCards() {
    int copies = 0;
    for (const auto& [_, card] : User().CardDataDic) copies += card->CardCount;
    return copies;
  }

  // Whether the client has told the server of exactly `count` steps since the last call. The last one may still be on
  // its way.
  bool TellsSteps(int count) const {
    const auto hears_all = [&] {
      const std::string heard = game.Order("received");
      for (size_t at = 0; (at = heard.find("3/116 ", at)) != heard.npos; ++at) --count;
      return count <= 0;
    };
    return tests::WaitUntil(hears_all, [] { tests::Frames(1); }) && count == 0;
  }

  // Whether at least one of the page's buttons can be pressed.
  static bool TakesTouches(const SceneObject& page) {
    bool reached = false;
    page.EachInChildren<Button>([&](const Button& button) {
      const SceneObject* touched =
          button.object().Shown() ? Input::TouchableAt(tests::OnScreen(button.object())) : nullptr;
      while (touched && touched != &button.object()) touched = touched->parent();
      reached |= touched != nullptr;
    });
    return reached;
  }
  // Reads the guide that a page shows when it is opened for the first time.
  void HearsGuide() {
    tests::Frames(30);
    FollowsUntil([] { return !IsShown(TutorialAgent::Instance().tutorialLobbyUI); });
  }
  void ExpectEveryPageTakesTouches() {
    ASSERT_TRUE(player->GoesHome());
    UI().LobbyUIPanelHolder->OnClick(PanelHolder::Home);
    ASSERT_TRUE(player->ClosesFirstDayPopups());
    for (const int tab : {PanelHolder::Shop, PanelHolder::Deck, PanelHolder::Events, PanelHolder::Home}) {
      UI().LobbyUIPanelHolder->OnClick(tab);
      HearsGuide();
      EXPECT_TRUE(TakesTouches(UI().LobbyUIPanelHolder->panels[tab]->object())) << tab;
    }
    const engine::Graphic& face = *UI().LobbyUIPanelHolder->LobbyCharacter->GetInChildren<LobbyCharacter>()->Face;
    EXPECT_EQ(Input::TouchableAt(tests::OnScreen(face.object())), &face.object());

    const std::pair<const char*, Action<>> pages[] = {{"masteries", [] { UI().SetMasteryUI(); }},
        {"maze", [] { UI().SetMazeUI(true); }}, {"co-op", [] { UI().SetCooperationUI(true); }},
        {"avatar", [] { UI().SetAvatarInfoUI(User().GetAvatarDataInfo(User().CurAvatarID)); }},
        {"level-up", [] { UI().SetCardLevelUpUI(1010000, 1, 0, 0); }},
        {"pack", [] { UI().SetCardPackOpenUI(9001000, {{1, 5}}, nullptr); }}};
    for (const auto& [name, open] : pages) {
      open();
      HearsGuide();
      EXPECT_TRUE(TakesTouches(UI().NowUICanvas->object())) << name;
      ASSERT_TRUE(player->GoesHome()) << name;
    }
  }
};

TEST_F(NewcomerJourney, LeadsFromAnEmptyDeviceThroughTheWholeGame) {
  Begin(0);
  ASSERT_TRUE(FollowsUntil(IsFree));
  EXPECT_EQ(User().UserName, "Willow");
  EXPECT_EQ(User().tutorialStep, 109);
  EXPECT_TRUE(TellsSteps(6)) << "1, 5, 13, 45, 109, 109";
  EXPECT_EQ(User().CardPackInfoList[0]->Id, 0) << "the first bag was opened";
  EXPECT_EQ(User().m_level, 2) << "by the experience of a card's level-up";
  ASSERT_TRUE(player->ClosesFirstDayPopups());

  const tests::Person person{*player, [this] { AwaitNextSecond(); }};
  int trophies = 0, duels = 0;
  do {
    trophies = User().m_iTrophy;
    ASSERT_TRUE(MeetsComputer());
    ASSERT_TRUE(person.Fights("LobbyUI") && player->ClosesRewards() && player->ClosesFirstDayPopups());
  } while (User().m_iTrophy <= trophies && ++duels < 8);
  EXPECT_GT(User().m_iTrophy, trophies) << "no battle was won";

  game.Order("give 2 500");
  ASSERT_TRUE(player->ClosesRewards());
  const int copies = CopiesOfCards();
  const auto pack = std::ranges::find_if(UI().LobbyUIPanelHolder->LobbyCardPackSlotList, HoldsPack);
  Input::Tap((*pack)->object());
  ASSERT_TRUE(player->Tap("CardPackPopup/Card/Open") && player->ClosesRewards());
  game.Order(fmt::format("advance {}", (*pack)->UnpackingTime()));
  ASSERT_TRUE(player->ClosesRewards() && player->Tap("CardPackPopup/Card/Receive") && player->ClosesRewards());
  EXPECT_GT(CopiesOfCards(), copies) << "the pack that a duel brought";

  const auto card = User().GetCurDeckCardList()[0];
  const int level = card->Level;
  game.Order(fmt::format("give {} 500", card->CardID));
  game.Order("give 1 100000");
  ASSERT_TRUE(player->ClosesRewards() && player->Tap("Tabs/Row/Deck") && player->ClosesRewards());
  // Not the card in the collection below, which may be off the screen, depending on what other cards the player got.
  Input::Tap(UI().lobbyDeckInfo->DeckCardList[0]->object());
  ASSERT_TRUE(
      player->Tap("InfoBtn") && player->Tap("NewCardInfoPopup/Card/Buttons/LevelUp") && player->ClosesRewards());
  EXPECT_EQ(card->Level, level + 1);
  ASSERT_TRUE(player->Tap("NewCardInfoPopup/Card/Close") && player->Tap("Tabs/Row/Home") && player->ClosesRewards());

  ASSERT_TRUE(person.Opens("Maze", "MazeUI"));
  ASSERT_TRUE(person.FightsFirstStage() && player->ClosesRewards());
  EXPECT_FALSE(User().IsEmptyMazeClearInfo());
  ASSERT_TRUE(player->Tap("MazeUI/Close") && player->GetsToLobby() && player->ClosesRewards());

  game.Order("finish");
  ASSERT_TRUE(player->Tap("Sides/Quest") && person.Until([&] { return UI().questUI->QuestSlotList[0]->Icon->IsOpen; }));
  Input::Tap(UI().questUI->QuestSlotList[0]->Icon->object());
  ASSERT_TRUE(player->Tap("RewardUI/Close") && player->ClosesRewards() && player->Tap("QuestUI/Card/Close"));
  EXPECT_GT(User().m_iQuestPoint, 0);

  ASSERT_TRUE(player->Tap("Tabs/Row/Shop") && player->ClosesRewards());
  ShopPage& shop = *ShopManager::Instance().shopPage;
  SceneObject& bag = shop.shopDic[ShopProductGrop::Cardpack]->slotList[0]->object();
  shop.SetSelectUI(&bag);
  tests::Frames(3);
  Input::Tap(bag);
  const int jewels = User().TotalJewel(), had = CopiesOfCards();
  ASSERT_TRUE(player->Tap("ShopBuyCardPackPopup/Card/Buy") && player->ClosesRewards());
  EXPECT_LT(User().TotalJewel(), jewels);
  EXPECT_GT(CopiesOfCards(), had);

  const tests::Holdings held = tests::ClientHoldings();
  ASSERT_TRUE(SignsInAgain());
  EXPECT_TRUE(IsFree());
  EXPECT_EQ(User().UserName, "Willow");
  EXPECT_EQ(tests::ClientHoldings(), held);
  ExpectEveryPageTakesTouches();
}

// ---- players who quit or skip the tutorial ----

bool InRound(int round) {
  const auto teacher = TutorialAgent::Instance().tutorialBattleUI;
  return teacher && static_cast<int>(teacher->curTutorialStep) == round && teacher->NolloBox->active();
}
bool InLesson(int lesson, const char* key) {
  const auto teacher = TutorialAgent::Instance().tutorialLobbyUI;
  return teacher && static_cast<int>(teacher->curTutorialStep) == lesson && *teacher->dec->text == TBL::Text(key);
}

TEST_F(NewcomerJourney, GoesOnWhereItCanWhenTheGameHasEnded) {
  Begin(0);
  ASSERT_TRUE(player->program.Until([&] { return player->program.Shows("CreateNicknamePopup"); }));
  ASSERT_TRUE(StartsAgain());
  ASSERT_TRUE(FollowsUntil([] { return InRound(2); }));
  ASSERT_TRUE(StartsAgain());
  ASSERT_TRUE(FollowsUntil([] { return InRound(1); })) << "the battle begins anew";
  ASSERT_TRUE(FollowsUntil([&] { return player->program.Shows("BattleResultPopup"); }));
  ASSERT_TRUE(StartsAgain());
  ASSERT_TRUE(FollowsUntil([] { return InLesson(1, "Tutorial_Info0028"); }));
  EXPECT_EQ(User().CardPackInfoList[0]->Id, 9013000);
  ASSERT_TRUE(FollowsUntil([] { return TutorialAgent::Instance().tutorialLobbyUI->FingerTouch->active(); }));
  VeltraneApp::Instance().RebootApp();  // as after a lost connection
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton"));
  ASSERT_TRUE(FollowsUntil(IsFree));
  EXPECT_EQ(User().tutorialStep, 77) << "lessons are not repeated";
}

struct Moment {
  const char* name;
  int begin;  // Steps of the tutorial that the player has already done.
  bool (*comes)();
  int steps;  // Steps that are done at the end.
};

struct NewcomerSkips : NewcomerJourney, testing::WithParamInterface<Moment> {};

TEST_P(NewcomerSkips, AndEveryPageTakesTouches) {
  Begin(GetParam().begin);
  ASSERT_TRUE(FollowsUntil(GetParam().comes));
  const bool battle = UI().currentUI == CurrentUIType::Battle;
  const std::string page = battle ? "TutorialBattleUI/" : "TutorialLobbyUI/";
  ASSERT_TRUE(player->Tap(page + "SkipButton") && player->Tap(page + "Skip/Box/Ok"));
  ASSERT_TRUE(FollowsUntil(IsFree));
  EXPECT_EQ(User().tutorialStep, GetParam().steps);
  if (battle) EXPECT_TRUE(TellsSteps(3)) << "3, 67, 67";
  ExpectEveryPageTakesTouches();
}

INSTANTIATE_TEST_SUITE_P(At, NewcomerSkips,
    testing::Values(Moment{"Round1", 1, [] { return InRound(1); }, 67},
        Moment{"Round2", 1, [] { return InRound(2); }, 67}, Moment{"Round3", 1, [] { return InRound(3); }, 67},
        Moment{"TheBag", 5, [] { return InLesson(1, "Tutorial_Info0028"); }, 77},
        Moment{"TheOpenBag", 5, [] { return IsShown(UI().cardPackOpenPopup); }, 77},
        Moment{"TheDeck", 5, [] { return InLesson(2, "Tutorial_Info0030"); }, 77},
        Moment{"TheLevelUp", 5, [] { return IsShown(UI().cardLevelUpUI); }, 77},
        Moment{"TheCard", 5, [] { return InLesson(2, "Tutorial_Info0082"); }, 77},
        Moment{"TheMasteries", 5, [] { return InLesson(3, "Tutorial_Info0036"); }, 77},
        Moment{"TheFarewell", 5, [] { return InLesson(4, "Tutorial_Info0038"); }, 77}),
    [](const auto& info) { return std::string(info.param.name); });

}  // namespace
