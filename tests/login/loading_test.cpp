// Tests how the client handles the messages that contain the account.
#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/card_pack_info.h"
#include "account/emoticon_data_info.h"
#include "account/invite_friend_info.h"
#include "account/mastery_info_data.h"
#include "account/sub_mission_info.h"
#include "login/login_packets.h"
#include "protocol/account_generated.h"
#include "tables/text_tables.h"
#include "tests/account/account_fixture.h"
#include "tests/game_server.h"
#include "ui/common_popup.h"
#include "ui/service_terms_popup.h"

using testing::ElementsAre;

namespace NetworkVeltrane {
namespace {

constexpr int HugeValue = INT_MAX;

// The first of the two messages with the account, for a player who has played for some days.
struct AccountMessage {
  int result = 0, unfinished_battle = 0, player_class = 3, deck = 1, prefer_card = 0, tutorial = 65,
      agreed_to_terms = 1;
  RecordList<st_card_info> cards{{1001000, 2, 4}, {1006000, 6, 1}};
  RecordList<st_deck_info> decks{
      {0, std::vector<int>(8, 1001000)}, {1, std::vector<int>{1001000, 1006000, 1, 1, 1, 1, 1, 1006000}}};
  // Gold, jewels, trophies and the season pass.
  RecordList<ItemInfo> items{{1, 1500}, {2, 30}, {21, 120}, {204, 1}};
  RecordList<st_cardpack_info> packs{{.NID = 9001000, .NClass = 3}, {.NSlot = 1}};
  RecordList<TicketInfo> tickets{{203, 2, 5, 0}};

  Packet ToPacket() const {
    return Build<S2C_User_Load_Data>({.Result = result,
        .NickName = "Someone",
        .CardInfos = cards,
        .DeckInfos = decks,
        .UniqueMapID = unfinished_battle,
        .Userclass = player_class,
        .Iteminfos = items,
        .CardpackInfos = packs,
        .NMazeThemeID = 100,
        .NClearedMazeIDList = RecordList<MazeClearInfo>{{.NThemeID = 100, .NClearedLevel = 102}},
        .NUseDeckID = deck,
        .NUserLevel = 7,
        .NPreferCardID = prefer_card,
        .StTicketInfoList = tickets,
        .NMaxCoopRound = 12,
        .SUID = "CODE",
        .NTutorial = tutorial,
        .NMazeChangeCount = 3,
        .NMazeChargeMax = 2,
        .NMazeChargeRemain = 1,
        .NTermsOfUseFlag = agreed_to_terms});
  }
};

// The second of the two messages with the account.
struct DetailsMessage {
  RecordList<EmoticonInfo> emoticons{{7000009, 3, 5}};
  int mastery_deck = 2;
  RecordList<MasteryDeckInfo> masteries{{2, 9, RecordList<MasteryInfo>{{4, 3}}}};
  RecordList<UserSubMissionInfo> missions{{101, 1, 1}, {102, 0, 0}};
  RecordList<AttenInfo> attendance{
      {.NID = 2, .NRewardCursor = 4, .NGetReward = 1, .StChangedItemInfoList = RecordList<ItemInfo>{{1, 100}}}};
  std::int64_t season_end = 1'800'000'000;
  bool has_quests = true;

