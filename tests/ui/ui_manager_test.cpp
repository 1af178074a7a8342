#include "ui/ui_manager.h"

#include "account/user_info_manager.h"
#include "core/patch_manager.h"
#include "core/prefab_const_data.h"
#include "lobby/nickname_change_popup.h"
#include "lobby/panel_holder.h"
#include "lobby/reward_ui.h"
#include "net/network_manager.h"
#include "progression/maze.h"
#include "progression/ranking_ui.h"
#include "tests/lobby/lobby_fixture.h"
#include "tests/ui/user_interface_fixture.h"
#include "ui/common_popup.h"
#include "ui/countdown.h"
#include "ui/download_ui.h"
#include "ui/server_notice_msg.h"
#include "ui/system_popup.h"

using tests::RunFrames;

struct LeavingPage : PageUI {
  using PageUI::Transition, PageUI::LeaveForLobby;
};
COMPONENT(LeavingPage, PageUI) {}

namespace {

struct UIManagerTest : tests::UserInterfaceTest {};

TEST_F(UIManagerTest, EscapeClosesOneThingAfterTheOther) {
  auto& lower = page->AddChild("lower").Add<PageUI>();
  auto& upper = page->AddChild("upper").Add<PageUI>();
  CommonPopup::ShowCommonPopup("", "popup");
  SystemPopup::ShowPopup("system");
  TooltipManager::Instance().GetTextTooltip()->SetToolTip("Button_Ok", {}, SpriteAlignment::TopLeft);
  RunFrames(20, 0.02f);
  const auto open_screens = [&] {
    RunFrames(20, 0.02f);
    return std::tuple(
        TooltipManager::Instance().IsShown(), Popups().SystemStack.size(), Popups().PopupList.size(), PageUI::Top());
  };
  // The Escape key has no effect while the game waits for the server, or during a transition.
  UI().IsWaiting(true);
  Escape();
  UI().IsWaiting(false);
  UI().isUIChange = true;
  Escape();
  UI().isUIChange = false;
  EXPECT_EQ(open_screens(), std::tuple(true, 1u, 1u, Ref<PageUI>(&upper)));
  Escape();
  EXPECT_EQ(open_screens(), std::tuple(false, 1u, 1u, Ref<PageUI>(&upper)));
  Escape();
  EXPECT_EQ(open_screens(), std::tuple(false, 0u, 1u, Ref<PageUI>(&upper)));
  Escape();
  EXPECT_EQ(open_screens(), std::tuple(false, 0u, 0u, Ref<PageUI>(&upper)));
  lower.OnClickClose();  // has no effect, since `upper` covers `lower`
  Escape();
  EXPECT_EQ(open_screens(), std::tuple(false, 0u, 0u, Ref<PageUI>(&lower)));
  Escape();
  Escape();  // has no effect, since no page is left
  EXPECT_EQ(PageUI::Top(), nullptr);
}

TEST_F(UIManagerTest, TheLoadingBarOnlyGrows) {
  UI().ProgressValueDisplay(0);
  EXPECT_TRUE(UI().SetPrepareProgressStep(0.5f));  // this loading step fills the first half of the bar
  UI().SetLoadingProgress(1);                      // has no effect while the loading panel is hidden
  EXPECT_EQ(UI().GetProgress(), 0);
  UI().LoadingUI->SetActive(true);
  // Pairs: the progress of the step, and the value that the bar then shows. The bar ignores growth of less than 0.01.
  const std::pair<float, float> cases[] = {{0.5f, 0.25f}, {0.51f, 0.25f}, {0.2f, 0.25f}, {0.53f, 0.265f}, {1, 0.5f}};
  for (const auto& [progress, shown_value] : cases) {
    UI().SetLoadingProgress(progress);
    EXPECT_FLOAT_EQ(UI().GetProgress(), shown_value) << progress;
  }
  EXPECT_FALSE(UI().SetPrepareProgressStep(0.3f));
  UI().SetLoadingProgress(1);
  EXPECT_EQ(UI().GetProgress(), 0.5f);
  UI().ProgressValueDisplay(0.999f);
  EXPECT_EQ(*UI().LoadingUI_LoadingGuageText->text, "99%");
}

TEST_F(UIManagerTest, ATransitionGoesOnWhenAnActionFails) {
  static std::string steps;
  steps.clear();
  tests::ExpectFault("broken page");
  UI().UIChange([] { steps += "1"; }, [] { throw std::runtime_error("broken page"); }, [] { steps += "3"; });
  EXPECT_TRUE(UI().isUIChange);
  RunFrames(3);
  EXPECT_EQ(steps, "1");
  EXPECT_EQ(UI().TopBlack->color->a, 1);
  RunFrames(6);
  EXPECT_EQ(steps, "13");
  EXPECT_FALSE(UI().isUIChange || UI().TopBlack->object().active());
}

TEST_F(UIManagerTest, ADissolveRunsItsCallbacksInOrder) {
  static std::string steps;
  steps.clear();
  UI().UIChangeEffect([] { steps += "1"; }, [] { steps += "2"; }, /*play_transition_effect=*/true);
  EXPECT_EQ(steps, "");  // the first callback waits until the current screen has been captured
  RunFrames(2);
  EXPECT_EQ(steps, "1");
  EXPECT_TRUE(UI().dissolveCover->object().active());
  RunFrames(12);
  EXPECT_EQ(steps, "12");
  EXPECT_FALSE(UI().isUIChange || UI().dissolveCover->object().active());
}

TEST_F(UIManagerTest, APictureOfThePreviousScreenFadesOut) {
  const Ref previous = UI().PreviousScreen;
  UI().FadeOutPreviousScreen();
  RunFrames(2, 0.05f);
  EXPECT_TRUE(previous->shown() && previous->color->a < 1);
  EXPECT_FALSE(previous->touchable);
  UI().FadeOutPreviousScreen();  // while the picture is still fading
  RunFrames(3, 0.05f);
  EXPECT_TRUE(previous->shown());
  RunFrames(2, 0.05f);
  EXPECT_FALSE(previous->shown());
  EXPECT_EQ(*previous->sprite, "");
}

TEST_F(UIManagerTest, ANoticeWithPlayCountThreeScrollsPastTwice) {
  const ServerNoticeMSG& notice = *UI().serverNoticeMSG;
  for (const std::string& text : {std::string("notice"), std::string(300, 'n')}) {
    UI().SetServerMSG(text, 1, /*play_count=*/3);
    const auto strip_corners = notice.ContentsRT->Corners();
    float text_left = strip_corners[0].x, text_right = text_left;
    int passes = 0;
    for (int frame = 0; notice.object().active(); ++frame) {
      ASSERT_LT(frame, 2000);
      const auto text_corners = notice.MsgRT->Corners();
      // The text scrolls to the left. If it is further right than in the previous frame, a new pass has begun.
      const bool begins_again = text_corners[0].x > text_left;
      if (begins_again) {
        ++passes;
        EXPECT_LE(text_right, strip_corners[0].x);
        // The text starts at the right edge of the strip, and has moved by less than 25 units since then.
        EXPECT_GE(text_corners[0].x, strip_corners[2].x - 25);
      }
      text_left = text_corners[0].x;
      text_right = text_corners[2].x;
      RunFrames(1, 0.02f);
    }
    EXPECT_EQ(passes, 2);
  }
}

TEST_F(UIManagerTest, ADownloadIsOnlyOfferedIfThereAreFiles) {
  static int callback_calls;
  callback_calls = 0;
  UI().OnDownloadUI({}, [] { ++callback_calls; });
  EXPECT_EQ(callback_calls, 1);
  UI().OnDownloadUI({{Patch()}, 3 << 20}, [] { ++callback_calls; });
  EXPECT_EQ(*UIPopupBase::GetPopup<CommonPopup>("UI/CommonPopup")->Msg->text,
      " 다운로드 받을 파일 3mb가 있습니다\n 다운 받으시겠습니까?");
  EXPECT_EQ(callback_calls, 1);
}

TEST_F(UIManagerTest, TheDownloadScreenShowsTheGamesNameInTheChosenLanguage) {
  SceneObject& screen = UI().downloadUI->object();
  for (const auto& [language, name] :
      {std::pair(SystemLanguage::English, "Picture/Title/English"), {SystemLanguage::Korean, "Picture/Title/Korean"}}) {
    VeltraneApp::Instance().SetUseLanguageType(language);
    screen.SetActive(true);
    RunFrames(1, 0.02f);
    EXPECT_EQ(*screen.Find("Title/Name")->Get<Picture>()->sprite, name);
    screen.SetActive(false);
  }
}

TEST_F(UIManagerTest, EachAccountIsAskedOnceToInviteFriends) {
  for (const auto& [account, question_count] : {std::pair("A", 1u), {"A", 1u}, {"B", 2u}}) {
    User().UserUID = std::string("reminder") + account;
    UI().CheckInviteFriend();
    EXPECT_EQ(Popups().CommonPopupQueue.size(), question_count);
  }
}

TEST_F(UIManagerTest, TextsAreCutByBytesAndKoreanLettersAreFound) {
  EXPECT_EQ(UIManager::TrimStringWithLengthOfByte("abcdef", 0, 4), "abcd");
  EXPECT_EQ(UIManager::TrimStringWithLengthOfByte("abcdef", 0, 6), "abcdef");
  EXPECT_EQ(UIManager::TrimStringWithLengthOfByte("abcdef", 9, 4), "");
  EXPECT_EQ(UIManager::TrimStringWithLengthOfByte("가나", 0, 4), "가\uFFFD");
  EXPECT_TRUE(UIManager::IsContainGlobalizationText("a가"));
  EXPECT_FALSE(UIManager::IsContainGlobalizationText("aé1!"));
}

// Opens the lobby, with simple templates for the maze, the ranking, the rewards and the nickname window. The game's
// other pages have no templates in these tests, so they can't open.
struct PagesTest : tests::Lobby {
  static std::vector<engine::PackedAsset> BuiltInAssetsAndTestPages() {
    std::vector<engine::PackedAsset> assets;
    engine::Bundle& built_in = const_cast<engine::Bundle&>(*engine::Resources::BuiltInBundle());
    for (const std::string_view path : built_in.paths())
      for (const auto kind : {engine::AssetKind::Template, engine::AssetKind::Scene})
        if (const engine::AssetRef asset = built_in.Load(path, kind))
          assets.push_back({std::string(path), std::string(asset->bytes)});
    for (const std::string name : {"Maze", "RankingUI", "RewardUI"})
      assets.push_back({"Test/" + name + ".template",
          R"({"name": "page", "components": {"Canvas": {"mode": 1}, ")" + name + R"(": {}}})"});
    assets.push_back({"Test/Window.template", R"({"name": "window", "components": {"Rectangle": {},
      "NickNameChangePopup": {"curve": {"keys": [{"time": 0, "value": 0}, {"time": 1, "value": 1}]}}}})"});
    return assets;
  }
  void SetUp() override {
    Lobby::SetUp();
    Open();
    built_in_.emplace(BuiltInAssetsAndTestPages());
    PrefabConstData::SetData(R"({"MazeUI": "Test/Maze", "RankingUI": "Test/RankingUI", "RewardUI": "Test/RewardUI",
                                 "NickNameChangePopup": "Test/Window"})");
  }

 private:
  std::optional<tests::BuiltInAssets> built_in_;
};

