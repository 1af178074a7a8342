// Open pages must show the new data when a new day begins.
#include "account/attendance_check_info.h"
#include "account/card_data_info.h"
#include "lobby/attendance_check_ui.h"
#include "lobby/cooperation_ui.h"
#include "lobby/lobby_card_pack_slot.h"
#include "progression/event_mode_panel.h"
#include "progression/maze.h"
#include "progression/maze_item.h"
#include "progression/quest_slot.h"
#include "progression/quest_ui.h"
#include "progression/quest_widgets.h"
#include "protocol/account_generated.h"
#include "protocol/collection_generated.h"
#include "protocol/event_mode_generated.h"
#include "protocol/quest_generated.h"
#include "shop/card_pack_popup.h"
#include "tests/lobby/screens.h"
#include "ui/window_opener.h"

using namespace NetworkVeltrane;

struct DailyContentTest : tests::Screens {
  enum Ticket { MazeTicket = 202, CoopTicket = 203, AIEventTicket = 208 };

  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    User().MazeThemeID = 100;
    User().SetCooperationThemeID(100);
    User().CardPackOpenByADCount = UserInfoManager::GetCardPackOpenByADMaxCount();
    for (const int ticket : {MazeTicket, CoopTicket, AIEventTicket})
      User().AddUserTicketItemInfo(ticket, 0, 5, Now + 60);
    ReceiveQuests(QuestState::Waiting);
    ReceiveAttendance(1);
    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(Record<EventModePack>({.NID = 1, .NOnOff = 1, .TStart = Now, .TEnd = Now + 9'000})(builder));
    EventModeManager::Instance().AddEventModeInfo(*flatbuffers::GetRoot<EventModePack>(builder.GetBufferPointer()));
    AddPack(9001000, Now - 10, Now + 600);
    Open();
  }
  static void ReceiveQuests(QuestState state) {
    const int quest_id = state == QuestState::Waiting ? 0 : 1;
    Receive<S2C_User_Quest_Data>(Record<UserQuestPack>({.NCardPackID = 9005000,
        .NNeedQuestPoint = 100,
        .StQuestInfoList = RecordList<QuestInfo>{{.NID = quest_id, .EState = state}},
        .TResetTime = Now + 60,
        .StChangeQuestCostInfo = Record<ItemInfo>(1, 0),
        .StAddQuestCostInfo = Record<ItemInfo>(2, 10),
        .NChangeQuestCountMax = 5,
        .NAddQuestCountMax = 2}));
  }
  static void ReceiveAttendance(int day) {
    Receive<S2C_User_AttenInfo_Data>(std::vector{Record<AttenInfo>(
        {.NID = 2, .NRewardCursor = day, .StChangedItemInfoList = std::vector{Record<ItemInfo>(1, 10)}})});
  }
  static void BeginNextDay() {
    ReceiveQuests(QuestState::Doing);
    ReceiveAttendance(2);
    Receive<S2C_User_ADCount_Update>(0);
    Receive<S2C_User_Ticket_Update>(std::vector{Record<TicketInfo>(MazeTicket, 5, 5, Now + 86'460),
        Record<TicketInfo>(CoopTicket, 5, 5, Now + 86'460), Record<TicketInfo>(AIEventTicket, 5, 5, Now + 86'460)});
  }
};

TEST_F(DailyContentTest, NewQuestsCloseTheConfirmationPopupOfAnOldQuest) {
  UI().ShowQuestUI();
  Run(1);
  QuestSlot& slot = *First(UI().questUI->QuestSlotList, &QuestSlot::slotID, 0);
  slot.OnClick();
  Run(1);
  const auto question = GetWindow<QuestPopup>("QuestPopup");
  ASSERT_TRUE(question && question->shown());
  BeginNextDay();
  Run(1);
  EXPECT_FALSE(question->shown());
  EXPECT_EQ(slot.type, QuestSlot::openType::Paly);
}

TEST_F(DailyContentTest, NewTicketsCanBeUsedOnOpenPages) {
  lobby().OnClickCooperation();
  Run(3);
  const CooperationUI& page = *UI().CooperationModeUI;
  ASSERT_FALSE(page.QuickMatchingBtn->interactable);
  BeginNextDay();
  EXPECT_TRUE(page.QuickMatchingBtn->interactable && !page.QuickMatchingLockImage->object().active());
  EXPECT_EQ((*page.ChallengeCountText->text).find('0'), std::string::npos) << "the text still shows 0 tickets";

  UI().CooperationModeUI->OnClickClose();
  Run(3);
  for (const int ticket : {MazeTicket, CoopTicket}) User().UpdateUserTicketItemCount(ticket, 0);
  lobby().OnClickMazeBattle();
  Run(3);
  MazeItem& stage = *UI().MazeUI->list[0];
  stage.toggle->Set(true);
  ASSERT_TRUE(stage.NotEnoughTicketImage->object().active());
  BeginNextDay();
  EXPECT_FALSE(stage.NotEnoughTicketImage->object().active());
  EXPECT_TRUE(stage.MazeButton->GetInChildren<Button>()->interactable && stage.toggle->on());
  EXPECT_EQ((*UI().MazeUI->PlayCount->text).find('0'), std::string::npos) << "the text still shows 0 tickets";
}

TEST_F(DailyContentTest, TheModePanelCountsDownToTheNextTickets) {
  User().AddUserTicketItemInfo(MazeTicket, 0, 5, Now + 200);
  lobby().OnClickMode();
  EXPECT_THAT(*lobby().Maze_InfoText->text, testing::HasSubstr("3분"));
  tests::RunFrames(60, 1);
  EXPECT_THAT(*lobby().Maze_InfoText->text, testing::HasSubstr("2분"));
}

TEST_F(DailyContentTest, TheLobbyAndItsPopupsShowTheNewDay) {
  lobby().OnClickMode();
  const std::string old_coop_text = lobby().COOP_InfoText->text;
  const Label& event_label = *UI().LobbyEventModePanel->GetEventModeItem(1)->CountText;
  const std::string old_event_text = event_label.text;
  const auto pack_popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[0]);
  Run(1);
  ASSERT_FALSE(pack_popup->ShowADButton->interactable);
  BeginNextDay();
  EXPECT_TRUE(pack_popup->ShowADButton->interactable);
  EXPECT_NE(*lobby().COOP_InfoText->text, old_coop_text);
  EXPECT_NE(*event_label.text, old_event_text);
}

TEST_F(DailyContentTest, AnAttendanceRewardThatWasNotCollectedIsAddedTheNextDay) {
  constexpr int CardID = 1001000;
  User().InitializeCardData();
  const auto& card = *User().GetCardDataInfo(CardID);
  const int old_count = card.CardCount, old_gold = User().m_iGold;
  // Begins a day, counted from 0, whose reward has not been collected yet. `gold` and `cards` are the contents of the
  // card pack that is the reward of day 1. On the other days, the game ignores them: the reward is 150 gold on day 2,
  // and jewels on day 3.
  const auto begin_day = [](int day, int gold, const std::vector<Record<st_card_info>>& cards) {
    Receive<S2C_User_AttenInfo_Data>(RecordList<AttenInfo>{{.NID = 2,
        .NRewardCursor = day,
        .NGetReward = 1,
        .StChangedItemInfoList = std::vector{Record<ItemInfo>(1, gold)},
        .StChangedCardInfoList = cards}});
  };
  begin_day(1, 60, {Record<st_card_info>(CardID, 0, 3)});
  begin_day(2, 150, {});
  EXPECT_EQ(std::tuple(User().m_iGold, card.CardCount), std::tuple(old_gold + 60, old_count + 3));
  begin_day(3, 10, {});
  EXPECT_EQ(User().m_iGold, old_gold + 60 + 150);

  begin_day(2, 150, {});
  UI().ShowAttendanceCheckUI(AttendanceOpenType::CheckInfo);
  begin_day(2, 150, {});
  EXPECT_EQ(User().m_iGold, old_gold + 60 + 2 * 150)
      << "a page that was opened with CheckInfo does not add the old day's reward, so the new day must add it";
  UI().ShowAttendanceCheckUI(AttendanceOpenType::RecvReward);
  begin_day(4, 10, {});
  EXPECT_EQ(User().m_iGold, old_gold + 60 + 2 * 150)
      << "a page that was opened with RecvReward adds the old day's reward itself, so the new day must not add it";
}

// The rewards come from a table: 150 gold on day 2 (counted from 0), and jewels on day 3.
TEST_F(DailyContentTest, OneTouchOnTheOpenAttendancePageReceivesTheNewDaysReward) {
  const auto begin_day = [](int day) {
    Receive<S2C_User_AttenInfo_Data>(RecordList<AttenInfo>{{.NID = 2,
        .NRewardCursor = day,
        .NGetReward = 1,
        .StChangedItemInfoList = std::vector{Record<ItemInfo>(1, 10)}}});
  };
  const auto touch_and_count_all_rewards = [] {
    UI().AttendanceUI->OnClickScreen();
    Run(1.1f);
    return UI().AttendanceUI->RewardItemList.size();
  };
  const int old_gold = User().m_iGold, old_jewels = User().TotalJewel();
  UI().ShowAttendanceCheckUI(AttendanceOpenType::CheckInfo);
  Run(1.1f);
  begin_day(2);
  EXPECT_EQ(touch_and_count_all_rewards(), 1u);
  begin_day(3);
  EXPECT_EQ(touch_and_count_all_rewards(), 2u);
  UI().AttendanceUI->OnClickScreen();
  EXPECT_FALSE(UI().AttendanceUI->IsShow);
  EXPECT_EQ(User().m_iGold, old_gold + 150);
  EXPECT_GT(User().TotalJewel(), old_jewels);
}

TEST_F(DailyContentTest, TheOpenAttendanceBoardShowsTheNewDay) {
  UI().ShowAttendanceCheckUI(AttendanceOpenType::CheckInfo);
  Run(1);
  const auto shown_day = [] { return UI().AttendanceUI->CurrentShowInfo->RewardIndex; };
  ASSERT_EQ(shown_day(), 1);
  BeginNextDay();
  EXPECT_EQ(shown_day(), 2);
}
