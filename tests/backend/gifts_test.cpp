// Rewards that don't come from battles, such as those for guide missions and for invited friends.
#include "backend/game/game_data.h"
#include "backend/game/new_account.h"
#include "backend/game/new_day.h"
#include "backend/game/rewards.h"
#include "backend/game/shop.h"
#include "backend/program.h"
#include "protocol/mail_generated.h"
#include "protocol/profile_generated.h"
#include "protocol/progression_generated.h"
#include "protocol/shop_generated.h"
#include "tables/quest_tables.h"
#include "tables/shop_tables.h"
#include "tests/backend/game_client.h"
#include "tests/content.h"
#include "tests/support.h"

using namespace NetworkVeltrane;
using tests::Count, tests::GameClient;

struct BackendGifts : testing::Test {
  const tests::TemporaryFolder folder;
  const tests::GameServer server{folder.At("accounts")};
  GameClient anna{server.port()};
  std::string anna_uid;

  void SetUp() override { anna_uid = SignIn(anna, "anna"); }
  // Returns the player's uid.
  static std::string SignIn(GameClient& player, const std::string& name) {
    const std::string uid = player.SignIn(name)->SUID();
    player.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0);
    player.Next<S2C_User_Load_SubData>();
    return uid;
  }
};

TEST_F(BackendGifts, TheNextMissionBeginsWhenAllRewardsWereTaken) {
  constexpr int JewelItem = 2, TrophyItem = 21;
  const auto finish_step = [&] {
    server.Order("step");
    return anna.Next<S2C_User_SubMission_Update>();
  };
  const auto take_step_reward = [&](int step) {
    return anna.Ask<S2C_User_SubMissionReward_Get, C2S_User_SubMissionReward_Get>(step);
  };
  const auto take_mission_reward = [&](int mission) {
    return anna.Ask<S2C_User_MissionReward_Get, C2S_User_MissionReward_Get>(mission)->NResult();
  };
  EXPECT_NE(take_step_reward(101)->NResult(), 0);
  for (int mission = 1; mission <= 5; ++mission) {
    for (int step = 1; step <= 4; ++step)
      EXPECT_EQ(finish_step()->StUserSubMissionInfoList().size(), step < 4 ? step + 1u : 1u)
          << "after steps 1 to 3, the message lists the finished steps and the next one; after step 4, only step 4";
    for (int step = 1; step <= 4; ++step) {
      EXPECT_NE(take_mission_reward(mission), 0);
      const auto reward = take_step_reward(mission * 100 + step);
      EXPECT_EQ(reward->NResult(), 0);
      EXPECT_EQ(Count(reward->StChangeBonusItemInfoList(), JewelItem) > 0, step == 4);
    }
    EXPECT_EQ(take_mission_reward(mission), 0);
    EXPECT_EQ(anna.Next<S2C_User_SubMission_Update>()->NMissionID(), mission + 1);
    EXPECT_NE(take_mission_reward(mission), 0);
  }
  // With 300 trophies, Anna reaches class 3, which completes the current step.
  server.Order("give " + std::to_string(TrophyItem) + " 300");
  anna.Send<C2S_Time_Sync>(0, 0);
  EXPECT_EQ(anna.Next<S2C_User_SubMission_Update>()->StUserSubMissionInfoList()[0]->NCompleteCount(), 1);
}

