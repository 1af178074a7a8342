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
  static ClassProgressPage& PageOf(int player_class) { return *page().PageList[player_class - 1]; }
  static void SetTrophies(int trophies) {
    User().m_iTrophy = trophies;
    User().m_iClass = UserInfoManager::GetClass(trophies);
  }
  static std::vector<int> CreatedPages() {
    std::vector<int> created;
    for (const auto& class_page : page().PageList)
      if (class_page) created.push_back(class_page->classNum);
    return created;
  }

  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    Open();
  }
};

TEST_F(ClassProgressTest, ProgressBarsAreFilledUpToThePlayersTrophies) {
  const auto trophies_for_reward = [](int player_class, int number) {
    return TBL::TROPHYCOLLECTREWARD_TABLE::FindById(TBL::ClassRewardKey(player_class, number))->Trophy;
  };
  const int first_reward_trophies = trophies_for_reward(4, 1), second_reward_trophies = trophies_for_reward(4, 2);
  const struct {
    int trophies;
    std::vector<int> created_pages;  // the classes whose pages were created
    size_t bar;                      // the bars before this index are full, and those after it are empty
    float fill;                      // how much of the bar at this index is filled, from 0 to 1
  } cases[] = {{0, {1, 2, 3}, 0, 0}, {first_reward_trophies, {2, 3, 4, 5, 6}, 0, 1},
      {(first_reward_trophies + second_reward_trophies) / 2, {2, 3, 4, 5, 6}, 1, 0.5f}, {8'390, {20, 21, 22}, 4, 0.75f},
      {9'000, {20, 21, 22}, 5, 1}, {12'000, {20, 21, 22}, 5, 1}};
  for (const auto& [trophies, created_pages, bar, fill] : cases) {
    SCOPED_TRACE(trophies);
    SetTrophies(trophies);
    UI().SetClassProgressUI();
    EXPECT_EQ(CreatedPages(), created_pages);
    const ClassProgressPage& current_page = PageOf(User().m_iClass);
    for (size_t i = 0; i < current_page.progressImage.size(); ++i)
      EXPECT_NEAR(current_page.progressImage[i]->fill, i < bar ? 1 : i == bar ? fill : 0, 0.04f) << i;
    EXPECT_EQ(page().firstTransform, &current_page.progressImage[bar]->object());
    Run(2);
    EXPECT_NEAR(page().scrollrect->position().y, page().BtnValue, 0.001f);
    const Picture& current_bar = *current_page.progressImage[bar];
    const engine::Rect area = engine::AreaOf(current_bar.object());
    const Vector3 end_of_fill{0, area.y + area.height * *current_bar.fill, 0};
    EXPECT_NEAR(engine::WorldPosition(*page().btn).y, engine::WorldPoint(current_bar.object(), end_of_fill).y, 1)
        << "the player's mark must be at the end of the filled part";
    EXPECT_EQ(page().scrollrect->content->object().children().back(), &*page().btn)
        << "no class may be drawn over the player's mark";
    page().object().Destroy();
    tests::RunFrames(1);
  }
}

TEST_F(ClassProgressTest, AClassOutOfRangeIsShownAsTheFirstOrLastClass) {
  UI().SetClassProgressUI();
  const auto is_current_bar = [](const Ref<Picture>& image) { return page().firstTransform == &image->object(); };
  for (const auto& [received_class, shown_class] :
      {std::pair(std::numeric_limits<int>::min(), 1), {std::numeric_limits<int>::max(), 22}}) {
    User().m_iClass = User().m_iTrophy = received_class;
    page().UpdateTrophies();
    EXPECT_TRUE(std::ranges::any_of(PageOf(shown_class).progressImage, is_current_bar)) << received_class;
  }
}

TEST_F(ClassProgressTest, PagesAreCreatedWhenTheyScrollIntoView) {
  UI().SetClassProgressUI();
  Run(0.4f);
  const auto initial_pages = CreatedPages();
  page().scrollrect->SetVerticalPosition(0.9f);
  Run(0.05f);
  EXPECT_EQ(CreatedPages(), initial_pages) << "no more pages are created during the opening animation";
  Run(2);
  page().scrollrect->SetVerticalPosition(0.8f);
  Run(0.1f);
  EXPECT_TRUE(page().PageList[17] && page().PageList[18]);
  EXPECT_TRUE(page().DownBtn->object().active() && !page().UpBtn->object().active());
  Tap(page().DownBtn->object());
  Run(1);
  EXPECT_NEAR(page().scrollrect->position().y, page().BtnValue, 0.001f);
  EXPECT_FALSE(page().DownBtn->object().active());
}

TEST_F(ClassProgressTest, ARewardIsRequestedOnceAndShownAsReceivedAfterTheAnswer) {
  constexpr int FirstRewardOfClass4 = 401, Success = 0, Refused = 4;
  tests::FakeServer server;
  Connect(server);
  UI().SetClassProgressUI();
  Run(2);
  const ClassProgressCard &ready = *PageOf(4).list[0], &locked = *PageOf(5).list[4];
  EXPECT_TRUE(ready.ReceiveObj->active() && locked.Lock->active());
  PageOf(5).list[4]->OnClick();
  PageOf(4).list[0]->OnClick();
  PageOf(4).list[0]->OnClick();
  const auto requests = ReceivedRequests<C2S_User_CollectReward_Get>(server);
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].Read<C2S_User_CollectReward_Get>()->NCollectID(), FirstRewardOfClass4);

  const auto answer = [](int result) {
    Receive<S2C_User_CollectReward_Get>({.NResult = result,
        .ECollectType = CollectType::Trophy,
        .StChangedCollectRewardInfo = Record<CollectRewardInfo>(FirstRewardOfClass4, 0),
        .StChangedItemInfoList = std::vector{Record<ItemInfo>(1, 400)}});
  };
  const int gold = User().m_iGold;
  page().scrollrect->SetVerticalPosition(0.5f);
  Run(1);
  answer(Refused);
  CloseNotice();
  EXPECT_TRUE(ready.ReceiveObj->active() && Network().CanBeginRequest<C2S_User_CollectReward_Get>());
  answer(Success);
  EXPECT_TRUE(ready.ReceiveComplete->active() && !ready.ReceiveObj->active());
  EXPECT_EQ(User().m_iGold, gold + 400);
  Run(1);
  EXPECT_FLOAT_EQ(page().scrollrect->position().y, 0.5f) << "the scroll position is kept";
}

