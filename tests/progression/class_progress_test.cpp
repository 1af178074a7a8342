#include "progression/class_progress_ui.h"

#include "progression/class_level_up_popup.h"
#include "progression/class_progress_page.h"
#include "progression/season_open_popup.h"
#include "protocol/account_generated.h"
#include "protocol/progression_generated.h"
#include "protocol/quest_generated.h"
#include "tables/progress_tables.h"
#include "tests/lobby/screens.h"
#include "ui/popup_manager.h"

using namespace NetworkVeltrane;

struct ClassProgressTest : tests::Screens {
  static ClassProgressUI& page() { return *UI().classProgressUI; }
  static ClassProgressPage& of(int player_class) { return *page().PageList[player_class - 1]; }
  static void Stand(int trophies) {
    User().m_iTrophy = trophies;
    User().m_iClass = UserInfoManager::GetClass(trophies);
  }
  static std::vector<int> Made() {
    std::vector<int> made;
    for (const auto& one : page().PageList)
      if (one) made.push_back(one->classNum);
    return made;
  }

  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    Open();
  }
};

TEST_F(ClassProgressTest, TheLadderIsFilledUpToThePlayer) {
  // The rewards of a class need more trophies than the class itself, and fewer than the next class.
  const auto first = TBL::TROPHYCOLLECTREWARD_TABLE::FindById(401),
             second = TBL::TROPHYCOLLECTREWARD_TABLE::FindById(402);
  const struct {
    int trophies;
    std::vector<int> made;
    size_t stretch;  // index of the section where the player is
    float filled;
  } cases[] = {{0, {1, 2, 3}, 0, 0}, {first->Trophy, {2, 3, 4, 5, 6}, 0, 1},
      {(first->Trophy + second->Trophy) / 2, {2, 3, 4, 5, 6}, 1, 0.5f}, {8'390, {20, 21, 22}, 4, 0.75f},
      {9'000, {20, 21, 22}, 5, 1}, {12'000, {20, 21, 22}, 5, 1}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.trophies);
    Stand(one.trophies);
    UI().SetClassProgressUI();
    EXPECT_EQ(Made(), one.made);
    const ClassProgressPage& here = of(User().m_iClass);
    for (size_t i = 0; i < here.progressImage.size(); ++i)
      EXPECT_NEAR(here.progressImage[i]->fill, i < one.stretch ? 1 : i == one.stretch ? one.filled : 0, 0.04f) << i;
    EXPECT_EQ(page().firstTransform, &here.progressImage[one.stretch]->object());
    Run(2);
    EXPECT_NEAR(page().scrollrect->position().y, page().BtnValue, 0.001f);
    page().object().Destroy();
    tests::Frames(1);
  }
}

TEST_F(ClassProgressTest, AClassBeyondTheLadderStandsAtItsEnd) {
  UI().SetClassProgressUI();
  const auto has_mark = [](const Ref<Picture>& image) { return page().firstTransform == &image->object(); };
  for (const auto& [beyond, end] :
      {std::pair(std::numeric_limits<int>::min(), 1), {std::numeric_limits<int>::max(), 22}}) {
    User().m_iClass = User().m_iTrophy = beyond;
    page().UpdateTrophies();
    EXPECT_TRUE(std::ranges::any_of(of(end).progressImage, has_mark)) << beyond;
  }
}

TEST_F(ClassProgressTest, OthersAreMadeAsTheyComeIntoView) {
  UI().SetClassProgressUI();
  Run(0.4f);
  const auto at_first = Made();
  page().scrollrect->SetVertical(0.9f);
  Run(0.05f);
  EXPECT_EQ(Made(), at_first) << "the way to the player makes none";
  Run(2);
  page().scrollrect->SetVertical(0.8f);
  Run(0.1f);
  EXPECT_TRUE(page().PageList[17] && page().PageList[18]);
  EXPECT_TRUE(page().DownBtn->object().active() && !page().UpBtn->object().active());
  Tap(page().DownBtn->object());
  Run(1);
  EXPECT_NEAR(page().scrollrect->position().y, page().BtnValue, 0.001f);
  EXPECT_FALSE(page().DownBtn->object().active());
}

