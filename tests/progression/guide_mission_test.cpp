// Tests of the guide missions, which lead new players through the game's features.
#include "lobby/lobby_deck_info.h"
#include "lobby/reward_ui.h"
#include "progression/guide_mission_ui.h"
#include "progression/mission_popups.h"
#include "progression/sub_mission_slot.h"
#include "protocol/progression_generated.h"
#include "tables/mission_tables.h"
#include "tests/lobby/screens.h"
#include "ui/common_popup.h"
#include "ui/window_opener.h"

using namespace NetworkVeltrane;

struct GuideMissionTest : tests::Screens {
  static GuideMissionUI& page() { return *UI().guideMissionUI; }
  // Each step consists of its id, the player's progress in it, and 1 if its reward was taken or 0 if not.
  static void ReceiveSteps(int chapter, int mission, const std::vector<std::array<int, 3>>& steps) {
    std::vector<Record<UserSubMissionInfo>> records;
    for (const auto& [id, count, is_reward_taken] : steps) records.emplace_back(id, count, is_reward_taken);
    Receive<S2C_User_SubMission_Update>(chapter, mission, records);
  }
  // Returns one letter for each step, beginning with the first step. T: the reward was taken. W: the reward can be
  // taken. A: the step is active. L: the step is locked.
  static std::string StepStates() {
    std::string states;
    for (const auto& slot : page().slotList)
      if (slot->object().active())
        states += slot->ReceiveComplete->active()  ? 'T'
                  : slot->RewardReciveOn->active() ? 'W'
                  : slot->Active->active()         ? 'A'
                                                   : 'L';
    return states;
  }
  static bool IsCompletionPopupOpen() {
    const auto popup = GetWindow<MissionClearPopup>("MissionClearPopup");
    return popup && popup->object().active();
  }

  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    Open();
    User().MissionID = 2;
    ReceiveSteps(1, 2, {{201, 5, 1}, {202, 1, 1}, {203, 1, 0}, {204, 2, 0}});
    UI().SetGuideMissionUI();
    Run(0.2f);
  }
};

TEST_F(GuideMissionTest, EachPageShowsTheProgressOfItsMission) {
  EXPECT_EQ(StepStates(), "TTWA");
  EXPECT_EQ(*page().GaugeText->text, "2/4");
  EXPECT_EQ(*page().slotList[3]->GaugeText->text, "2/3");
  page().LeftMove();
  EXPECT_EQ(StepStates(), "TTTT");
  page().LeftMove();  // there is no earlier page
  EXPECT_EQ(page().CurMissionPageIndex, 0);
  page().RightMove();
  page().RightMove();
  EXPECT_EQ(StepStates(), "LLLL");
  EXPECT_FALSE(page().RightBtn->object().active());
}

TEST_F(GuideMissionTest, OnlyAHorizontalSwipeTurnsThePage) {
  using engine::Input;
  const float width = engine::Device::screen.x, height = engine::Device::screen.y;
  const auto swipe = [&](Vector2 from, Vector2 to) {
    Input::Press(from * Vector2{width, height});
    tests::RunFrames(1);
    for (const float progress : {0.4f, 0.8f, 1.f}) {
      Input::Move((from + (to - from) * progress) * Vector2{width, height});
      tests::RunFrames(1);
    }
    Input::Release(to * Vector2{width, height});
    tests::RunFrames(2);
  };
  swipe({0.1f, 0.5f}, {0.5f, 0.52f});
  EXPECT_EQ(page().CurMissionPageIndex, 0);
  swipe({0.9f, 0.5f}, {0.2f, 0.5f});
  EXPECT_EQ(page().CurMissionPageIndex, 1);
  // The screen is taller than wide, so this swipe is mostly vertical and scrolls the list of steps.
  swipe({0.1f, 0.4f}, {0.5f, 0.8f});
  EXPECT_EQ(page().CurMissionPageIndex, 1);
}

TEST_F(GuideMissionTest, ARewardIsMarkedAsTakenOnlyAfterASuccessfulAnswer) {
  Receive<S2C_User_SubMissionReward_Get>({.NResult = 1, .NSubMissionID = 203});
  EXPECT_EQ(StepStates(), "TTWA");
  const int gold = User().m_iGold, jewels = User().m_iJewel;
  Receive<S2C_User_SubMissionReward_Get>({.NSubMissionID = 203,
      .StChangeItemInfoList = std::vector{Record<ItemInfo>(1, 200)},
      .StChangeBonusItemInfoList = std::vector{Record<ItemInfo>(2, 5)}});
  EXPECT_EQ(StepStates(), "TTTA");
  EXPECT_EQ(User().m_iGold, gold + 200);
  EXPECT_EQ(User().m_iJewel, jewels + 5);
}

