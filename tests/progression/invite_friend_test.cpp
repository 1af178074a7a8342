// Tests of the page where players see the friends they invited, and enter the code of the friend who invited them.
#include "account/invite_friend_info.h"
#include "progression/invite_friend_ui.h"
#include "progression/invite_friend_widgets.h"
#include "protocol/progression_generated.h"
#include "tables/mission_tables.h"
#include "tests/lobby/screens.h"

using namespace NetworkVeltrane;

struct InviteFriendTest : tests::Screens {
  using Reward = Record<InviteRewardInfo>;
  static constexpr double Week = 604'800;
  tests::FakeServer server;

  static InviteFriendUI& page() { return *UI().inviteFriendUI; }
  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    Connect(server);
    for (const auto& row : TBL::FriendRewards())
      User().InviteFriendInfoList.push_back(std::make_shared<InviteFriendInfoData>(row->InviteRewardID));
    User().UserCreateTime = Network().ServerClock().AddSeconds(60 - Week);  // the account is almost a week old
    Open();
    UI().SetInviteFriendUI();
  }
};

TEST_F(InviteFriendTest, RewardsShowTheServersState) {
  using enum InviteRewardState;
  const auto receive_update = [](InviteRewardState daily) {
    // The account has only 10 slots for friends, so the client must ignore the last two of these 12 friends.
    const Record<InviteFriendInfo> marigold({.SUID = "Q2",
        .SNickname = "Marigold",
        .NPreferCardID = 1008000,
        .NClass = 3,
        .StInviteRewardInfo = Reward(201, InviteRewardType::PerInvite, Enable),
        .NUAID = 5});
    Receive<S2C_User_InviteFriend_Update>("",
        std::vector{Reward(101, InviteRewardType::First, Enable), Reward(102, InviteRewardType::Daily, daily),
            Reward(103, InviteRewardType::Additive, Complete), Reward(999, InviteRewardType::PerClass, Enable)},
        std::vector(12, marigold));
  };
  receive_update(None);
  EXPECT_EQ(page().BonusRewardInfo->id, 101);
  receive_update(Enable);
  EXPECT_EQ(page().BonusRewardInfo->id, 102);
  EXPECT_FALSE(page().AdditiveRewardBtn->interactable);
  const auto& slot = *page().inviteFriendSlots[1];
  EXPECT_EQ(*slot.UserNickName->text, "Marigold");
  EXPECT_TRUE(slot.reward->ReciveOn->active());
  const int gold = User().m_iGold;
  const auto receive_reward = [](int result) {
    Receive<S2C_User_InviteFriend_GetReward>({.NResult = result,
        .StInviteRewardInfo = Reward(202, InviteRewardType::PerInvite, Complete),
        .StChangedItemInfoList = std::vector{Record<ItemInfo>(1, 70)}});
  };
  receive_reward(1);
  EXPECT_TRUE(slot.reward->ReciveOn->active());
  receive_reward(0);
  EXPECT_TRUE(slot.reward->ReciveComplete->active());
  EXPECT_EQ(User().m_iGold, gold + 70);
}

TEST_F(InviteFriendTest, WithoutAShareSheetTheInvitationIsCopied) {
  User().UserUID = "Q0001234";
  page().SendAOS_ShareSNSInviteFriend();
  EXPECT_NE(engine::Device::Clipboard().find("Q0001234"), std::string::npos);
}

TEST_F(InviteFriendTest, AnInvitersCodeCanBeEnteredForAWeek) {
  constexpr int Accepted = 0, Refused = 4;
  const auto& tab = page().toggle[1]->object();
  EXPECT_TRUE(tab.active());
  page().InviteNumberField->Type(" q0001002 ");  // the blanks were copied together with the code
  EXPECT_EQ(page().InviteNumberField->text(), "Q0001002");
  page().SetInvitedFriend();
  EXPECT_FALSE(page().InvitedFriendBtn->interactable);
  page().InviteNumberField->Type("9");  // the server has not answered yet, so the button stays disabled
  EXPECT_FALSE(page().InvitedFriendBtn->interactable);
  Receive<S2C_User_InviteFriend_SetFriend>(Refused);
  EXPECT_TRUE(User().InviteFriendUID.empty() && page().InvitedFriendBtn->interactable);

  User().UserCreateTime = Network().ServerClock().AddSeconds(-Week - 1);
  page().toggle[1]->Set(true);
  page().InvitedFrinedRewardUICheck();
  EXPECT_FALSE(tab.active());
  EXPECT_TRUE(page().toggle[0]->on());

  // The tab returns when a code has been accepted, and then shows this code.
  Receive<S2C_User_InviteFriend_SetFriend>(Accepted);
  page().InvitedFrinedRewardUICheck();
  EXPECT_TRUE(tab.active() && page().InvitedFriendCompleteObj->active());
  EXPECT_EQ(*page().FriendUID->text, "Q0001002");
}

TEST_F(InviteFriendTest, ACodeCanBeSentAgainAfterAServerChange) {
  page().InviteNumberField->Type("Q0001002");
  page().SetInvitedFriend();
  EXPECT_FALSE(page().InvitedFriendBtn->interactable);
  Receive<S2C_ReLogin>(5, "127.0.0.1", server.port());  // the client moves to a new server, so no answer will come
  EXPECT_TRUE(page().InvitedFriendBtn->interactable);
}