TEST_F(ClassProgressTest, ARewardIsTakenOnce) {
  tests::Peer peer;
  Connect(peer);
  UI().SetClassProgressUI();
  Run(2);
  const ClassProgressCard &ready = *of(4).list[0], &locked = *of(5).list[4];
  EXPECT_TRUE(ready.ReceiveObj->active() && locked.Lock->active());
  of(5).list[4]->OnClick();
  of(4).list[0]->OnClick();
  of(4).list[0]->OnClick();
  ASSERT_TRUE(Until([&] { return peer.Last().Id() == PacketId<C2S_User_CollectReward_Get>; }));
  const auto asked = peer.Received();
  EXPECT_EQ(std::ranges::count(asked, PacketId<C2S_User_CollectReward_Get>, &Packet::Id), 1);
  EXPECT_EQ(asked.back().Read<C2S_User_CollectReward_Get>()->NCollectID(), 401);

  const auto answer = [](int result) {
    Receive<S2C_User_CollectReward_Get>(result, CollectType::Trophy, Record<CollectRewardInfo>(401, 0),
        std::vector{Record<ItemInfo>(1, 400)}, nullptr, nullptr);
  };
  const int gold = User().m_iGold;
  page().scrollrect->SetVertical(0.5f);
  Run(1);
  answer(4);
  CloseNotice();
  EXPECT_TRUE(ready.ReceiveObj->active() && Network().IsGateOpen<C2S_User_CollectReward_Get>());
  answer(0);
  EXPECT_TRUE(ready.ReceiveComplete->active() && !ready.ReceiveObj->active());
  EXPECT_EQ(User().m_iGold, gold + 400);
  Run(1);
  EXPECT_FLOAT_EQ(page().scrollrect->position().y, 0.5f) << "the ladder stays where he looks";
}

// The class that the last battle brought often arrives only when the player already looks at the ladder.
TEST_F(ClassProgressTest, AClassThatIsReachedMeanwhileIsSeenAtOnce) {
  User().m_iTrophy = TBL::CLASSDATA_TABLE::FindById(5)->Trophy + 1;
  User().m_iClass = 4;
  UI().SetClassProgressUI();
  Run(2);
  const float before = page().BtnValue;
  Receive<S2C_User_Data_Changed>(1, nullptr, nullptr, nullptr);
  EXPECT_EQ(page().firstTransform, &of(5).progressImage[0]->object());
  EXPECT_GT(page().BtnValue, before);
  Receive<S2C_User_Data_Changed>(0, std::vector{Record<ItemInfo>(21, 7)}, nullptr, nullptr);
  EXPECT_EQ(*page().UserTrophy->text, engine::ToText(User().m_iTrophy)) << "within the class";
}

TEST_F(ClassProgressTest, TheAvatarShinesForTheNewClassHoweverItsNoticeIsClosed) {
  for (const auto& [now, shines] : {std::pair(9, "Avatar_Class_09"), {7, "Avatar_Class_07"}}) {
    ClassLevelUpPopup::ShowClassLevelUpPopup(9);
    Run(1);
    User().m_iClass = now;  // the class may fall while the notice is open
    ASSERT_TRUE(Popups().CloseLastPopup());
    EXPECT_EQ(lobby().LobbyAvatarEffect->name, shines);
  }
}

TEST_F(ClassProgressTest, TheLobbysMusicGoesOn) {
  Run(3);
  int started = 0;
  engine::Audio::started.Add(
      {&lobby(), [&](engine::Audio::Sound sound) { started += sound.source == Sounds().BGMAudioSource; }});
  UI().SetClassProgressUI();
  Run(2);
  page().OnClickLobby();
  Run(4);
  EXPECT_EQ(started, 0);
}

// When a season ends while the player looks at the ladder, the player's place falls at once. The notice comes in the
// lobby.
TEST_F(ClassProgressTest, ANewSeasonLowersThePlayer) {
  Stand(5'000);
  UI().SetClassProgressUI();
  Run(2);
  Stand(4'000);
  Receive<S2C_User_Season_Notice>(1, 0, 1, 16, 5'000, 14, 4'000);
  Run(2);
  EXPECT_FLOAT_EQ(of(16).progressImage[0]->fill, 0);
  EXPECT_EQ(*page().UserTrophy->text, "4000");
  page().OnClickLobby();
  Run(4);
  const Ref<SeasonOpenPopup> notice = SceneObject::Root().GetInChildren<SeasonOpenPopup>();
  ASSERT_TRUE(notice && notice->shown());
  EXPECT_TRUE(notice->SeasonInfo->active() && !notice->NonSeasonInfo->active());
  EXPECT_EQ(*notice->PrevSeasonTrophy->text + " " + *notice->NowSeasonTrophy->text, "5000 4000");
  notice->OnClickLobby();
  notice->OnClickLobby();
  Run(4);
  EXPECT_FALSE(notice);
  EXPECT_TRUE(lobby().object().Shown() && lobby().EnableLobbyProcess);
}