TEST_F(PagesTest, APageIsCreatedOnceAndShownAgain) {
  ASSERT_TRUE(UI().LobbyUICanvas);
  EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
  UI().SetRankingUI(/*announces_new_rank_range=*/false);
  const Ref<RankingUI> ranking = UI().rankingUI;
  EXPECT_EQ(UI().CurrentPage, ranking);
  EXPECT_FALSE(UI().LobbyUICanvas->object().active());
  UI().SetLobbyUI();
  EXPECT_TRUE(UI().LobbyUICanvas->shown());
  EXPECT_EQ(UI().CurrentPage, nullptr);
  UI().SetRankingUI(/*announces_new_rank_range=*/false);
  EXPECT_EQ(UI().rankingUI, ranking);
  ranking->object().Destroy();
  UI().SetRankingUI(/*announces_new_rank_range=*/false);
  EXPECT_TRUE(UI().rankingUI);
}

TEST_F(PagesTest, APageReturnsToTheLobbyOnceHoweverOftenItIsClosed) {
  using Transition = LeavingPage::Transition;
  static int calls_when_covered, calls_after_return;
  tests::ExpectFault("failing callback");
  for (const Transition transition : {Transition::AtOnce, Transition::BehindPicture, Transition::BehindBlack}) {
    calls_when_covered = calls_after_return = 0;
    const tests::Scene scene(R"({"name": "page", "components": {"Canvas": {}, "LeavingPage": {}}})");
    LeavingPage& page = *scene->Get<LeavingPage>();
    UI().currentUI = CurrentUIType::Maze;
    UI().LobbyUICanvas->SetObjectActive(false);
    const auto leave = [&] {
      page.LeaveForLobby(transition, [] {
        ++calls_when_covered;
        throw std::runtime_error("failing callback");
      }, [] { ++calls_after_return; });
    };
    leave();
    const bool has_transition = transition != Transition::AtOnce;
    if (has_transition) leave();  // has no effect, since the page is already leaving
    EXPECT_NE(PageUI::Top(), Ref<PageUI>(&page));
    RunFrames(20);
    EXPECT_EQ(std::pair(calls_when_covered, calls_after_return), std::pair(1, 1));
    EXPECT_FALSE(page.object().active());
    EXPECT_TRUE(UI().LobbyUICanvas->shown());
    EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
    page.SetObjectActive(true);  // a page that is shown again can also return to the lobby again
    leave();
    RunFrames(20);
    EXPECT_EQ(calls_after_return, 2);
  }
}

