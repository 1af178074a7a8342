#include "progression/maze.h"

#include "progression/maze_item.h"
#include "progression/monster_tooltip.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/event_mode_generated.h"
#include "tests/lobby/screens.h"
#include "ui/common_popup.h"
#include "ui/item_icon.h"
#include "ui/screen_transition.h"

using namespace NetworkVeltrane;

namespace {

// Ids of maze themes. The stages of theme 100 have the ids 101, 102 and so on.
constexpr int WoodTheme = 100, StacksTheme = 200;
constexpr int MazeTicketID = 202;
constexpr int BattleRefused = 13'000;  // result code

struct MazeTest : tests::Screens {
  static Maze& page() { return *UI().MazeUI; }

  void SetUp() override {
    Screens::SetUp();
    User().MazeThemeID = WoodTheme;
    User().AddUserTicketItemInfo(MazeTicketID, 3, 5, 0);
  }
  void Enter() {
    Open();
    lobby().OnClickMazeBattle();
    Run(3);
  }
  static int UnfoldedStage() {
    for (const Ref<MazeItem>& item : page().list)
      if (item->toggle->on()) return item->MazeID;
    return 0;
  }
};

TEST_F(MazeTest, TheStageToUnfoldDependsOnTheLastBattle) {
  const List<int> stages{101, 102, 103, 104, 105};
  const struct {
    int last_played;
    bool won;
    int highest_cleared, stage_to_open;
  } cases[] = {
      {0, false, 0, 0},        // the player comes from the lobby, and has won no stage
      {0, false, 103, 104},    // from the lobby: the stage after the highest one that was won
      {103, true, 103, 104},   // the highest stage was won: the next one
      {103, false, 103, 103},  // lost: the same stage again
      {102, true, 103, 102},   // an earlier stage was won: the same stage again
      {104, false, 103, 104},  // lost
      {105, true, 105, 105},   // there is no stage after the last one
      {101, false, 0, 101},    // lost
  };
  for (const auto& [last_played, won, highest_cleared, stage_to_open] : cases)
    EXPECT_EQ(StageToOpen(stages, last_played, won, highest_cleared), stage_to_open)
        << last_played << " " << won << " " << highest_cleared;
}

TEST_F(MazeTest, TheNextStageIsUnfoldedAndLaterStagesAreLocked) {
  tests::FakeServer server;
  Connect(server);
  User().UpdateUserMazeClearedInfo(WoodTheme, 103);
  Enter();
  ASSERT_EQ(UnfoldedStage(), 104);
  const MazeItem &next_stage = *page().list[3], &locked_stage = *page().list[4];
  EXPECT_FLOAT_EQ(next_stage.object().rectangle()->rect().height, MazeItem::OpenHeight);
  EXPECT_TRUE(page().list[2]->MazeCleared->object().active() && !next_stage.MazeCleared->object().active());
  EXPECT_TRUE(locked_stage.MazeLock->active() && !locked_stage.MazeButton->active());
  EXPECT_EQ(*locked_stage.MazeName->text, "입장불가");
  Tap(*next_stage.MazeButton);
  ASSERT_TRUE(WaitUntil([&] { return server.Last().Id() == PacketId<C2S_Battle_Zone_Create>; }));
  const Packet request = server.Last();
  EXPECT_EQ(request.Read<C2S_Battle_Zone_Create>()->MazeID(), 104);
  EXPECT_EQ(request.Read<C2S_Battle_Zone_Create>()->ZoneType(), BattleZoneType::PVE);

  Tap(page().list[2]->object());
  Run(1);
  EXPECT_EQ(UnfoldedStage(), 103);
  EXPECT_FLOAT_EQ(next_stage.object().rectangle()->rect().height, MazeItem::ClosedHeight);
}

TEST_F(MazeTest, ASecondPressSendsNoRequestBeforeTheAnswer) {
  tests::FakeServer server;
  Connect(server);
  Enter();
  Tap(page().list[0]->object());
  Run(1);
  const auto press_and_wait = [] {
    Tap(*page().list[0]->MazeButton);
    Run(2);  // after two seconds, only the missing answer can block the next press
  };
  Network().SetUniqueMapID(51);
  Tap(*page().list[0]->MazeButton);
  EXPECT_TRUE(ReceivedRequests<C2S_Battle_Zone_Create>(server).empty()) << "another battle is about to begin";
  Network().SetUniqueMapID(0);
  press_and_wait();
  press_and_wait();
  EXPECT_EQ(ReceivedRequests<C2S_Battle_Zone_Create>(server).size(), 1u);
  Receive<S2C_Battle_Zone_Create>(BattleRefused, 0, BattleZoneType::PVE, 0);
  CloseNotice();
  Run(1);
  press_and_wait();
  EXPECT_EQ(ReceivedRequests<C2S_Battle_Zone_Create>(server).size(), 2u) << "allowed again after the refusal";
}

TEST_F(MazeTest, WithoutTicketsNoStageCanBeEntered) {
  User().UpdateUserTicketItemCount(MazeTicketID, 0);
  Enter();
  const MazeItem& first_stage = *page().list[0];
  EXPECT_TRUE(first_stage.NotEnoughTicketImage->object().active());
  EXPECT_FALSE(first_stage.MazeButton->Get<Button>()->interactable);
}

TEST_F(MazeTest, ThePageCanNotBeClosedDuringAThemeChange) {
  Enter();
  Receive<S2C_User_MazeTheme_Change>(1, StacksTheme, 0, 0);
  EXPECT_EQ(User().MazeThemeID, WoodTheme) << "refused";
  Receive<S2C_User_MazeTheme_Change>(0, StacksTheme, 2, 0);
  Run(0.3f);
  page().OnClickLobby();
  Run(4);
  ASSERT_EQ(UI().currentUI, CurrentUIType::Maze);
  EXPECT_EQ(page().list.size(), 6u);
  EXPECT_EQ(page().list[0]->MazeID, StacksTheme + 1);
}

TEST_F(MazeTest, TheThemeOfANewDayAppearsAfterItsNoticeIsClosed) {
  Enter();
  const auto expect_change_after_notice = [](int old_theme, int new_theme, void (*close_notice)()) {
    Receive<S2C_User_MazeTheme_Change>({.NThemeID = new_theme, .NChangeCount = 2, .NAutoUpdate = 1});
    Run(3);
    EXPECT_EQ(page().list[0]->MazeID, old_theme + 1);
    close_notice();
    Run(4);
    EXPECT_EQ(page().list[0]->MazeID, new_theme + 1);
  };
  expect_change_after_notice(WoodTheme, StacksTheme, [] { Popups().PopupList.back()->OnClick_OK(); });
  expect_change_after_notice(StacksTheme, WoodTheme, [] { Popups().CloseLastPopup(); });
  page().OnClickLobby();
  Run(3);
  EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
  EXPECT_FALSE(page().object().Shown());
}

// When the transition begins, the page still shows the old theme. The player must not be able to press anything there.
TEST_F(MazeTest, TheThemeTransitionBlocksTouchesUntilItHasEnded) {
  Enter();
  const SceneObject& button = page().ThemeChangeBtn->object();
  const auto touched_object = [&] {
    const auto [low, _, high, __] = button.rectangle()->Corners();
    return engine::Input::TouchableAt(button.GetInParent<Canvas>()->ToScreen((low + high) * 0.5f));
  };
  ASSERT_EQ(touched_object(), &button);
  Receive<S2C_User_MazeTheme_Change>(0, StacksTheme, 2, 0);
  for (int step = 0; step < 3; ++step) {  // while the page gets covered, while it is hidden, and while it appears again
    EXPECT_EQ(touched_object(), &page().ThemeChangeTransition->object()) << step;
    Run(0.6f);
  }
  Run(0.5f);
  EXPECT_EQ(touched_object(), &button);
}

TEST_F(MazeTest, NoSecondThemeChangeIsOfferedBeforeTheAnswer) {
  tests::FakeServer server;
  Connect(server);
  User().MazeThemeChangeRemainCount = 1;
  Enter();
  const auto is_change_offered = [] {
    page().OnClickThemeChange();
    return !Notice().empty();
  };
  ASSERT_TRUE(is_change_offered());
  Popups().PopupList.back()->OnClick_OK();
  Run(1);
  EXPECT_FALSE(is_change_offered());
  Receive<S2C_User_MazeTheme_Change>(1, 0, 0, 0);
  EXPECT_TRUE(is_change_offered());
  Popups().RemovePopupAll();

  User().MazeThemeChangeRemainCount = 0;
  User().MazeThemeChangeChargeRemainCount = 1;
  Network().TryBeginRequest<C2S_User_MazeTheme_CountCharge>();
  EXPECT_FALSE(is_change_offered())
      << "the player has already asked for one more change, and the server has not answered yet";
  Receive<S2C_User_MazeTheme_CountCharge>(0, 1, 2, 0);
  EXPECT_TRUE(is_change_offered());
}

TEST_F(MazeTest, NoThemeChangeIsRequestedIfThePlayerPressesOkOnlyOnTheNextDay) {
  tests::FakeServer server;
  Connect(server);
  User().MazeThemeChangeRemainCount = 1;
  Enter();
  page().OnClickThemeChange();
  Receive<S2C_User_MazeTheme_Change>({.NThemeID = StacksTheme, .NChangeCount = 1, .NAutoUpdate = 1});
  Popups().PopupList.back()->OnClick_OK();
  EXPECT_TRUE(ReceivedRequests<C2S_User_MazeTheme_Change>(server).empty());
}

TEST_F(MazeTest, NoErrorIsShownIfABattleIsRefusedBecauseTheThemeHasChanged) {
  Enter();
  Receive<S2C_User_MazeTheme_Change>({.NThemeID = StacksTheme, .NChangeCount = 1, .NAutoUpdate = 1});
  Receive<S2C_Battle_Zone_Create>(BattleRefused, 0, BattleZoneType::PVE, 0);
  EXPECT_TRUE(Popups().SystemStack.empty());
  EXPECT_FALSE(Notice().empty()) << "the notice about the new theme";
}

TEST_F(MazeTest, PressingAMonsterShowsItsTooltip) {
  User().UpdateUserMazeClearedInfo(WoodTheme, 101);
  Enter();
  const Ref<ItemIcon> monster = page().list[1]->monsterImageList[0];
  Tap(monster->object());
  const auto tooltip = SceneObject::Root().GetInChildren<MonsterTooltip>();
  ASSERT_TRUE(tooltip && tooltip->shown());
  EXPECT_FALSE(tooltip->monsterName->text->empty());
  EXPECT_FALSE(tooltip->monsterDec->text->empty());
}

}  // namespace
