#include "account/attendance_check_info.h"
#include "engine/input.h"
#include "lobby/attendance_check_ui.h"
#include "lobby/attendance_reward_item.h"
#include "shop/card_pack_open_popup.h"
#include "tests/lobby/screens.h"
#include "ui/reward_show.h"

namespace {

struct Board {
  AttendanceCheckType type = AttendanceCheckType::Daily;
  int id = 2;
  int received_days = 0;   // number of days whose rewards were received before today
  bool has_reward = true;  // today's reward was not received yet
  int order = 1;
};
// Days of board 2, counted from 0.
constexpr int PackDay = 1;  // the reward is a card pack
constexpr int GoldDay = 2;  // the reward is gold
constexpr int GoldReward = 150;
constexpr int OldGold = 12345;  // the player's gold at the beginning of each test

struct AttendanceTest : tests::Screens {
  Ref<AttendanceCheckUI> page;

  static void AddBoard(const Board& board) {
    auto& record = User().DicUserAttendanceCheckInfo[board.type];
    record = std::make_shared<AttendanceCheckInfo>(board.type, board.id, board.received_days, board.has_reward);
    // The game only gives a reward if the server has sent items with it. If the reward is a card pack, the player gets
    // these items, here 5 gold. Otherwise, the game ignores them, and reads the reward from a table.
    if (board.has_reward) record->AddRecvRewardItem(1, 5);
    record->ShowOrder = board.order;
    User().AttendanceCheckLastOrder = std::max(User().AttendanceCheckLastOrder, board.order);
  }
  void Show(AttendanceOpenType type) {
    // Closes the popup about inviting friends, which the lobby shows after the first visit to the attendance page.
    while (Popups().CloseLastPopup()) Run(0.5f);
    page = &Make<AttendanceCheckUI>("AttendanceCheckUI");
    UI().CoveredCanvases = {UI().UnderCanvas};
    UI().NowUICanvas = page->object().Get<Canvas>();
    page->ShowAttendanceCheckUI(type);
    Run(0.3f);
  }
  // Opens the page as the lobby does, and touches it, so that today's reward is received.
  void ReceiveRewardInLobby(int received_days) {
    Open();
    AddBoard({.received_days = received_days});
    UI().ShowAttendanceCheckUI(AttendanceOpenType::RecvReward);
    Run(1.1f);
    UI().AttendanceUI->OnClickScreen();
  }
  void Touch(float wait_after) {
    engine::Input::Tap(*page->object().Find("Touch"));
    Run(wait_after);
  }
  // One character for each day: "v" if its reward was received, "." if not.
  std::string ReceivedMarks() const {
    std::string marks;
    for (const auto& day : page->RewardItems)
      if (day->object().active()) marks += day->RecvComplete ? 'v' : '.';
    return marks;
  }
};

TEST_F(AttendanceTest, TodaysRewardIsStampedAndAddedWhenThePageCloses) {
  Open();
  AddBoard({.received_days = GoldDay});
  Show(AttendanceOpenType::RecvReward);
  EXPECT_EQ(ReceivedMarks(), "vv.....");
  Touch(0.8f);
  EXPECT_EQ(ReceivedMarks(), "vvv....");
  EXPECT_EQ(User().m_iGold, OldGold);
  Touch(0.3f);
  EXPECT_TRUE(page->IsShow) << "a touch soon after the last one is ignored";
  Touch(0.1f);
  EXPECT_FALSE(page->IsShow);
  EXPECT_EQ(User().m_iGold, OldGold + GoldReward);
  EXPECT_EQ(UI().NowUICanvas, UI().UnderCanvas);
  EXPECT_FALSE(User().IsEnableRecvAttendanceCheckReward());
}

// A late answer to an earlier request can open a reward page over the attendance page. When the player has closed both
// pages, the gold from the attendance page must still be animated.
TEST_F(AttendanceTest, TheGoldIsAnimatedEvenIfAnotherRewardCoveredThePage) {
  const auto is_flying = [](const char* effect) { return bool(engine::Scenes::Active().Find(effect)); };
  ReceiveRewardInLobby(GoldDay);
  Run(1.1f);
  UI().SetRewardUI({{2, 10}}, Vector3(), {&UI(), [] { UI().RewardAction(); }});
  UI().OnEscapeKeyDown();
  Run(4);
  UI().AttendanceUI->OnClickScreen();
  Run(0.2f);
  EXPECT_TRUE(is_flying("UI_CoinAction_01"));
  EXPECT_FALSE(is_flying("UI_CashAction_01")) << "the jewels have flown already";
}

TEST_F(AttendanceTest, ANewBoardThatArrivesDuringTheStampAnimationKeepsItsReward) {
  Open();
  AddBoard({.received_days = GoldDay});
  Show(AttendanceOpenType::RecvReward);
  Touch(0);
  User().DicUserAttendanceCheckInfo.clear();
  AddBoard({.received_days = GoldDay + 1});
  Run(0.8f);
  EXPECT_TRUE(User().IsEnableRecvAttendanceCheckReward());
}

// When a new day begins, the game adds all rewards that the player has not received. It must leave out a reward that is
// just being stamped, because the page itself adds this reward.
TEST_F(AttendanceTest, ARewardThatIsBeingStampedWhenANewDayBeginsIsAddedOnce) {
  Open();
  AddBoard({.type = AttendanceCheckType::FirstDaily, .received_days = GoldDay});
  AddBoard({.has_reward = false, .order = 2});
  Show(AttendanceOpenType::CheckInfo);
  Touch(0.1f);
  // The game also makes this call when the boards of a new day arrive.
  User().CollectAndClearAttendanceBoards(page->BoardBeingRewarded());
  Run(3);
  Touch(0.1f);
  EXPECT_FALSE(page->IsShow);
  EXPECT_EQ(User().m_iGold, OldGold + GoldReward);
}

TEST_F(AttendanceTest, ARestartDuringTheStampKeepsTheReward) {
  Open();
  AddBoard({.received_days = GoldDay});
  Show(AttendanceOpenType::RecvReward);
  Touch(0.1f);
  engine::Scenes::Active().SetActive(false);  // as at the beginning of a restart of the game
  Run(1);
  EXPECT_TRUE(User().IsEnableRecvAttendanceCheckReward());
}

// The first pack is opened by OpenPack, the second one is today's reward. The second pack must not replace the callback
// that runs when the first pack is closed.
TEST_F(AttendanceTest, APackOpensWhenThePreviousOneIsClosed) {
  Open();
  static bool first_closed;
  first_closed = false;
  AddBoard({.received_days = PackDay});
  Show(AttendanceOpenType::RecvReward);
  NetworkVeltrane::OpenPack(9001000, {{1, 10}}, [] { first_closed = true; });
  Run(1);
  const auto close_pack = [] {
    UI().cardPackOpenPopup->cardPack->ProcessSkip();
    Run(1);
    UI().cardPackOpenPopup->CloseBtn->SetObjectActive(true);
    UI().cardPackOpenPopup->OnClickClose();
    Run(1);
  };
  page->OnClickScreen();
  Run(1);
  EXPECT_FALSE(first_closed);
  close_pack();
  EXPECT_TRUE(first_closed);
  EXPECT_TRUE(UI().CardPackOpenCanvas->object().active()) << "the second pack opens";
  close_pack();
  EXPECT_FALSE(User().IsEnableRecvAttendanceCheckReward());
}

TEST_F(AttendanceTest, EscapeHasTheSameEffectAsATouch) {
  Open();
  AddBoard({.has_reward = false});
  UI().ShowAttendanceCheckUI(AttendanceOpenType::CheckInfo);
  Run(1.1f);
  ASSERT_TRUE(UI().AttendanceUI->IsShow);
  UI().OnEscapeKeyDown();
  Run(0.1f);
  EXPECT_FALSE(UI().AttendanceUI->IsShow);
  EXPECT_FALSE(Popups().IsAnyOpen()) << "Escape must not ask whether to quit the game";
}

TEST_F(AttendanceTest, EscapeClosesAnOpenPackButNotTheBoard) {
  ReceiveRewardInLobby(PackDay);
  Run(2);
  ASSERT_TRUE(UI().CardPackOpenCanvas && UI().CardPackOpenCanvas->object().active());
  UI().cardPackOpenPopup->cardPack->ProcessSkip();
  Run(1);
  UI().cardPackOpenPopup->CloseBtn->SetObjectActive(true);
  UI().OnEscapeKeyDown();
  Run(1);
  EXPECT_FALSE(UI().CardPackOpenCanvas->object().active());
  EXPECT_TRUE(UI().AttendanceUI->IsShow);
}

TEST_F(AttendanceTest, ABattleThatClosesThePageStillAddsTheRewardOnce) {
  Open();
  AddBoard({.received_days = GoldDay});
  Show(AttendanceOpenType::RecvReward);
  Touch(0.8f);
  page->object().Destroy();  // as at the beginning of a battle
  Run(0.1f);
  EXPECT_EQ(User().m_iGold, OldGold + GoldReward);

  AddBoard({.received_days = PackDay});
  Show(AttendanceOpenType::RecvReward);
  Touch(1);
  EXPECT_TRUE(UI().CardPackOpenCanvas->object().active());
  EXPECT_FALSE(User().IsEnableRecvAttendanceCheckReward())
      << "the reward must already count as received, or a battle that begins now would add the pack's contents again";
}

TEST_F(AttendanceTest, ASecondTouchDuringTheStampAnimationDoesNotLoseTheReward) {
  Open();
  AddBoard({.received_days = GoldDay});
  Show(AttendanceOpenType::RecvReward);
  Touch(0.05f);
  engine::Input::Tap(*page->object().Find("Touch"));
  tests::RunFrames(1, 1);  // a single long frame, in which the animation ends
  Touch(1);
  EXPECT_FALSE(page->IsShow);
  EXPECT_EQ(User().m_iGold, OldGold + GoldReward);
}

TEST_F(AttendanceTest, ThePageClosesEvenIfTheBoardHasNoDayForTheReward) {
  for (const auto& [board, day] : {std::pair{2, 20}, {77, 0}}) {  // board 2 has only 7 days, and there is no board 77
    AddBoard({.id = board, .received_days = day});
    Show(AttendanceOpenType::RecvReward);
    Touch(3);
    Touch(0.1f);
    EXPECT_FALSE(page->IsShow) << board;
  }
}

TEST_F(AttendanceTest, TouchesShowOneBoardAfterTheOtherAndThenCloseThePage) {
  // The page begins with the FirstDaily board. The Daily board only follows if its ShowOrder is higher.
  const struct {
    int first_daily_order, daily_order;  // ShowOrder of the two boards
    int shown_boards;
  } cases[] = {{3, 1, 1}, {1, 2, 2}};
  for (const auto& [first_daily_order, daily_order, shown_boards] : cases) {
    // Removes the boards of the previous case. This must also reset AttendanceCheckLastOrder, or the second case fails.
    User().CollectAndClearAttendanceBoards(nullptr);
    AddBoard({.type = AttendanceCheckType::FirstDaily, .id = 1, .has_reward = false, .order = first_daily_order});
    AddBoard({.has_reward = false, .order = daily_order});
    Show(AttendanceOpenType::CheckInfo);
    for (int order = 1; order < shown_boards; ++order) {
      EXPECT_EQ(page->CurrentShowInfo->ShowOrder, order);
      Touch(3);
    }
    // "Touch the screen to return to the lobby."
    EXPECT_EQ(*page->NoticeText->text, "화면을 터치하면 로비로 돌아갑니다.");
    Touch(0.1f);
    EXPECT_FALSE(page->IsShow);
    Run(1);
  }
}

}  // namespace
