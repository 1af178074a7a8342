// The pager of the lobby, in which the player changes pages with swipes and tabs.
#include "lobby/lobby_deck_info.h"
#include "tests/lobby/lobby_fixture.h"

using engine::Input, tests::RunFrames;

struct PagerTest : tests::Lobby {
  void SetUp() override {
    Lobby::SetUp();
    Open();
  }
  // Swipes by `distance` pixels, and waits until the pager stands still. The last `flick` pixels are a single movement,
  // from which the pager calculates the speed of the swipe. `flick` has the same sign as `distance`.
  static void Swipe(float distance, float flick) {
    const Vector2 start{540, 1400};
    Input::Press(start);
    RunFrames(1, 0.02f);
    Input::Move(start + Vector2{std::copysign(12.f, distance), 0});  // far enough to begin a drag
    RunFrames(1, 0.02f);
    Input::Move(start + Vector2{distance - flick, 0});
    RunFrames(1, 0.02f);
    if (flick != 0) Input::Move(start + Vector2{distance, 0});
    RunFrames(1, 0.02f);
    Input::Release(start + Vector2{distance, 0});
    RunFrames(200, 0.02f);
  }
  static bool IsMarked(int tab) {
    const auto index = static_cast<size_t>(tab);
    return lobby().checkMark[index]->active() && lobby().tweenGroups[index]->object().active();
  }
};

TEST_F(PagerTest, TheLobbyOpensOnTheHomePage) {
  EXPECT_EQ(lobby().curIndex, PanelHolder::Home);
  EXPECT_FLOAT_EQ(lobby().scrollbar->value(), 0.5f);
  EXPECT_NEAR(lobby().panels[PanelHolder::Home]->Corners()[0].x,
      UI().LobbyUICanvas->object().rectangle()->Corners()[0].x, 0.1f);
  for (int tab = 0; tab < PanelHolder::MenuCount; ++tab) EXPECT_EQ(IsMarked(tab), tab == PanelHolder::Home) << tab;
}

TEST_F(PagerTest, TheHomePageStaysInPlaceWhenTheLobbyOpensOrTheScreenIsResized) {
  const auto measure_largest_offset = [] {
    float largest = 0;
    for (int i = 0; i < 40; ++i) {
      RunFrames(1, 0.02f);
      largest = std::max(largest, std::abs(lobby().scrollRect->position().x - 0.5f));
    }
    return largest;
  };
  // After a battle, the lobby jumps to the home page. Otherwise, it opens the page as if its tab had been pressed.
  for (const BattleZoneType last_battle : {BattleZoneType::None, BattleZoneType::PVP_Matching}) {
    Network().SetPrevBattleZoneType(last_battle);
    SceneChangeManager::Direct_LoadScene(SceneChangeManager::SceneName_Lobby, SceneState::None);
    EXPECT_NEAR(measure_largest_offset(), 0, 1e-4f);
  }
  engine::Device::SetScreen({1440, 1920});
  RunFrames(1, 0.02f);  // until the canvas has the new size
  EXPECT_NEAR(measure_largest_offset(), 0, 1e-4f);
}

TEST_F(PagerTest, ASwipeTurnsThePage) {
  const struct {
    int from;
    float distance, flick;
    int to;
  } cases[] = {
      {2, -900, 0, 3},    // far enough
      {2, -200, 0, 2},    // not far enough, and slow
      {2, -200, -20, 3},  // not far enough, but fast
      {2, 200, 20, 1},    // fast, in the other direction
      {2, -200, -14, 2},  // just too slow
      {0, 200, 20, 0},    // there is no page before the first one
      {3, -200, -20, 4},  // to the last page
      {4, -200, -20, 4},  // there is no page after the last one
  };
  for (const auto& [from, distance, flick, to] : cases) {
    ShowPage(from);
    Swipe(distance, flick);
    EXPECT_EQ(lobby().curIndex, to) << "from " << from << " by " << distance;
    EXPECT_FLOAT_EQ(lobby().scrollbar->value(), 0.25f * static_cast<float>(to));
    EXPECT_TRUE(IsMarked(to));
  }
}

TEST_F(PagerTest, ASwipeClearsTheSelectionInTheDeckEditor) {
  User().InitializeEmoticonData();
  ShowPage(PanelHolder::Deck);
  LobbyDeckInfo& editor = *UI().lobbyDeckInfo;
  editor.ClickEmoticon();
  RunFrames(3);
  editor.OnClickEmoticon(editor.LobbyEmoticonDic.rbegin()->second);
  Swipe(-900, 0);
  EXPECT_EQ(lobby().curIndex, PanelHolder::Home);
  EXPECT_FALSE(editor.CurSelectEmoticon || editor.SelectObj->active());
}

TEST_F(PagerTest, ATabMovesThePagerInHalfASecond) {
  Tap(Part("Tabs/Row/Shop"));
  EXPECT_EQ(lobby().curIndex, PanelHolder::Shop);
  EXPECT_TRUE(lobby().ButtonPanelMoveOn);
  RunFrames(10, 0.02f);
  EXPECT_NEAR(lobby().scrollbar->value(), 0.25f, 0.1f);
  RunFrames(20, 0.02f);
  EXPECT_FALSE(lobby().ButtonPanelMoveOn);
  EXPECT_FLOAT_EQ(lobby().scrollbar->value(), 0);
  EXPECT_TRUE(IsMarked(PanelHolder::Shop) && !IsMarked(PanelHolder::Home));
}

TEST_F(PagerTest, ATabIsMarkedAgainIfThePlayerReturnsWhileItsHighlightDisappears) {
  Tap(Part("Tabs/Row/Events"));
  Tap(Part("Tabs/Row/Home"));
  RunFrames(60, 0.02f);
  EXPECT_TRUE(IsMarked(PanelHolder::Home) && !IsMarked(PanelHolder::Events));
  EXPECT_FLOAT_EQ(lobby().scrollbar->value(), 0.5f);
}

TEST_F(PagerTest, APagerThatWasHiddenWhileItMovedShowsTheNewPage) {
  Tap(Part("Tabs/Row/Events"));
  lobby().SetObjectActive(false);
  RunFrames(1);
  lobby().SetObjectActive(true);
  EXPECT_FALSE(lobby().ButtonPanelMoveOn);
  RunFrames(200, 0.02f);
  EXPECT_FLOAT_EQ(lobby().scrollbar->value(), 0.75f);
}

TEST_F(PagerTest, EachPageFillsTheScreen) {
  for (const Vector2 size : {Vector2{1536, 2048}, Vector2{1080, 2340}}) {
    engine::Device::SetScreen(size);
    RunFrames(20, 0.02f);
    const auto whole = UI().LobbyUICanvas->object().rectangle()->rect();
    EXPECT_NEAR(whole.width / whole.height, size.x / size.y, 0.001f);
    for (const Ref<Rectangle>& page : lobby().panels) {
      EXPECT_FLOAT_EQ(page->rect().width, whole.width);
      EXPECT_FLOAT_EQ(page->rect().height, whole.height);
    }
  }
}