TEST_F(BackendGifts, InvitedFriendsBringRewards) {
  using enum InviteRewardState;
  // Ids of rewards. Each invited friend has a slot with a reward of its own, such as FriendSlot1.
  enum {
    FirstInvitation = 101,
    NewFriendToday = 102,
    EachThreeFriends = 103,
    FriendSlot1 = 201,
    FriendSlot2 = 202,
    FriendInClass3 = 401,
    FriendInClass5 = 402
  };
  std::map<int, InviteRewardState> rewards;
  const auto next_update = [&] {
    const auto notice = anna.Next<S2C_User_InviteFriend_Update>();
    for (const InviteRewardInfo* reward : notice->StInviteRewardInfoList())
      rewards[reward->NRewardID()] = reward->ERewardState();
    return notice;
  };
  const auto take = [&](int id) {
    const int result = anna.Ask<S2C_User_InviteFriend_GetReward, C2S_User_InviteFriend_GetReward>("", id)->NResult();
    if (result == 0) next_update();
    return result == 0;
  };
  std::string inviter = anna_uid;  // friends may type the uid in lower case
  std::ranges::transform(inviter, inviter.begin(), [](unsigned char letter) { return std::tolower(letter); });

  std::list<GameClient> friends;
  const auto invite = [&] {
    GameClient& guest = friends.emplace_back(server.port());
    SignIn(guest, "friend" + std::to_string(friends.size()));
    return guest.Ask<S2C_User_InviteFriend_SetFriend, C2S_User_InviteFriend_SetFriend>(inviter)->NResult();
  };
  EXPECT_FALSE(take(FirstInvitation));
  EXPECT_EQ(invite(), 0);
  EXPECT_FALSE(next_update()->StInviteFriendInfoList().empty());
  friends.front().Ask<S2C_User_PreferCard_Change, C2S_User_PreferCard_Change>(1002000);
  EXPECT_EQ(next_update()->StInviteFriendInfoList()[0]->NPreferCardID(), 1002000);
  EXPECT_EQ(rewards[NewFriendToday], None);  // not offered before the player has taken FirstInvitation
  for (const int reward : {FirstInvitation, NewFriendToday, FriendSlot1}) EXPECT_TRUE(take(reward)) << reward;
  for (const int reward : {NewFriendToday, FriendSlot2, EachThreeFriends}) EXPECT_FALSE(take(reward)) << reward;
  for (int i = 0; i < 5; ++i) EXPECT_EQ(invite(), 0);
  EXPECT_TRUE(take(EachThreeFriends));
  EXPECT_TRUE(take(EachThreeFriends));
  EXPECT_FALSE(take(EachThreeFriends));
  EXPECT_EQ(rewards[EachThreeFriends], None);  // not Complete, since three more friends bring it again
  EXPECT_FALSE(take(NewFriendToday));

  EXPECT_FALSE(take(FriendInClass3));
  server.Order("give 21 300");  // gives each connected player 300 trophies, which are enough for class 3
  friends.front().Ask<S2C_Time_Sync, C2S_Time_Sync>(0, 0);
  EXPECT_TRUE(take(FriendInClass3));
  EXPECT_FALSE(take(FriendInClass5));

  server.Order("advance 86400");
  anna.Ask<S2C_Time_Sync, C2S_Time_Sync>(0, 0);
  // Anna took this daily reward yesterday. Its state stays Complete, which means taken, until the update for the new
  // day arrives.
  EXPECT_EQ(rewards[NewFriendToday], Complete);
  while (rewards[NewFriendToday] == Complete) next_update();
  EXPECT_EQ(invite(), 0);
  EXPECT_TRUE(take(NewFriendToday));

  // Disconnects all friends but the last one, since the next order gives trophies to all connected players.
  friends.erase(friends.begin(), std::prev(friends.end()));
  server.Order("give 21 300");  // the last friend reaches class 3, too
  friends.back().Ask<S2C_Time_Sync, C2S_Time_Sync>(0, 0);
  constexpr size_t LastFriend = 6;  // index of the seventh friend
  while (next_update()->StInviteFriendInfoList()[LastFriend]->NClass() != 3) continue;
}

TEST_F(BackendGifts, CardPacksFillAllFreeSlotsAndTheRestIsOpened) {
  server.Order("give 9001000 4");  // a new player has three free slots
  const auto changed = anna.Next<S2C_User_Data_Changed>();
  EXPECT_EQ(changed->StChangedCardPackInfoList().size(), 3u);
  EXPECT_FALSE(changed->StChangedCardInfoList().empty());
}

TEST_F(BackendGifts, ACouponCanBeRedeemedOnce) {
  server.Order("coupon Harvest 1 700");
  const auto redeem = [&](const std::string& code) {
    return anna.Ask<S2C_User_Coupon_Update, C2S_User_Coupon_Update>(code)->NResult();
  };
  EXPECT_EQ(redeem("winter"), 1) << "there is no such coupon";
  anna.Send<C2S_User_Coupon_Update>("HARVEST");
  EXPECT_EQ(anna.Next<S2C_User_Post_Data>()->PostInfoList().size(), 2u)
      << "the coupon's mail, and the one for new players";
  EXPECT_EQ(anna.Next<S2C_User_Coupon_Update>()->NResult(), 0);
  EXPECT_EQ(redeem("harvest"), 2) << "she has already redeemed it";
}