TEST_F(PagesTest, ACountdownRunsNoCallbacksWhileItIsHidden) {
  static std::vector<int> seconds;
  static int finished;
  seconds.clear();
  finished = 0;
  const tests::Scene scene;
  const DateTime now = Network().ServerClock();
  Countdown::Start(
      *scene, now.AddSeconds(6.3), [](TimeSpan left) { seconds.push_back(left.Seconds()); }, [] { ++finished; });
  RunFrames(15);
  scene->SetActive(false);  // while 4 and 3 seconds are left
  RunFrames(20);
  scene->SetActive(true);
  RunFrames(10);
  EXPECT_EQ(seconds, (std::vector{6, 5, 2, 1}));
  EXPECT_EQ(finished, 0);
  RunFrames(30);
  EXPECT_EQ(finished, 1);
}

TEST_F(PagesTest, PagesWithoutATemplateAndRewardPagesWithoutRewardsDoNotOpen) {
  static int calls;
  calls = 0;
  UI().SetCardPackOpenUI(1, {}, [] { ++calls; });
  EXPECT_EQ(calls, 1);
  UI().SetMasteryUI();
  EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
  EXPECT_TRUE(UI().LobbyUICanvas->shown());
  UI().SetRewardUI({}, Vector3(), nullptr);
  EXPECT_FALSE(UI().rewardUI);
}

