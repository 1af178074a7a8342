// Tests how UserInfoManager changes the player's data, and what it reports to the analytics services.
#include "account/attendance_check_info.h"
#include "account/card_data_info.h"
#include "account/game_news_info.h"
#include "account/reward_card_info.h"
#include "account/season_pass_reward_info.h"
#include "account/sub_mission_info.h"
#include "core/system_def.h"
#include "protocol/account_generated.h"
#include "protocol/profile_generated.h"
#include "protocol/quest_generated.h"
#include "tables/mission_tables.h"
#include "tables/progress_tables.h"
#include "tests/account/account_fixture.h"

using testing::ElementsAre, testing::IsEmpty;

namespace {

struct UserInfoManagerTest : tests::AccountTest {
  static constexpr std::int64_t Now = 1'790'000'000;  // Unix time of the server's clock
  void SetUp() override {
    AccountTest::SetUp();
    Network().UpdateNowServerTime(Now);
    // The device's clock and time zone are wrong, so that the tests fail if UserInfoManager uses them instead of the
    // server's clock.
    engine::Device::SetUnixTime(Now + 5 * 3600, -7 * 3600);
  }
};

TEST_F(UserInfoManagerTest, CurrencyChangesAreCountedAndReported) {
  User().AddUserItem(Gold, 0);
  User().AddUserItem(Gold, -70);
  User().AddUserItem(BoughtJewels, 5);
  User().AddUserItem(12345, 5);  // ignored, since there is no such item
  EXPECT_EQ(User().m_iGold, -70);
  EXPECT_THAT(TakeServiceCalls(), ElementsAre("Analytics: spend_virtual_currency virtual_currency_name=gold value=70",
                                      "Analytics: earn_virtual_currency virtual_currency_name=diamond value=5"));
  User().ClearUserMasteryInfo();
  User().AddUserItem(MasteryPoints, 3);
  EXPECT_EQ(User().CurMasteryPoint(), 3);
}

TEST_F(UserInfoManagerTest, BothKindsOfJewelsPayAPrice) {
  User().AddUserItem(BoughtJewels, 5);
  User().AddUserItem(Jewels, 5);
  EXPECT_TRUE(User().NeedCostItemCount(UserItemType::Cash, 10));
  EXPECT_FALSE(User().NeedCostItemCount(UserItemType::ChargedCash, 11));
  EXPECT_FALSE(User().NeedCostItemCount(UserItemType::MasteryPoint, 0)) << "no price is paid in mastery points";
}

TEST_F(UserInfoManagerTest, RemovingARewardIsNotReported) {
  User().RemoveReward({{Gold, 30}, {SeasonPass, 1}});
  EXPECT_EQ(User().m_iGold, -30);
  EXPECT_THAT(TakeServiceCalls(), IsEmpty());
}

// The milestones are 100 trophies, 300 trophies, and the number that earns the last reward of class 1.
TEST_F(UserInfoManagerTest, TrophyMilestonesAreReportedOncePerDevice) {
  const auto attribution_events_at = [](int trophies) {
    User().AddUserItem(Trophies, trophies - User().m_iTrophy);
    auto events = TakeServiceCalls();
    std::erase_if(events, [](const auto& event) { return event.starts_with("Analytics"); });
    return events;
  };
  device_config().SetInt("AF_Class1Complete", 1);  // as if the device had already reported class 1
  EXPECT_THAT(attribution_events_at(99), IsEmpty());
  EXPECT_THAT(attribution_events_at(320), ElementsAre("Attribution: af_level_achieved af_score=320"));
  EXPECT_THAT(attribution_events_at(330), IsEmpty());
  EXPECT_THAT(attribution_events_at(150), ElementsAre("Attribution: af_level_achieved af_score=150"))
      << "320 trophies only reported the milestone at 300, so the milestone at 100 is reported now";
  device_config().DeleteKey("AF_Class1Complete");
  EXPECT_THAT(attribution_events_at(160), ElementsAre("Attribution: af_qmec_class1complete"));
  EXPECT_THAT(attribution_events_at(170), IsEmpty());
}

TEST_F(UserInfoManagerTest, AddRewardReturnsWhatIsShownToThePlayer) {
  UserItemInfo emoticon(7000012, 1);
  emoticon.AddCountOverRewardInfo(Gold, 40);  // the player has the emoticon already, and gets gold instead
  const auto shown = User().AddReward({{SeasonPass, 1}, emoticon});
  ASSERT_EQ(shown.size(), 1u) << "the season pass is not shown";
  EXPECT_EQ(shown[0].CountOverRewardItemCount, 40);
  EXPECT_TRUE(User().m_bSeasonPass);
  EXPECT_EQ(User().m_iGold, 40);
  User().AddUserItemInfo({emoticon});
  EXPECT_EQ(User().m_iGold, 40) << "AddUserItemInfo does not add the gold";
}

TEST_F(UserInfoManagerTest, CopiesOfACardInOneRewardAreShownAsOneItem) {
  User().InitializeCardData();
  const auto ssr_card =
      std::ranges::find_if(User().CardDataDic, [](const auto& card) { return card.second->CardRating == 4; });
  const int id = ssr_card->first;
  RewardCardInfo more_copies{id, 3, 2};
  more_copies.SetCountOverRewardInfo(Gold, 10);
  TakeServiceCalls();
  const auto shown = User().AddRewardCard({{id, 1, 6}, {77, 1, 1}, more_copies});  // there is no card 77
  ASSERT_EQ(shown.size(), 1u);
  EXPECT_EQ(shown[0].ItemCount, 4);
  EXPECT_EQ(shown[0].CountOverRewardItemCount, 10);
  EXPECT_EQ(User().GetCardDataInfo(id)->CardCount, 4);
  EXPECT_EQ(User().GetCardDataInfo(id)->Level, 8) << "level 6 of the first copy, and 2 more levels";
  EXPECT_EQ(User().m_iGold, 10);
  EXPECT_THAT(TakeServiceCalls(), ElementsAre("Analytics: qm_event_getcardssr value=1",
                                      "Attribution: af_qmec_firstgetssrcard af_param_1=" + std::to_string(id),
                                      "Analytics: qm_event_getcardssr value=3",
                                      "Analytics: earn_virtual_currency virtual_currency_name=gold value=10"));
}

TEST_F(UserInfoManagerTest, CardsAndEmoticonsRaiseCollectionChangedButGoldDoesNot) {
  User().InitializeCardData();
  User().InitializeEmoticonData();
  static int changes;
  changes = 0;
  User().CollectionChanged.Add([] { ++changes; });
  User().AddReward({{Gold, 5}}, {});
  EXPECT_EQ(changes, 0);
  User().AddReward({{User().EmoticonDataDic.begin()->first, 1}}, {});
  EXPECT_EQ(changes, 1);
  User().AddReward({{Gold, 5}}, {{User().CardDataDic.begin()->first, 1, 1}});
  EXPECT_EQ(changes, 2);
}

TEST_F(UserInfoManagerTest, ANewCardHasAtLeastItsStartLevel) {
  User().InitializeCardData();
  for (const auto& [id, card] : User().CardDataDic) {
    User().AddRewardCard({{id, 1, 0}});
    EXPECT_EQ(card->Level, card->StartLevel) << id;
  }
}

TEST_F(UserInfoManagerTest, TutorialCompletionIsReportedOnceAndNotAfterSkipping) {
  for (const int old_steps : {0, 2, 64}) {  // bits of the finished steps: none, SkipTutorial (2) or EndTutorial (64)
    User().tutorialStep = old_steps;
    User().SetTutorialStep(TutorialID::EndTutorial);
    EXPECT_EQ(TakeServiceCalls().size(), old_steps == 0 ? 2u : 0u) << old_steps;
    EXPECT_EQ(User().tutorialStep, old_steps | 64);
    EXPECT_EQ(User().EndTutorial(), old_steps == 2)
        << "EndTutorial() is only true if tutorialStep contains the bit 64 and at least one other bit";
  }
}

TEST_F(UserInfoManagerTest, ACardCountsTheCopiesForItsNextLevel) {
  using namespace TBL;
  CardDataInfo card;
  card.SetCardData(1002000, 0, -3);
  EXPECT_EQ(card.Level, card.StartLevel);
  // The total number of copies that are needed to upgrade the card from its first level to `level + 1`.
  const auto needed = [&](int level) {
    return CARDUPGRADEDATA_TABLE::FindById(UpgradeKey(card.CardRating, level))->UpgradeCount;
  };
  card.CardCount = needed(card.Level) + 3;
  card.CardDataRefresh();
  EXPECT_EQ(card.NextCardLevelCount, needed(card.StartLevel));
  EXPECT_TRUE(card.IsEnableLevelup());
  ++card.Level;
  card.CardDataRefresh();
  EXPECT_EQ(card.NowCardCount, 3);
  EXPECT_EQ(card.NextCardLevelCount, needed(card.StartLevel + 1) - needed(card.StartLevel));
  card.Level = 15;  // the highest level
  card.CardDataRefresh();
  EXPECT_EQ(card.NowCardCount, -1);
  EXPECT_FALSE(card.IsEnableLevelup());
}

TEST_F(UserInfoManagerTest, ServerTimesAreComparedWithTheServersClock) {
  const struct {
    int seconds;
    const char* text;
  } cases[] = {{2 * 3600 + 5 * 60, "2h 5m"}, {3 * 3600, "3h"}, {40 * 60, "40m"}, {30, "-"}, {-7200, "-"},
      {26 * 3600, "2h"}};  // whole days are not shown
  for (const auto& [seconds, text] : cases) {
    User().AddUserTicketItemInfo(201, 1, 5, Now + seconds);
    EXPECT_EQ(User().GetUserTicketResetRemainTimeInfo(UserItemType::PVPTicket), text) << seconds;
  }
  User().UpdateUserTicketItemCount(202, 4);
  EXPECT_EQ(User().GetUserTicketItemCount(UserItemType::PVETicket), 0)
      << "the server has not sent any tickets of this type";
  EXPECT_EQ(User().GetUserTicketResetRemainTimeInfo(UserItemType::PVETicket), "-");
}

TEST_F(UserInfoManagerTest, QuestRedDotsCountWhatCanBeTakenOrUnlocked) {
  // The player has taken reward 1, can take reward 2 now, and can take reward 3 in a minute. `next_slot_available` is
  // the time from which the reward in the next slot can be taken. The rewards are not passed in the order of their
  // slots, since SetUserQuestInfo must sort them.
  const auto date = [](std::int64_t time) { return SystemDef::ConvertFromUnixTimestamp(time); };
  const auto reward = [&](int slot, std::int64_t taken, std::int64_t next_slot_available) {
    return std::make_shared<DailyRewardInfoData>(taken > 0, slot, slot, date(taken), date(next_slot_available));
  };
  const auto quest = [](int slot, QuestState state) { return std::make_shared<QuestInfoData>(slot, slot + 10, state); };
  EXPECT_EQ(User().GetDailyQuestInfo(1), nullptr);
  // The zeros at the end are values that don't matter here, such as the price of a new quest.
  User().SetUserQuestInfo(/*id=*/9001000, /*need_point=*/50,
      {reward(3, 0, 0), reward(1, Now - 99, Now - 60), reward(2, 0, Now + 60)},
      {quest(0, QuestState::Done), quest(3, QuestState::Lock), quest(2, QuestState::Doing)}, 0, 0, 0, 0, 0, 0, 0, 0, 0);
  EXPECT_EQ(User().GetUserQuestInfo()->DailyQuestInfoList[0]->SlotID, 1);
  EXPECT_EQ(User().GetUserQuestRedDotCount(), 2) << "the reward in slot 2, and the quest that is done";
  User().m_iQuestPoint = 50;
  User().m_iClass = 5;
  EXPECT_EQ(User().GetUserQuestRedDotCount(), 4)
      << "also the card pack for 50 quest points, and a quest slot that can be unlocked";
  EXPECT_EQ(User().GetQuestSlotID(13), 3);
  EXPECT_EQ(User().GetQuestSlotID(14), -1);
}

TEST_F(UserInfoManagerTest, MazesOpenOneAfterTheOther) {
  EXPECT_TRUE(User().IsEnableEnterMaze(101));
  EXPECT_FALSE(User().IsEnableEnterMaze(102));
  User().UpdateUserMazeClearedInfo(100, 102);
  User().UpdateUserMazeClearedInfo(100, 101);
  EXPECT_TRUE(User().IsClearedMaze(101));
  EXPECT_TRUE(User().IsEnableEnterMaze(103));
  for (const int maze : {104, 202, 0, -1, 999}) EXPECT_FALSE(User().IsEnableEnterMaze(maze)) << maze;
}

TEST_F(UserInfoManagerTest, TheLastCoopRewardDependsOnTheHighestClearedRound) {
  EXPECT_EQ(User().GetLastReceivedCooperationRewardRound(), 0);
  User().SetCooperationThemeID(100);  // this theme has a reward every 5 rounds, up to round 30
  // The function returns the round of the first reward even if the player has not reached this round yet.
  for (const auto& [cleared_round, reward_round] : {std::pair{0, 5}, {9, 5}, {10, 10}, {99, 30}}) {
    User().CurrentCooperationClearedRound = cleared_round;
    EXPECT_EQ(User().GetLastReceivedCooperationRewardRound(), reward_round) << cleared_round;
  }
  EXPECT_EQ(User().GettCooperationRoundRewardInfo(-1), nullptr);
  EXPECT_EQ(User().GettCooperationRoundRewardInfo(6), nullptr);
  User().UpdateCooperationClearedRound(7);
  EXPECT_EQ(User().CurrentCooperationClearedRound, 99);
}

TEST_F(UserInfoManagerTest, RedDotsCountTheRewardsThatCanBeTaken) {
  User().m_curSeasonPassTier = 2;
  EXPECT_EQ(User().GetSeasonPassRewardRedDotCount(), 3) << "the free rewards of the tiers 0, 1 and 2";
  const SeasonPassRewardInfo taken{.m_iTier = 1, .m_bReceivedFreeReward = true};
  User().SeasonPassRewardInfoList.push_back(std::make_shared<SeasonPassRewardInfo>(taken));
  EXPECT_EQ(User().GetSeasonPassRewardRedDotCount(), 2);
  User().m_bSeasonPass = true;
  EXPECT_EQ(User().GetSeasonPassRewardRedDotCount(), 5);

  int next_reward = -1;  // each call below stores here the item id of the first untaken reward, or 0 if there is none
  EXPECT_EQ(User().GetClassProgressRedDotCount(next_reward), 0);
  EXPECT_EQ(next_reward, 0);
  User().m_iClass = 1;
  User().m_iTrophy = 100;
  const int all = User().GetClassProgressRedDotCount(next_reward);
  const int first = TBL::ReachedClassRewards(1, 100)[0]->ID;
  User().AddClassProgressReceivedRewardInfo(first);
  EXPECT_EQ(User().GetClassProgressRedDotCount(next_reward), all - 1);
  EXPECT_EQ(next_reward, TBL::TROPHYCOLLECTREWARD_TABLE::FindById(first + 1)->RewardID);

  // The player has taken the rewards of all steps but the last, which is still in progress.
  User().MissionID = 1;
  const auto steps = TBL::MISSIONDATA_TABLE::FindById(1)->SubMissionGroup;
  for (const int step : steps) User().subMissionList.push_back(std::make_shared<SubMissionInfo>(step, 0, true));
  User().ActiveSubMission = User().subMissionList.back();
  User().ActiveSubMission->isGetReward = false;
  EXPECT_EQ(User().GetGuideMissionRewardCount(), 0);
  User().ActiveSubMission->completeCount = 1000;
  EXPECT_EQ(User().GetGuideMissionRewardCount(), 1) << "the reward of the last step";
  User().ActiveSubMission->isGetReward = true;
  EXPECT_EQ(User().GetGuideMissionRewardCount(), 1) << "the reward of the whole mission";
  User().MissionAllClear = true;
  EXPECT_EQ(User().GetGuideMissionRewardCount(), 0);
}

TEST_F(UserInfoManagerTest, AttendanceBoardsAreShownInTheirShowOrder) {
  using NetworkVeltrane::AttenInfo, NetworkVeltrane::Record, NetworkVeltrane::ItemInfo;
  // ATTENDANCEDATA has no board 50, so this board is ignored. The boards 2 and 4 have the ShowOrder 2 and 4.
  for (const int id : {4, 2, 50}) {
    const bool has_new_reward = id == 4;
    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(Record<AttenInfo>({.NID = id,
        .NGetReward = has_new_reward,
        .StChangedItemInfoList = std::vector{Record<ItemInfo>(Gold, 5), Record<ItemInfo>(0, 5)}})(builder));
    User().AddUserAttendanceCheckInfo(*flatbuffers::GetRoot<AttenInfo>(builder.GetBufferPointer()));
  }
  const auto next = [](AttendanceOpenType type, int previous_order) {
    const auto entry = User().GetNextAttendanceCheckRewardInfo(type, previous_order);
    return entry ? entry->AttendanceID : 0;
  };
  EXPECT_EQ(next(AttendanceOpenType::CheckInfo, 0), 2);
  EXPECT_EQ(next(AttendanceOpenType::CheckInfo, 2), 4);
  EXPECT_EQ(next(AttendanceOpenType::CheckInfo, 4), 0);
  EXPECT_EQ(next(AttendanceOpenType::RecvReward, 0), 4);
  EXPECT_EQ(User().GetNextAttendanceCheckRewardInfo(AttendanceOpenType::RecvReward, 0)->RecvRewardItems.size(), 1u)
      << "the item with the id 0 is ignored";
  User().SetAttendanceCheckRewardComplete(AttendanceCheckType::Event);
  EXPECT_EQ(next(AttendanceOpenType::RecvReward, 0), 0);
  EXPECT_EQ(User().AttendanceCheckLastOrder, 4);
}

TEST_F(UserInfoManagerTest, TheDeviceRemembersWhichNewsWereRead) {
  using NetworkVeltrane::NewsInfo, NetworkVeltrane::Record;
  const auto add = [](int number, GMNewsType type = GMNewsType::Normal, int is_new = 1) {
    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(Record<NewsInfo>({.NNew = is_new,
        .No = number,
        .EType = type,
        .ETypeImg = GMNewsTypeImg::Notice,
        .SLinkURL = "http://a",
        .SNewsBody = "<c:00FF00>a</c> <bc:FFFFFF>b</bc>"})(builder));
    User().AddGameNewsInfo(*flatbuffers::GetRoot<NewsInfo>(builder.GetBufferPointer()));
  };
  add(70);
  add(70);
  add(71, GMNewsType::Image, 0);
  add(72, GMNewsType::Image);
  EXPECT_EQ(User().GameNewsList.size(), 3u);
  EXPECT_EQ(User().GetGameNewsRedDotCount(GMNewsType::Normal), 1);
  EXPECT_EQ(User().GetGameNewsRedDotCount(GMNewsType::Image), 1);
  EXPECT_EQ(User().GameNewsList[0]->NewsDesc, "<color=#00FF00>a</color> <b><color=#FFFFFF>b</color></b>");
  EXPECT_EQ(User().GameNewsList[0]->ShowOrder, 50) << "the priority of this news item in the table NOTICEDATA";
  User().SaveGameNewsReadHistory(70);  // the stored history covers the news items 64 to 127
  EXPECT_EQ(device_config().GetString("GameNewsReadHistory", "").find('1'), 70u % 64);

  User().Clear();
  add(10);  // an item that is older than the stored history must not replace the history
  add(70);
  EXPECT_TRUE(User().GameNewsList[1]->IsRead);
  add(260);
  EXPECT_FALSE(User().IsAlreadyReadGameNews(70)) << "the history now covers newer news, and no longer this one";
  EXPECT_EQ(device_config().GetInt("GameNewsReadHistoryVer", 0), 260 / 64);
  EXPECT_TRUE(User().IsAlreadyReadGameNews(-1));
}

TEST_F(UserInfoManagerTest, TheDeviceStoresAllOptionsAndTheServerGetsThePushOptionsForNightAndSeason) {
  device_config().SetInt("EFFECTSOUNDVOL", 140);
  device_config().SetInt("BGMSOUNDVOL", -5);
  User().Init();
  EXPECT_EQ(User().UserGameOptionInfo, (GameOptionInfo{.Game_FixedFrame = 60,
                                           .Game_EffectSoundVolume = 100,
                                           .Game_BGMSoundVolume = 0,
                                           .Push_CardPackUnLock = true}));

  tests::FakeServer server;
  Connect(server);
  GameOptionInfo options = User().GetUserGameOptionInfo();
  options.Push_Game = true;
  User().SaveUserGameOptionInfo(options, true);
  EXPECT_EQ(device_config().GetInt("GAMEPUSH", 0), 1);
  options.Push_Season = options.Push_Night = true;
  User().SaveUserGameOptionInfo(options, true);
  ASSERT_TRUE(WaitUntil([&] { return server.Received().size() > 1; }));  // the first packet asks for the time
  const auto change = server.Received()[1].Read<NetworkVeltrane::C2S_User_Setting_Change>();
  ASSERT_EQ(change->StSettingInfoList().size(), 2u);
  EXPECT_EQ(change->StSettingInfoList()[0]->EPushType(), PushType::Night);
  EXPECT_EQ(change->StSettingInfoList()[1]->EPushType(), PushType::Season);
}

}  // namespace