  Packet ToPacket() const {
    const Record<UserQuestPack> quests({.NCardPackID = 9001000,
        .NNeedQuestPoint = 50,
        .StDailyRewardInfoList = RecordList<DailyRewardInfo>{{.NSlot = 1, .NItemID = 12},
            {.NItemID = 11, .TOpenTime = 1'700'000'000, .TWaitTime = 1'700'003'600}},
        .StQuestInfoList = RecordList<QuestInfo>{{.NID = 1001, .EState = QuestState::Done, .NCompleteCount = 3}},
        .StChangeQuestCostInfo = Record<ItemInfo>(1, 100),
        .StAddQuestCostInfo = Record<ItemInfo>(2, 10),
        .NChangeQuestCount = 1,
        .NChangeQuestCountMax = 3,
        .NAddQuestCountMax = 2});
    const Record<UserCollectRewardPack> collected(CollectType::Trophy, RecordList<CollectRewardInfo>{{101, 0}});
    const RecordList<PostInfo> mails{{.PostID = 5,
        .PostType = 1,
        .SenderType = 1,
        .Sender = "Nollo",
        .Title = "Hello",
        .Body = "Welcome",
        .CreateTime = 1,
        .EndTime = 2,
        .ItemInfoList = RecordList<ItemInfo>{{1, 10}}}};
    const RecordList<AvatarInfo> avatars{{8000100}, {7}};
    const RecordList<SettingInfo> settings{{PushType::Night, 1}, {PushType::CardPack, 0}};
    const RecordList<InviteRewardInfo> invite_rewards{{101, InviteRewardType::First, InviteRewardState::Enable},
        {402, InviteRewardType::PerClass, InviteRewardState::Enable},
        {499, InviteRewardType::PerClass, InviteRewardState::Enable}};
    const RecordList<InviteFriendInfo> friends{
        {.SUID = "U1",
            .SNickname = "Friend",
            .NPreferCardID = 1006000,
            .NClass = 4,
            .StInviteRewardInfo = Record<InviteRewardInfo>(202, InviteRewardType::PerInvite, InviteRewardState::Enable),
            .NUAID = 8,
            .NShardID = 1},
        {.SUID = "U2", .SNickname = "Nobody"}};
    const RecordList<UserDeckNameInfo> deck_names{{1, "Mine"}, {200, "?"}};
    const auto build = [&](const auto& quest_pack, const auto& collect_pack) {
      return Build<S2C_User_Load_SubData>({.StPostInfoList = mails,
          .StUserQuestPack = quest_pack,
          .StUserCollectRewardPack = collect_pack,
          .StSeasonPassInfoList = RecordList<SeasonPassInfo>{{0, 0, 1}},
          .StEmotionInfoList = emoticons,
          .NMasteryDeckID = mastery_deck,
          .StMasteryDeckInfoList = masteries,
          .NAvatarID = 8000100,
          .StAvatarInfoList = avatars,
          .StSettingInfoList = settings,
          .StAttenInfoList = attendance,
          .NCoopRewardCount = 40,
          .NActiveSeasonID = 2,
          .TSeasonEndTime = season_end,
          .NADCount = 1,
          .NChapterID = 1,
          .NMissionID = 1,
          .StUserSubMissionInfoList = missions,
          .NPrevClass = 4,
          .SInviteUID = "FRIEND",
          .StInviteRewardInfoList = invite_rewards,
          .StInviteFriendInfoList = friends,
          .TAccountCreateTime = season_end,
          .StDeckNameInfo = deck_names,
          .StMasteryNameInfo = RecordList<UserMasteryNameInfo>{{2, "Stones"}}});
    };
    return has_quests ? build(quests, collected) : build(nullptr, nullptr);
  }
};

struct AccountLoading : tests::AccountTest {
  static void Receive(const Packet& packet) { EXPECT_TRUE(PacketHandler::Instance().DoAction(packet)); }
  // Returns whether the client has loaded exactly the given parts of the account. `parts` is 0 for none, 1 for
  // AccountMessage, 2 for DetailsMessage, or 3 for both.
  static bool HasLoadedExactly(int parts) {
    return Network().CheckRecvUserDataStep(NetworkManager::RecvLoadData) == bool(parts & 1) &&
           Network().CheckRecvUserDataStep(NetworkManager::RecvSubData) == bool(parts & 2);
  }
};

TEST_F(AccountLoading, StoresTheAccountThatTheServerSends) {
  tests::FakeServer server;
  Connect(server);
  Network().SetUAID(77);
  device_config().SetInt("GAMEPUSH", 1);
  server.Send(AccountMessage().ToPacket());
  server.Send(DetailsMessage().ToPacket());
  ASSERT_TRUE(WaitUntil([] { return HasLoadedExactly(3); }));

  EXPECT_EQ(User().UserName, "Someone");
  EXPECT_EQ(User().AccountUID, 77);
  EXPECT_EQ(AnalyticsEventManager::Instance().UserID, "CODE");
  EXPECT_EQ(User().m_iGold, 1500);
  EXPECT_EQ(User().TotalJewel_Text(), "30");
  EXPECT_TRUE(User().m_bSeasonPass);
  EXPECT_EQ(User().PreferCardID, 1006000);
  EXPECT_EQ(User().GetUserTicketItemCount(UserItemType::CoopTicket), 2);
  EXPECT_TRUE(User().IsEnableEnterMaze(103));
  EXPECT_EQ(User().GetValidCardPackCount(), 1);
  EXPECT_THAT(
      TakeServiceCalls(), ElementsAre("Analytics: earn_virtual_currency virtual_currency_name=gold value=1500",
                              "Analytics: earn_virtual_currency virtual_currency_name=diamond value=30",
                              "Analytics: post_score score=120 qm_param_classlevel=3",
                              "Attribution: af_level_achieved af_score=120", "Attribution: af_qmec_class1complete"));

  const UserInfoManager::Deck& deck = User().GetCurDeckCardList();
  EXPECT_EQ(User().GetCurDeckName(), "Mine");
  EXPECT_EQ(deck[7], User().GetCardDataInfo(1006000)) << "all decks refer to the same record of a card";
  EXPECT_EQ(deck[2], nullptr);

  EXPECT_EQ(User().UsedEmoticonList[2], User().GetEmoticonDataInfo(7000009));
  EXPECT_EQ(User().UsedEmoticonList[3]->EmoticonID, 7000004);
  EXPECT_EQ(User().CurAvatarID, 8000100);
  EXPECT_EQ(User().GetUserMasteryInfo(4)->level, 3);
  EXPECT_EQ(User().CurMasteryPoint(), 9);
  EXPECT_EQ(User().GetCurUserMasteryDeckName(), "Stones");
  // The server sends 9 mastery points. 2 of them belong to a new level that the lobby has not shown yet, so the client
  // stores only 7. AddExpAndLevels adds the other 2 when the lobby shows the new level.
  User().UnshownMasteryPoints = 2;
  Receive(DetailsMessage().ToPacket());
  User().AddExpAndLevels(5, 1, 2);
  EXPECT_EQ(User().CurMasteryPoint(), 9);
  EXPECT_EQ(User().GetMailRedDotCount(), 1);
  EXPECT_EQ(User().GetDailyQuestInfo(1)->WaitTime, User().GetDailyQuestInfo(0)->NextWaitTime);
  EXPECT_EQ(User().GetUserQuestInfo()->QuestAddCostItemCount, 10);
  EXPECT_EQ(User().ActiveSubMission->subMissionID, 102);
  EXPECT_FALSE(User().ActiveSubMission->isComplete);
  EXPECT_TRUE(User().IsEnableRecvAttendanceCheckReward());
  EXPECT_EQ(User().GetInviteFriendRedDotCount(), 3);
  EXPECT_EQ(User().InviteFriendInfoList[1]->NicName, "Friend");
  EXPECT_EQ(device_config().GetInt("NIGHTPUSH", -1), 1);
  EXPECT_EQ(device_config().GetInt("CARDPACKUNLOCKPUSH", -1), 0);
  EXPECT_FALSE(User().UserGameOptionInfo.Push_Game)
      << "Push_Game is only on if Push_CardPackUnLock and Push_DailyGift are both on";
}

TEST_F(AccountLoading, SurvivesInvalidAndExtremeValuesInTheAccount) {
  AccountMessage data;
  data.player_class = HugeValue;
  data.deck = 200;        // no such deck
  data.prefer_card = -1;  // no such card
  // An unknown card, and one with an extreme level and count.
  data.cards.insert(data.cards.begin(), {{5, 1, 1}, {1002000, HugeValue, HugeValue}});
  // A deck with 7 cards instead of 8.
  data.decks.insert(data.decks.begin(), {0, std::vector<int>(7, 1001000)});
  // Amounts whose sum doesn't fit into an int, and an unknown item.
  for (const int item : {1, 1, 2, 3, 21, 21, 205, 205, 999}) data.items.push_back({item, HugeValue});
  data.tickets.push_back({1, 5, 5, 0});  // item 1 is gold, not a ticket
  data.tickets.push_back({201, 5, 5, INT64_MAX});
  // A pack in an unknown slot.
  data.packs.push_back(
      {.NSlot = 200, .NID = 1, .NClass = 1, .TOpenTime = INT64_MIN, .TWaitTime = INT64_MAX, .TReserveTime = INT64_MAX});
  DetailsMessage details;
  details.has_quests = false;
  details.missions.clear();
  // An emoticon in an unknown slot, and an unknown emoticon.
  details.emoticons = {{7000009, 200, 5}, {1, 1, 1}};
  // Unknown presets of masteries, and an unknown attendance board.
  details.mastery_deck = -5;
  details.masteries = {{77, 1}};
  details.attendance.push_back({.NID = 50, .NGetReward = 1});
  details.season_end = INT64_MAX;
  Receive(data.ToPacket());
  Receive(details.ToPacket());

  EXPECT_TRUE(HasLoadedExactly(3));
  EXPECT_EQ(User().m_iGold, INT_MAX);
  EXPECT_EQ(User().TotalJewel(), INT_MAX);
  EXPECT_EQ(User().UseCardCount(), 3);
  EXPECT_EQ(User().GetCurDeckCardList()[0]->CardID, 1001000);
  EXPECT_EQ(User().DicUserTicketItemList.size(), 2u);
  EXPECT_TRUE(User().GetEmoticonDataInfo(7000009)->IsHaved);
  EXPECT_EQ(User().UsedEmoticonList.size(), 6u);
  EXPECT_EQ(User().CurMasteryIndex, 0);
  EXPECT_EQ(User().ActiveSubMission, nullptr);
  EXPECT_EQ(User().SeasonEndTime.Year(), 9999);

  // These functions must be fast, even with the extreme values above. A loop over two billion tiers of the season pass
  // would block the lobby.
  int item;
  EXPECT_GT(User().GetClassProgressRedDotCount(item), 60);
  EXPECT_EQ(User().GetSeasonPassRewardRedDotCount(), INT_MAX);
  EXPECT_EQ(User().GetClassGaugeAmount(), 0);
  EXPECT_EQ(User().GetUserQuestRedDotCount(), 0);
  EXPECT_EQ(User().GetGuideMissionRewardCount(), 0);
  EXPECT_FALSE(User().GetGuideMissionNewDot());
  EXPECT_NE(User().GetUserTicketResetRemainTimeInfo(UserItemType::PVPTicket), "");

  Receive(Build<S2C_User_Data_Changed>(HugeValue, nullptr,
      RecordList<st_card_info>{{5, 1, 1}, {1002000, HugeValue, HugeValue}},
      RecordList<st_cardpack_info>{{.NSlot = 90, .NID = 1, .NClass = 1}, {.NSlot = 1, .NID = 9002000, .NClass = 1}}));
  EXPECT_EQ(User().GetCardDataInfo(1002000)->Level, INT_MAX);
  EXPECT_EQ(User().CardPackInfoList[1]->Id, 9002000);
}

TEST_F(AccountLoading, OpensTheLobbyOrTheTutorialOrAsksToResumeABattle) {
  constexpr int HasNickname = static_cast<int>(TutorialID::CreateNicName),
                HasSkipped = static_cast<int>(TutorialID::SkipTutorial),
                HasPlayedMaze = static_cast<int>(TutorialID::MazeEnd),
                HasFinished = static_cast<int>(TutorialID::EndTutorial);
  const struct {
    int tutorial, unfinished_battle;
    bool opens_lobby, loads_scene, asks_to_resume;
  } cases[] = {{HasFinished | HasNickname, 0, true, false, false}, {HasFinished, 0, true, false, false},
      {HasFinished | HasNickname, 5, false, false, true}, {HasSkipped | HasNickname, 0, true, false, false},
      {HasPlayedMaze | HasNickname, 7, true, false, false}, {HasNickname, 0, false, true, false},
      {0, 0, false, false, false}};
  for (const auto& expected : cases) {
    AccountMessage data;
    data.tutorial = expected.tutorial;
    data.unfinished_battle = expected.unfinished_battle;
    Receive(data.ToPacket());
    const auto text = std::to_string(expected.tutorial) + " " + std::to_string(expected.unfinished_battle);
    EXPECT_TRUE(HasLoadedExactly(expected.opens_lobby ? 1 : 0)) << text;
    EXPECT_EQ(IsLoadingScene(), expected.loads_scene) << text;
    EXPECT_EQ(!Notice().empty(), expected.asks_to_resume) << text;
    if (expected.asks_to_resume) {
      CloseNotice();
      EXPECT_TRUE(HasLoadedExactly(0)) << "closing the question must not give up the battle";
      UIPopupBase::GetPopup<CommonPopup>("UI/CommonPopup")->OnClick_Cancel();
      EXPECT_TRUE(HasLoadedExactly(1));
    }
    Network().ResetRecvUserDataStep();
    SceneChangeManager::Reset();
    UserInfoManager::Reset();
  }
  AccountMessage refused;
  refused.result = 4;
  Receive(refused.ToPacket());
  EXPECT_EQ(Notice(), TBL::Text("Fault_Login") + "\nLogin Fail : 4");
  EXPECT_EQ(User().UserName, "");
  EXPECT_TRUE(HasLoadedExactly(0));
}

TEST_F(AccountLoading, WaitsUntilThePlayerAgreesToTheTerms) {
  tests::FakeServer server;
  Connect(server);
  AccountMessage data;
  data.agreed_to_terms = 0;
  Receive(data.ToPacket());
  EXPECT_TRUE(HasLoadedExactly(0));
  UI().ServiceTermsPopup->OnClickAllAgreeStart();
  EXPECT_TRUE(HasLoadedExactly(1));
  ASSERT_TRUE(WaitUntil([&] { return server.Received().size() == 3; })) << server.Names();
  EXPECT_EQ(server.Names(), "C2S_Time_Sync C2S_User_TermsOfUse_Update C2S_User_Setting_Change");
  EXPECT_EQ(server.Received()[2].Read<C2S_User_Setting_Change>()->StSettingInfoList().size(), 3u);
  EXPECT_EQ(device_config().GetInt("SEASONPUSH", 0), 1);
}

// The connection is lost, the player changes a notification setting, and then the game restarts.
TEST_F(AccountLoading, NotificationSwitchesChangedWithoutAConnectionAreSentAfterTheNextSignIn) {
  Receive(AccountMessage().ToPacket());
  GameOptionInfo options = User().GetUserGameOptionInfo();
  options.Push_Season = true;
  User().SaveUserGameOptionInfo(options, /*send_to_server=*/true);
  UserInfoManager::Reset();

  tests::FakeServer server;
  Connect(server);
  Receive(AccountMessage().ToPacket());
  Receive(DetailsMessage().ToPacket());  // contains the server's switches, without the player's change
  EXPECT_EQ(User().UserGameOptionInfo, options);
  ASSERT_TRUE(WaitUntil([&] { return server.Received().size() == 2; })) << server.Names();
  EXPECT_EQ(server.Received()[1].Read<C2S_User_Setting_Change>()->StSettingInfoList().size(), 5u);
  Receive(DetailsMessage().ToPacket());  // makes the client send its switches a second time
  EXPECT_EQ(User().UserGameOptionInfo, options) << "the server may not have handled the request yet";
  SessionManager::Instance().ConfirmRequest(PacketId<C2S_User_Setting_Change>);
  SessionManager::Instance().ConfirmRequest(PacketId<C2S_User_Setting_Change>);
  tests::RunFrames(2);
  Receive(DetailsMessage().ToPacket());
  EXPECT_NE(User().UserGameOptionInfo, options)
      << "the server has confirmed the change, so the client uses the server's switches again";
}

TEST_F(AccountLoading, ResumesAnUnfinishedBattle) {
  tests::FakeServer server;
  Connect(server);
  AccountMessage data;
  data.unfinished_battle = 5;
  Receive(data.ToPacket());
  Popups().PopupList.back()->OnClick_OK();
  ASSERT_TRUE(WaitUntil([&] { return server.Received().size() == 3; })) << server.Names();
  EXPECT_EQ(server.Names(), "C2S_Time_Sync C2S_User_Battle_ReEnter C2S_Battle_Zone_ReEnter");
  EXPECT_TRUE(HasLoadedExactly(0));
}

TEST_F(AccountLoading, LoadsAnAccountFromTheGameServer) {
  const tests::TemporaryFolder folder;
  const tests::GameServer game_server(folder.At("accounts"));
  Network().ReqConnect_ToLoginServer("127.0.0.1", game_server.port(), [] { ReqLogin_ToLoginServer("someone"); });
  ASSERT_TRUE(WaitUntil([] { return bool(UI().ServiceTermsPopup) && HasLoadedExactly(2); }));
  UI().ServiceTermsPopup->OnClickAllAgreeStart();
  EXPECT_TRUE(HasLoadedExactly(3));
  ASSERT_EQ(User().UserDeckCard.size(), 6u);
  for (const UserInfoManager::Deck& deck : User().UserDeckCard)
    for (const auto& card : deck) EXPECT_GT(card->CardCount, 0);
  EXPECT_FALSE(UI().IsTutorial);
  EXPECT_EQ(User().CardPackInfoList.size(), 4u);
  EXPECT_TRUE(User().IsEnableRecvAttendanceCheckReward());
  EXPECT_NE(User().ActiveSubMission, nullptr);

  const int gold = User().m_iGold;
  game_server.Order("give 1 25");
  EXPECT_TRUE(WaitUntil([&] { return User().m_iGold == gold + 25; }));
}

// The server can send the account again while the client is running. For example, it sends a DetailsMessage when a
// season begins. The new values must replace the old ones, and not be added to them.
TEST_F(AccountLoading, ASecondLoadReplacesTheFirst) {
  AccountMessage data;
  for (const UserItemType item : {UserItemType::RoyalPassPoint, UserItemType::MasteryPoint, UserItemType::Exp,
           UserItemType::SeasonPassTier, UserItemType::SeasonPassGoldPoint, UserItemType::SeasonPassGold})
    data.items.push_back({static_cast<int>(item), 9});
  for (int times = 0; times < 2; ++times) {
    // The reward of a battle, which the server has already added to the account.
    UI().AddLobbyRewardItem({{static_cast<int>(UserItemType::RoyalPassPoint), 5}});
    Receive(data.ToPacket());
    Receive(DetailsMessage().ToPacket());
  }
  UI().LobbyItemRewardAction();
  for (const int amount : {User().m_iRoyalPass, User().m_iMasteryPoint, User().m_iEXP, User().m_curSeasonPassTier,
           User().m_curSeasonPassGoldPoint, User().m_curSeasonPassReceiveGold})
    EXPECT_EQ(amount, 9);
  EXPECT_EQ(User().UserDeckCard.size(), data.decks.size());
  EXPECT_EQ(User().UserDeckNameList.size(), data.decks.size());
  EXPECT_EQ(User().GetUserMasteryDeckCount(), 6);
}

TEST_F(AccountLoading, AppliesChangesAtOnceExceptItemsDuringABattle) {
  Receive(AccountMessage().ToPacket());
  TakeServiceCalls();
  const auto change = [](int gained_classes) {
    return Build<S2C_User_Data_Changed>(
        gained_classes, RecordList<ItemInfo>{{1, -500}}, RecordList<st_card_info>{{1006000, 1, 2}}, nullptr);
  };
  Receive(change(2));
  EXPECT_EQ(User().m_iClass, 5);
  EXPECT_EQ(User().m_iGold, 1000);
  EXPECT_EQ(User().GetCardDataInfo(1006000)->Level, 7);
  const auto events = TakeServiceCalls();
  EXPECT_EQ(events[0], "Analytics: qm_event_classlevelup qm_param_classlevel=5");
  EXPECT_EQ(events[1], "Attribution: af_qmec_classlevelup af_param_1=5");
  EXPECT_EQ(events[2], "Analytics: spend_virtual_currency virtual_currency_name=gold value=500");

  UI().currentUI = CurrentUIType::Battle;
  Receive(change(0));
  EXPECT_EQ(User().m_iGold, 1000) << "the gold changes only when the player is back in the lobby";
  EXPECT_EQ(UI().LobbyRewardItemList[0].ItemCount, -500);
  EXPECT_EQ(User().GetCardDataInfo(1006000)->CardCount, 5);

  Receive(Build<S2C_User_Ticket_Update>(RecordList<TicketInfo>{{203, 1, 5, 9}}));
  EXPECT_EQ(User().GetUserTicketItemCount(UserItemType::CoopTicket), 1);
}

}  // namespace
}  // namespace NetworkVeltrane