TEST_F(PagesTest, ARewardPageOpenedTwiceStillCoversTheLobby) {
  UI().SetRewardUI({{1, 5}}, Vector3(), nullptr);
  UI().SetRewardUI({{1, 5}}, Vector3(), nullptr);  // while the page is already open
  EXPECT_EQ(UI().PrevUICnavas, UI().LobbyUICanvas);
}

TEST_F(PagesTest, AWindowThatIsClosingCanBeOpenedAgain) {
  UI().ShowNickNameChangePopup();
  const Ref<UIPopupBase> window = UI().NickNameChangePopup;
  ASSERT_TRUE(window);
  RunFrames(20, 0.02f);
  window->OnClick_Close();
  RunFrames(2, 0.02f);
  UI().ShowNickNameChangePopup();
  RunFrames(20, 0.02f);
  EXPECT_TRUE(window && window->object().active());
}

TEST_F(PagesTest, AfterABattleThePlayerReturnsToThePageWhereItWasStarted) {
  struct Case {
    BattleZoneType zone;
    CurrentUIType page;
    int panel;  // the PanelHolder::Page that the lobby shows
  };
  const Case cases[] = {
      {BattleZoneType::PVP_Matching, CurrentUIType::Lobby, PanelHolder::Home},
      {BattleZoneType::PVE, CurrentUIType::Maze, PanelHolder::Home},
      // The co-op page has no template in these tests, so the lobby stays open.
      {BattleZoneType::Coop_Matching, CurrentUIType::Lobby, PanelHolder::Home},
      {BattleZoneType::MirrorMode, CurrentUIType::Lobby, PanelHolder::Events},
  };
  for (const Case& battle : cases) {
    Network().PrevBattleZoneType = battle.zone;
    UI().LobbyUIPanelHolder->curIndex = PanelHolder::Home;
    UI().OnLobbyLoadComplete();
    EXPECT_EQ(Network().PrevBattleZoneType, BattleZoneType::None);
    RunFrames(17);
    EXPECT_EQ(UI().currentUI, battle.page);
    EXPECT_EQ(UI().LobbyUIPanelHolder->curIndex, battle.panel);
    EXPECT_EQ(UI().LobbyUICanvas->object().active(), battle.page == CurrentUIType::Lobby);
    UI().SetLobbyUI();
  }
  UI().DeleteLobbyUI();
  EXPECT_FALSE(UI().LobbyUICanvas || UI().MazeUI || UI().MazeUICanvas || UI().LobbyUIPanelHolder);
}

}  // namespace