TEST_F(BackendGifts, AFullMailboxHidesNewMailsAndKeepsOldOnesWithItems) {
  const auto next_mails = [&] { return anna.Next<S2C_User_Post_Data>(); };
  int first = 0;  // id of the oldest mail
  for (int i = 0; i < 100; ++i) {
    // The numbers are the id and the count of the item in the mail. The greeting contains no item.
    server.Order(i == 40 ? "mail 1 0 A greeting" : "mail 1 10 A present");
    first = next_mails()->PostInfoList()[0]->PostID();
  }
  server.Order("mail 1 10 One more");
  const auto full = next_mails();
  ASSERT_EQ(full->PostInfoList().size(), 100u);
  for (const PostInfo* mail : full->PostInfoList()) EXPECT_FALSE(mail->ItemInfoList().empty());
  EXPECT_EQ((anna.Ask<S2C_User_Post_Get, C2S_User_Post_Get>(first)->Result()), 0)
      << "a full mailbox drops no mails with items";
  const auto next = next_mails();
  ASSERT_EQ(next->PostInfoList().size(), 100u);
  EXPECT_EQ(next->PostInfoList()[99]->Title(), "One more") << "this mail was hidden while there were 100 others";
  server.Order("sold 1");
  EXPECT_EQ(next_mails()->PostInfoList()[0]->Title(), "Mail_Purchase_Title") << "purchases are never hidden";
  server.Order("advance 2600000");
  anna.Send<C2S_Time_Sync>(0, 0);
  EXPECT_EQ(next_mails()->PostInfoList().size(), 1u)
      << "after 30 days, only the purchase is left, which is kept for a year";
}

TEST(AdaptToTables, RemovesItemsThatNoLongerExistFromMails) {
  backend::LoadTables(backend::BesideProgram("content/patch"));
  constexpr int Gold = 1, Removed = 99'999'999;
  backend::Account account;
  backend::FillNewAccount(account, 0, backend::TutorialDone);
  backend::AddMail(account, "Mail_Coupon", {{Removed, 1}, {Gold, 500}}, 0);
  backend::AdaptToTables(account);
  EXPECT_EQ(backend::Give(account, account.mails.back().items, 0).items.size(), 1u);
}

TEST(AdaptToTables, FinishedQuestsStayFinishedIfTheirGoalsChange) {
  backend::LoadTables(backend::BesideProgram("content/patch"));
  constexpr int Doing = static_cast<int>(QuestState::Doing), Done = static_cast<int>(QuestState::Done);
  const int goal = TBL::QUESTDATA_TABLE::FindById(1)->QuestCount;
  backend::Account account;
  backend::FillNewAccount(account, 0, backend::TutorialDone);
  auto& quests = account.quests.slots;
  quests = {{1, Done, goal - 1}, {1, Done, goal + 1}, {1, Doing, goal + 1}, {1, Doing, goal - 1}};
  backend::AdaptToTables(account);
  for (const size_t finished : {0, 1, 2}) EXPECT_TRUE(quests[finished].state == Done && quests[finished].count == goal);
  EXPECT_TRUE(quests[3].state == Doing && quests[3].count == goal - 1);
}

TEST(BonusShop, AnExchangeReplacesEachOffer) {
  backend::LoadTables(backend::BesideProgram("content/patch"));
  backend::Shop shop;
  backend::FillBonusShop(shop);
  for (int exchange = 0; exchange < 20; ++exchange) {
    const auto old_offers = shop.bonus;
    backend::FillBonusShop(shop);
    const auto id = [](const backend::BonusOffer& offer) { return offer.sequence_id + offer.random_id; };  // one is 0
    for (size_t slot = 0; slot < shop.bonus.size(); ++slot)
      EXPECT_NE(id(shop.bonus[slot]), id(old_offers[slot])) << slot;
  }
  // After a change of the tables, a group may only have old offers. It then gives one of these.
  TBL::BONUSSHOPRANDOMDATA_TABLE::Clear();
  TBL::BONUSSHOPRANDOMDATA_TABLE::LoadFromJson(
      R"([{"RandomID": 1, "BonusRandomID": 1}, {"RandomID": 2, "BonusRandomID": 1}])");
  shop.bonus = {{1, 0}, {0, 1}, {0, 2}};
  backend::FillBonusShop(shop);
  EXPECT_EQ(shop.bonus.size(), 2u);
}

TEST(Attendance, AnAttendanceBoardWithoutRewardsIsNotShown) {
  TBL::ATTENDANCEDATA_TABLE::LoadFromJson(
      R"([{"AttenID": 1, "AttenType": 1, "EventStartDay": "2026-01-01", "EventEndDay": "2026-12-31"}])");
  backend::Account account;
  backend::Reward separate_rewards;
  EXPECT_TRUE(backend::GiveAttendanceRewards(account, backend::StartOfDay("2026-06-01"), separate_rewards).empty());
}