// Tests both times at which the server may send the next mission: early, while the page still shows the reward for the
// completed mission, and late, after the player has closed the completion popup.
TEST_F(GuideMissionTest, TheNextMissionAppearsAfterTheCompletionPopupCloses) {
  // The second case completes mission 3, which has begun in the first case.
  const struct {
    bool arrives_early;
    int chapter, next_mission, first_step;
  } cases[] = {{true, 1, 3, 301}, {false, 2, 4, 401}};
  for (const auto& [arrives_early, chapter, next_mission, first_step] : cases) {
    SCOPED_TRACE(arrives_early);
    const auto receive_next_mission = [&] { ReceiveSteps(chapter, next_mission, {{first_step, 0, 0}}); };
    Receive<S2C_User_MissionReward_Get>({.StChangeItemInfoList = std::vector{Record<ItemInfo>(1, 500)}});
    const std::string states_of_completed_mission = StepStates();
    if (arrives_early) {
      receive_next_mission();
      receive_next_mission();  // the server can send the same mission twice, which must make no difference
    }
    Run(1);
    EXPECT_EQ(StepStates(), states_of_completed_mission);
    EXPECT_FALSE(IsCompletionPopupOpen());
    UI().rewardUI->OnClickClose(nullptr);
    Run(1);
    ASSERT_TRUE(IsCompletionPopupOpen());
    GetWindow<MissionClearPopup>("MissionClearPopup")->Close();
    Run(0.5f);
    EXPECT_EQ(StepStates(), arrives_early ? "ALLL" : "LLLL");
    if (!arrives_early) receive_next_mission();
    EXPECT_EQ(StepStates(), "ALLL");
    Run(2);
  }
}

TEST_F(GuideMissionTest, NoCompletionPopupOpensOverANotice) {
  Receive<S2C_User_MissionReward_Get>({.StChangeItemInfoList = std::vector{Record<ItemInfo>(1, 500)}});
  ReceiveSteps(1, 3, {{301, 0, 0}});
  Run(1);
  CommonPopup::ShowNotice("title", "notice");
  UI().rewardUI->OnClickClose(nullptr);
  Run(1);
  EXPECT_FALSE(IsCompletionPopupOpen());
  EXPECT_EQ(StepStates(), "ALLL");
}

TEST_F(GuideMissionTest, AShortcutClosesThePageAndOpensItsTarget) {
  const std::pair<E_SHORTCUT, std::function<bool()>> shortcuts[] = {
      {E_SHORTCUT::Shortcut_Lobby, [] { return lobby().curIndex == PanelHolder::Home; }},
      {E_SHORTCUT::Shortcut_Deck, [] { return lobby().curIndex == PanelHolder::Deck; }},
      {E_SHORTCUT::Shortcut_Emoticon, [] { return UI().lobbyDeckInfo->currentPage == 1; }},
      {E_SHORTCUT::Shortcut_Avatar, [] { return UI().lobbyDeckInfo->currentPage == 2; }},
      {E_SHORTCUT::Shortcut_Shop, [] { return lobby().curIndex == PanelHolder::Shop; }},
      {E_SHORTCUT::Shortcut_Event, [] { return lobby().curIndex == PanelHolder::Events; }},
      {E_SHORTCUT::Shortcut_Mail, [] { return bool(UI().mailUI); }},
      {E_SHORTCUT::Shortcut_SoulStone, [] { return UI().currentUI == CurrentUIType::Mastery; }},
      {E_SHORTCUT::Shortcut_Maze, [] { return UI().currentUI == CurrentUIType::Maze; }},
  };
  for (const auto& [shortcut, is_target_open] : shortcuts) {
    SCOPED_TRACE(static_cast<int>(shortcut));
    UI().SetLobbyUI();
    UI().SetGuideMissionUI();
    Run(0.2f);
    page().slotList[3]->shortCut = shortcut;
    page().slotList[3]->ShortCut();
    EXPECT_EQ(UI().currentUI, CurrentUIType::GuideMission);
    Run(4);
    EXPECT_FALSE(page().object().active() || UI().isUIChange);
    EXPECT_TRUE(is_target_open());
  }
}