// After a battle, the server sends the player's new class. The page with the class rewards may already be open then.
TEST_F(ClassProgressTest, TheOpenPageShowsANewClassAtOnce) {
  User().m_iTrophy = TBL::CLASSDATA_TABLE::FindById(5)->Trophy + 1;
  User().m_iClass = 4;
  UI().SetClassProgressUI();
  Run(2);
  const float previous_position = page().BtnValue;
  Receive<S2C_User_Data_Changed>(1, nullptr, nullptr, nullptr);  // raises the player's class by 1
  EXPECT_EQ(page().firstTransform, &PageOf(5).progressImage[0]->object());
  EXPECT_GT(page().BtnValue, previous_position);
  constexpr int Trophy = 21;  // item id
  Receive<S2C_User_Data_Changed>(0, std::vector{Record<ItemInfo>(Trophy, 7)}, nullptr, nullptr);
  EXPECT_EQ(*page().UserTrophy->text, engine::ToText(User().m_iTrophy))
      << "the page must also show new trophies if the class stays the same";
}

TEST_F(ClassProgressTest, ClosingTheClassPopupShowsTheAvatarsEffectForTheCurrentClass) {
  for (const auto& [class_on_closing, effect] : {std::pair(9, "Avatar_Class_09"), {7, "Avatar_Class_07"}}) {
    ClassLevelUpPopup::ShowClassLevelUpPopup(9);
    Run(1);
    User().m_iClass = class_on_closing;  // the class can fall while the popup is open
    ASSERT_TRUE(Popups().CloseLastPopup());
    EXPECT_EQ(lobby().LobbyAvatarEffect->name, effect);
  }
}

TEST_F(ClassProgressTest, ThePageDoesNotRestartTheLobbysMusic) {
  Run(3);
  int music_starts = 0;
  engine::Audio::started.Add(
      {&lobby(), [&](engine::Audio::Sound sound) { music_starts += sound.source == Sounds().BGMAudioSource; }});
  UI().SetClassProgressUI();
  Run(2);
  page().OnClickLobby();
  Run(4);
  EXPECT_EQ(music_starts, 0);
}

// A new season can lower the player's class. The open page must then show the lower class.
TEST_F(ClassProgressTest, ANewSeasonUpdatesTheOpenPageAndIsAnnouncedInTheLobby) {
  SetTrophies(5'000);
  UI().SetClassProgressUI();
  Run(2);
  SetTrophies(4'000);
  Receive<S2C_User_Season_Notice>(
      {.NSeasonID = 1, .NJoined = 1, .NPrevClass = 16, .NPrevTrophy = 5'000, .NClass = 14, .NTrophy = 4'000});
  Run(2);
  EXPECT_FLOAT_EQ(PageOf(16).progressImage[0]->fill, 0);
  EXPECT_EQ(*page().UserTrophy->text, "4000");
  page().OnClickLobby();
  Run(4);
  const Ref<SeasonOpenPopup> notice = SceneObject::Root().GetInChildren<SeasonOpenPopup>();
  ASSERT_TRUE(notice && notice->shown());
  EXPECT_TRUE(notice->SeasonInfo->active() && !notice->NonSeasonInfo->active());
  EXPECT_EQ(*notice->PrevSeasonTrophy->text + " " + *notice->NowSeasonTrophy->text, "5000 4000");
  notice->OnClickLobby();
  notice->OnClickLobby();  // a second press must change nothing
  Run(4);
  EXPECT_FALSE(notice);
  EXPECT_TRUE(lobby().object().Shown() && lobby().EnableLobbyProcess);
}
