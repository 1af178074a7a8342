// Tests of the profile popup, of changing the player's name, and of pages and popups that open over each other.
#include "battle_view/battle_record_ui.h"
#include "lobby/badge_icon.h"
#include "lobby/nickname_change_popup.h"
#include "lobby/profile_packets.h"
#include "lobby/profile_popup.h"
#include "lobby/reward_ui.h"
#include "progression/mastery.h"
#include "progression/ranking_ui.h"
#include "progression/season_open_popup.h"
#include "progression/season_pass_ui.h"
#include "protocol/profile_generated.h"
#include "tables/mode_tables.h"
#include "tests/lobby/screens.h"
#include "ui/item_icon.h"

using namespace NetworkVeltrane;

namespace {

struct ProfileTest : tests::Screens {
  void SetUp() override {
    Screens::SetUp();
    User().InitializeCardData();
    User().CreateUserMasteryList();
    Open();
  }
  // Receives a profile from the server, and returns the popup that shows it. Throws if no popup has opened.
  static ProfilePopup& ReceiveProfile(int account_id, int trophies, int previous_rank, int previous_trophies) {
    const int card = User().CardDataDic.begin()->first;
    const int theme = TBL::MAZETHEMEDATA_TABLE::RowsRef()[0]->MazeThemeID;
    constexpr int UnknownCard = 123'456, UnknownBadge = 777;
    Receive<S2C_User_Profile_Load>({.NUAID = account_id,
        .SNickname = "Rowan",
        .NAvatarID = 99,
        .NLevel = 7,
        .NTrophy = trophies,
        .NDeckList = std::vector{card, UnknownCard},
        .NLevelList = std::vector{3},
        .TAccountCreateTime = Now - 3'600,
        .StCurrent = Record<UserSeasonInfo>(
            {.NSeasonID = 2, .NTrophyCount = trophies, .NBattleCount = 2'500, .NBattleWinCount = 1'200}),
        .StPrevious = Record<UserSeasonInfo>(
            {.NSeasonID = 1, .NTrophyCount = previous_trophies, .NBattleCount = 2'000, .NBattleWinCount = 10}),
        .StUserPVPInfo = Record<UserPVPInfo>({.NBattleCount = 40, .NBattleWinCount = 11}),
        .StUserMazeInfoList =
            RecordList<UserMazeInfo>{{.NThemeID = theme, .NMazeID = 1, .NPlayCount = 1'000, .NCleared = 1},
                {.NThemeID = theme, .NMazeID = 2, .NPlayCount = 234, .NCleared = 1}},
        .StMasteryDeckInfoList = std::vector{Record<MasteryDeckInfo>(9, 0, nullptr)},
        .StBadgeList = std::vector{Record<UserBadgeInfo>(1, 0), Record<UserBadgeInfo>(UnknownBadge, 1),
            Record<UserBadgeInfo>(102, 3)},
        .NMaxCoopRound = 23,
        .NCurRank = 5,
        .NPrevRank = previous_rank,
        .NPrevTrophy = previous_trophies,
        .NMaxAllRank = previous_rank,
        .NMaxAllTrophy = 6'000,
        .NCardCount = 40,
        .NTotalCardCount = 900,
        .NPreferCardID = UnknownCard,
        .NClass = 12,
        .SUID = "QM-1"});
    Run(0.5f);
    return *UI().UserProfilePopup;
  }
  // Receives an empty list of past battles, and returns which page is open then.
  static CurrentUIType ReceiveBattleRecords() {
    Receive<S2C_User_BattleRecord_Load>(std::vector<Record<BattleRecordInfo>>());
    Run(2);
    return UI().currentUI;
  }
};

TEST_F(ProfileTest, AnotherPlayersProfileIsShownWithoutUnknownCardsAndBadges) {
  const ProfilePopup& popup = ReceiveProfile(5, 4'200, 3, 3'999);
  EXPECT_EQ(*popup.NicName->text, "Rowan");
  EXPECT_FALSE(popup.ChangeNicname->object().active());
  EXPECT_TRUE(popup.DeckListIcon[0]->object().active());
  EXPECT_FALSE(popup.DeckListIcon[1]->object().active());
  ASSERT_EQ(popup.badgeIconList.size(), 2u);
  EXPECT_EQ(popup.badgeIconList[0]->ID, 102);
  EXPECT_EQ(*popup.badgeIconList[0]->BadgeOptionValue->text, "#3");
  EXPECT_FALSE(popup.badgeIconList[1]->BadgeOption->active());
  EXPECT_EQ(*popup.PlayDate->text, "1") << "the account's age in days, by the server's clock";
  EXPECT_EQ(*popup.PVPWinRate->text, "27.5%");
  EXPECT_EQ(*popup.MazeThemePlayCountList[0]->text, "1,234");
  EXPECT_TRUE(popup.SeasonPossible->active() && popup.RankingIcon->object().active());
  EXPECT_EQ(*popup.SeasonPlay->text, "2,500");

  UI().UserProfilePopup->OnClickSeason();  // changes to the previous season
  EXPECT_FALSE(popup.SeasonData->active()) << "the previous season is hidden if it ended below 4,000 trophies";
  UI().UserProfilePopup->OnClickSeason();
  EXPECT_EQ(*popup.SeasonPlay->text, "2500") << "only a newly opened profile shows the thousands separator";
}

TEST_F(ProfileTest, ThePlayersOwnProfileShowsNameAndTrophiesOfTheLocalAccount) {
  const ProfilePopup& popup = ReceiveProfile(77, 4'199, 0, 4'000);
  EXPECT_EQ(*popup.NicName->text, "필경사");
  EXPECT_EQ(*popup.Trophy->text, "742");
  EXPECT_TRUE(popup.ChangeNicname->object().active());
  EXPECT_FALSE(popup.SeasonPossible->active() || popup.RankingIcon->object().active());
  EXPECT_EQ(*popup.PrevSeasonRanking->text + *popup.PrevSeasonTrophy->text, "=0")
      << "without a rank, the profile shows an equals sign and 0 trophies";
  UI().UserProfilePopup->OnClickSeason();
  EXPECT_TRUE(popup.SeasonData->active());
}

// The server answers with an empty profile if the account has been deleted.
TEST_F(ProfileTest, AnEmptyProfileShowsDefaultPicturesAndOneDay) {
  const auto shown_pictures = [](const ProfileDataInfo& info) {
    UI().ShowUserProfilePopup(std::make_shared<ProfileDataInfo>(info));
    const ProfilePopup& popup = *UI().UserProfilePopup;
    List<std::string> pictures;
    for (const auto& picture : {popup.CharacterImageBG, popup.UserCharacterImage, popup.ClassIcon, popup.LevelIcon})
      pictures.push_back(picture->sprite);
    UI().UserProfilePopup->OnClick_Close();
    Run(1);
    return pictures;
  };
  const List<std::string> pictures = shown_pictures({});
  shown_pictures({.preferCardID = User().CardDataDic.rbegin()->first, .Level = 9, .Class = 9});
  EXPECT_EQ(shown_pictures({}), pictures) << "the pictures of the previous profile must disappear";
  Receive<S2C_User_Profile_Load>({});
  EXPECT_EQ(*UI().UserProfilePopup->PlayDate->text, "1") << "not the number of days since 1970";
}

TEST_F(ProfileTest, EachProfileOpensScrolledToTheTop) {
  ScrollView& list = *ReceiveProfile(5, 4'200, 3, 3'999).object().Find("Card/L")->Get<ScrollView>();
  list.SetVerticalPosition(0.3f);
  UI().UserProfilePopup->OnClick_Close();
  Run(1);
  ReceiveProfile(6, 4'200, 3, 3'999);
  EXPECT_FLOAT_EQ(list.position().y, 1);
}

TEST_F(ProfileTest, APageDoesNotOpenOverAnotherPageOrWindow) {
  UI().SetMailUI();
  EXPECT_EQ(ReceiveBattleRecords(), CurrentUIType::Lobby)
      << "a page would hide the mailbox, and Escape would then close the hidden mailbox";
  Popups().CloseLastPopup();
  Run(1);
  UI().SetSeasonPassUI();
  EXPECT_EQ(ReceiveBattleRecords(), CurrentUIType::SeasonPass);
  UI().seasonPassUI->OnClickClose();
  UI().SeasonOpenRecvData = std::make_shared<SeasonOpenData>();
  UI().ShowSeasonOpenData();
  EXPECT_EQ(ReceiveBattleRecords(), CurrentUIType::Lobby) << "the notice of a new season covers the lobby";
  PageUI::Top()->OnClickClose();
  Run(2);
  EXPECT_EQ(ReceiveBattleRecords(), CurrentUIType::BattelRecord);
}

TEST_F(ProfileTest, AProfileDoesNotOpenAfterThePlayerLeftThePage) {
  ASSERT_EQ(ReceiveBattleRecords(), CurrentUIType::BattelRecord);
  SendUserProfileLoad(5, /*shard_id=*/0);
  UI().battleRecordUI->OnClickClose();
  UI().battleRecordUI->OnClickClose();  // a second press must change nothing
  Run(2);
  EXPECT_TRUE(UI().currentUI == CurrentUIType::Lobby && !UI().battleRecordUI->object().active() && !UI().isUIChange);
  EXPECT_ANY_THROW(ReceiveProfile(5, 4'200, 3, 3'999)) << "the profile was requested on the page that was left";
}

TEST_F(ProfileTest, OnlyTheProfileRequestedLastOpens) {
  tests::FakeServer server;
  Connect(server);
  ASSERT_TRUE(WaitUntil([] { return session().IsClientSocketConnected(); }));
  UI().SetRankingUI(false);
  SendUserProfileLoad(5, 0);
  UI().rankingUI->OnClickClose();
  Run(2);
  for (int press = 0; press < 2; ++press) lobby().OnClickProfile();
  EXPECT_ANY_THROW(ReceiveProfile(5, 4'200, 3, 3'999));
  EXPECT_EQ(*ReceiveProfile(User().AccountUID, 742, 0, 0).NicName->text, User().UserName);
  EXPECT_EQ(ReceivedRequests<C2S_User_Profile_Load>(server).size(), 2u);
}

TEST_F(ProfileTest, EscapeClosesARewardBeforeTheWindowBelow) {
  UI().SetMailUI();
  UI().SetRewardUI({{2, 10}}, Vector3(), nullptr);
  Run(1);
  UI().OnEscapeKeyDown();
  EXPECT_TRUE(Popups().IsAnyOpen());
  EXPECT_FALSE(UI().rewardUI->object().active());
  UI().OnEscapeKeyDown();
  EXPECT_FALSE(Popups().IsAnyOpen());
}

TEST_F(ProfileTest, EscapeClosesAnOverlayThatOpenedWhileThePlayerLeftAPage) {
  const std::function<void()> openings[] = {
      [] { UI().SetRewardUI({{2, 10}}, Vector3(), nullptr); },
      [] { UI().SetCardLevelUpUI(User().CardDataDic.begin()->first, 1, 0, 0); },
  };
  for (const auto& open_overlay : openings) {
    UI().SetMasteryUI();
    Run(1);
    UI().MasteryUI->OnClickClose();
    Run(0.1f);  // the screen is fading to black, and the lobby isn't in front yet
    open_overlay();
    Run(3);
    EXPECT_FALSE(lobby().IsUncovered());
    UI().OnEscapeKeyDown();
    Run(1);
    EXPECT_TRUE(lobby().IsUncovered());
  }
}

TEST_F(ProfileTest, ANewNameIsCheckedAndThenRequestedOnce) {
  tests::FakeServer server;
  Connect(server);
  ReceiveProfile(77, 742, 0, 0).OnClickNickNameChange();
  NickNameChangePopup& popup = *UI().NickNameChangePopup;
  User().UserName = "Marigold";
  User().m_iJewel = User().m_iChargedJewel = 0;
  const auto message_after_request = [&](const std::string& name) -> std::string {
    popup.NewNickNameInputField->Set(name);
    popup.OnClickNickNameChange();
    return std::exchange(popup.MessageText->text, "");
  };
  const std::pair<const char*, const char*> refused_names[] = {{"", "Popup_Nickname_Title"},
      {" admin", "Popup_Nickname_Alert_Blank"}, {"MARIGOLD", "Popup_Nickname_Alert_SameNickname"},
      {"admin", "Popup_Nickname_Alert_NotEnoughCash"}};
  for (const auto& [name, key] : refused_names) EXPECT_EQ(message_after_request(name), TBL::Text(key)) << name;
  User().m_iJewel = 5'000;
  EXPECT_EQ(message_after_request("xAdminx"), TBL::Text("Popup_Rename_Alert_FilteringWord"));
  EXPECT_EQ(message_after_request("Willow") + message_after_request("Willow"), "");
  tests::RunFrames(5, 0.02f);
  EXPECT_EQ(ReceivedRequests<C2S_User_Nickname_Change>(server).size(), 1u);

  Receive<S2C_User_Nickname_Change>(3, "", nullptr);
  EXPECT_EQ(*popup.MessageText->text, TBL::Text("Popup_Rename_Alert_Cooltime"));
  Run(1.5f);
  Receive<S2C_User_Nickname_Change>(1, "", nullptr);
  Run(1);
  EXPECT_EQ(*popup.MessageText->text, TBL::Text("Popup_Rename_Info_1"))
      << "the timer of the first message must not hide the second one";
  Run(1.1f);
  EXPECT_EQ(*popup.MessageText->text, "");
  Receive<S2C_User_Nickname_Change>(0, "Willow", std::vector{Record<ItemInfo>(2, -200)});
  EXPECT_TRUE(popup.ChangeCompleteObject->active());
  EXPECT_EQ(*UI().UserProfilePopup->NicName->text, "Willow");
  EXPECT_EQ(User().m_iJewel, 4'800);
  Receive<S2C_User_Nickname_Change>(0, "Rowan", nullptr);
  EXPECT_EQ(*lobby().NickNameText->text, "Rowan") << "also if the change costs nothing";
}

}  // namespace
