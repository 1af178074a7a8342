// The lobby: loading, badges, windows that open by themselves, matchmaking, and the menu.
#include "account/apps_flyer_manager.h"
#include "account/card_data_info.h"
#include "account/mastery_info_data.h"
#include "lobby/lobby_character.h"
#include "lobby/lobby_menu.h"
#include "lobby/matching_packets.h"
#include "progression/event_mode_manager.h"
#include "progression/gm_event_manager.h"
#include "protocol/battle_zone_generated.h"
#include "shop/shop_manager.h"
#include "tables/any_table.h"
#include "tests/lobby/lobby_fixture.h"
#include "ui/common_popup.h"
#include "ui/red_dot.h"

using NetworkVeltrane::C2S_Matching_Enter;
using tests::RunFrames, tests::FakeServer;

struct LobbyTest : tests::Lobby {
  // Returns the number on a badge, "*" for a badge without a number, or "" if the badge isn't shown.
  static std::string BadgeText(RedDotType type) {
    for (const Ref<RedDot>& dot : lobby().RedDotList)
      if (dot->type == type && dot->redotImage->enabled())
        return dot->CountValue > 0 ? std::to_string(dot->CountValue) : "*";
    return "";
  }
  // Returns the types of all battles for which the client has requested an opponent.
  static std::vector<BattleZoneType> RequestedMatches(const FakeServer& server) {
    std::vector<BattleZoneType> types;
    for (const auto& packet : server.Received())
      if (packet.Id() == NetworkVeltrane::PacketId<C2S_Matching_Enter>)
        types.push_back(static_cast<BattleZoneType>(packet.Read<C2S_Matching_Enter>()->Type()));
    return types;
  }
};

TEST_F(LobbyTest, TheLobbyIsReadyWhenTheLoadingScreenCloses) {
  UI().LoadingUI_Init();
  SceneChangeManager& scenes = SceneChangeManager::Instance();
  for (const BattleZoneType last_battle : {BattleZoneType::None, BattleZoneType::MirrorMode}) {
    Network().SetPrevBattleZoneType(last_battle);
    const Ref<PanelHolder> old_lobby = UI().LobbyUIPanelHolder;
    scenes.LoadScene(SceneChangeManager::SceneName_Lobby);
    ASSERT_TRUE(WaitUntil([&] { return !scenes.IsLoading(); }, 0.02f));
    EXPECT_FALSE(old_lobby);
    EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
    EXPECT_TRUE(lobby().EnableLobbyProcess);
    EXPECT_EQ(lobby().curIndex, last_battle == BattleZoneType::None ? PanelHolder::Home : PanelHolder::Events);
    EXPECT_EQ(*lobby().NickNameText->text, "필경사");
    EXPECT_EQ(Network().PrevBattleZoneType, BattleZoneType::None);
  }
}

TEST_F(LobbyTest, TheLobbyOpensEvenIfAPartOfItFails) {
  tests::ExpectFault();
  UI().LoadingUI_Init();
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
  ASSERT_TRUE(WaitUntil([&] { return bool(UI().LobbyUIPanelHolder); }, 0.02f));
  lobby().NickNameText->object().Destroy();
  ASSERT_TRUE(WaitUntil([] { return !SceneChangeManager::Instance().IsLoading(); }, 0.02f));
  EXPECT_FALSE(UI().LoadingUI->active());
}

TEST_F(LobbyTest, ASceneRequestedWhileTheLobbyLoadsReplacesTheLobby) {
  UI().LoadingUI_Init();
  SceneChangeManager& scenes = SceneChangeManager::Instance();
  scenes.LoadScene(SceneChangeManager::SceneName_Lobby);
  ASSERT_TRUE(WaitUntil([] { return engine::Scenes::ActiveName() == SceneChangeManager::SceneName_Empty; }, 0.02f));
  scenes.LoadScene(SceneChangeManager::SceneName_Empty);
  ASSERT_TRUE(WaitUntil([&] { return !scenes.IsLoading(); }, 0.02f));
  EXPECT_EQ(engine::Scenes::ActiveName(), SceneChangeManager::SceneName_Empty);
  EXPECT_NE(UI().currentUI, CurrentUIType::Lobby);
}

TEST_F(LobbyTest, NothingBehindTheLoadingScreenReceivesKeysOrFadesOut) {
  UI().LoadingUI_Init();
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
  UI().FadeOutPreviousScreen();
  EXPECT_FALSE(UI().PreviousScreen->shown());
  ASSERT_TRUE(WaitUntil([] { return UI().CurrentSceneFadeOutState == SceneFadeOutState::Play; }, 0.02f));
  engine::Input::KeyDown(engine::Key::Escape);
  engine::Input::KeyUp(engine::Key::Escape);
  ASSERT_TRUE(WaitUntil([] { return !SceneChangeManager::Instance().IsLoading(); }, 0.02f));
  EXPECT_FALSE(CommonPopup::IsOpenOrQueued()) << "Escape must not ask whether to quit";
}

// ---- badges ----

TEST_F(LobbyTest, TheDeckTabShowsOneBadgeAtATime) {
  User().UserMasteryDeckInfoList = MasteryDeckInfoData::NewPresets();
  User().UserMasteryDeckInfoList[0]->MasteryPoint = 3;
  User().InitializeCardData();
  Open();
  const Shared<CardDataInfo> card = User().CardDataDic.begin()->second;
  card->CardCount = 1;
  card->NewCard = true;
  lobby().AddRedDotContentsUpdateInfo(RedDotContentsType::DeckPage);
  RunFrames(30, 0.02f);
  EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Deck_New), "*");
  EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Deck_MasteryPoint), "");
  card->NewCard = false;
  RunFrames(30, 0.02f);
  EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Deck_New), "*");  // not updated, since no change was reported
  lobby().AddRedDotContentsUpdateInfo(RedDotContentsType::DeckPage);
  RunFrames(30, 0.02f);
  EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Deck_New), "");
  EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Deck_MasteryPoint), "3");
}

TEST_F(LobbyTest, BadgesAreRedrawnAtMostTwiceASecond) {
  Open();
  lobby().AddRedDotContentsUpdateInfo(RedDotContentsType::ShopPage);
  // Waits until the badges have been redrawn. After that, they are not redrawn for half a second, which is 5 frames.
  while (lobby().CheckRedDotContentsUpdateInfo(RedDotContentsType::All)) RunFrames(1);
  ShopManager::Instance().ShopNewRedDot = true;
  lobby().AddRedDotContentsUpdateInfo(RedDotContentsType::ShopPage);
  RunFrames(4);
  EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Shop_New), "");
  RunFrames(1);
  EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Shop_New), "*");
  EXPECT_FALSE(lobby().CheckRedDotContentsUpdateInfo(RedDotContentsType::All));

  ShowPage(PanelHolder::Shop);  // removes the shop's badge
  lobby().AddRedDotContentsUpdateInfo(RedDotContentsType::ShopPage);
  RunFrames(6);
  EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Shop_New), "");
  EXPECT_FALSE(ShopManager::Instance().ShopNewRedDot);
}

TEST_F(LobbyTest, OpeningTheShopReplacesTheBadgeForNewOffersByTheOneForFreeOffers) {
  Open();
  ShopManager& shop = ShopManager::Instance();
  shop.BonusShopData = std::make_shared<BonusShopInfoData>();
  shop.BonusShopData->bonusShopList = {{.PossiblePurchase = true, .free = true}};
  shop.ShopNewRedDot = true;
  for (const auto& [page, new_badge, free_badge] :
      {std::tuple(PanelHolder::Home, "*", ""), std::tuple(PanelHolder::Shop, "", "1")}) {
    ShowPage(page);
    lobby().AddRedDotContentsUpdateInfo(RedDotContentsType::ShopPage);
    lobby().RedDotUpdate();
    EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Shop_New), new_badge);
    EXPECT_EQ(BadgeText(RedDotType::LobbyMenu_Shop_Free), free_badge);
  }
}

TEST_F(LobbyTest, TheTextsOfTheLobbyAreInThePlayersLanguage) {
  for (const AnyTable& table : AnyTable::All()) table.clear();
  VeltraneApp::Instance().UseLanguageType = SystemLanguage::English;
  ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
  Open();
  EXPECT_EQ(*HomePart("Battle/Duel/Text").Get<Label>()->text, "Duel");
  EXPECT_EQ(*Part("Tabs/Row/Home/Mark").Get<Label>()->text, "Lobby");
}

// ---- windows that open by themselves ----

TEST_F(LobbyTest, WindowsOpenOneAfterTheOther) {
  Open();
  AppsFlyerManager& links = AppsFlyerManager::Instance();
  links.DeepLinkGotoActionType = AFDeepLinkActionType::GotoShop;
  User().NeedAttendanceCheckReward = true;  // becomes false when the attendance page opens
  User().CurrentGameNewsShowState = GameNewsShowState::NeedAutoShow;
  RunFrames(1, 0.02f);
  EXPECT_EQ(lobby().curIndex, PanelHolder::Shop);
  EXPECT_TRUE(User().NeedAttendanceCheckReward);
  RunFrames(100, 0.02f);
  EXPECT_TRUE(User().NeedAttendanceCheckReward);  // the attendance page waits until the player is back on the home page
  Tap(Part("Tabs/Row/Home"));
  EXPECT_TRUE(User().NeedAttendanceCheckReward);
  while (lobby().ButtonPanelMoveOn) RunFrames(1, 0.02f);
  RunFrames(1, 0.02f);
  EXPECT_FALSE(User().NeedAttendanceCheckReward);
  EXPECT_EQ(User().CurrentGameNewsShowState, GameNewsShowState::NeedAutoShow);
  CommonPopup::ShowCommonPopup("", "question");
  RunFrames(1, 0.02f);
  EXPECT_EQ(User().CurrentGameNewsShowState, GameNewsShowState::NeedAutoShow) << "no news below a question";
  Popups().CloseLastPopup();
  RunFrames(1, 0.02f);
  EXPECT_EQ(User().CurrentGameNewsShowState, GameNewsShowState::NeedAutoShow) << "no news while the question closes";
  RunFrames(30, 0.02f);
  EXPECT_EQ(User().CurrentGameNewsShowState, GameNewsShowState::AutoShowComplete);
}

TEST_F(LobbyTest, NoWindowOpensOverARewardOrDuringMatchmaking) {
  Open();
  UI().SetRewardUI({{2, 10}}, Vector3(), nullptr);
  User().NeedAttendanceCheckReward = true;
  RunFrames(50, 0.02f);
  EXPECT_TRUE(User().NeedAttendanceCheckReward);
  UI().OnEscapeKeyDown();
  lobby().StartMatchingEffect(BattleZoneType::PVP_Matching);
  RunFrames(200, 0.02f);
  EXPECT_TRUE(User().NeedAttendanceCheckReward);
  lobby().StopMatchingEffect(nullptr);
  RunFrames(50, 0.02f);
  EXPECT_FALSE(User().NeedAttendanceCheckReward);
}

TEST_F(LobbyTest, RewardsOfTheLastBattleAreAddedOnce) {
  UI().AddLobbyRewardItem({{1, 100}});
  const int gold = User().m_iGold;
  Open();
  RunFrames(10);
  EXPECT_EQ(User().m_iGold, gold + 100);
  EXPECT_TRUE(UI().LobbyRewardItemList.empty());
}

TEST_F(LobbyTest, TheQuestBadgeAppearsWhenADailyRewardIsReady) {
  const auto time = [](std::int64_t seconds) { return SystemDef::ConvertFromUnixTimestamp(seconds); };
  const auto taken_reward = std::make_shared<DailyRewardInfoData>(/*complete=*/true, /*SlotID=*/0, /*ItemID=*/11,
      /*openTime=*/time(Now - 10), /*NextWaitTime=*/time(Now + 30));
  const auto next_reward = std::make_shared<DailyRewardInfoData>(/*complete=*/false, /*SlotID=*/1, /*ItemID=*/12);
  User().SetUserQuestInfo(9005000, /*need_point=*/1000, {taken_reward, next_reward}, {}, 0, 0, 0, 0,
      /*reset_time=*/Now + 9'000, 0, 0, 0, 0);
  Open();
  RunFrames(20, 1);
  EXPECT_EQ(BadgeText(RedDotType::Quest), "");
  RunFrames(20, 1);
  EXPECT_EQ(BadgeText(RedDotType::Quest), "1");
}

TEST_F(LobbyTest, ABonusForDuelsReplacesTheDuelButton) {
  Open();
  GMEventManager::Instance().AddGMEventInfo(GMEventType::PVP_BonusItem, Now, Now + 7260, 1, 3, 5);
  RunFrames(2, 0.02f);
  EXPECT_TRUE(lobby().PVP_GMEventEffect->active() && !lobby().PVPBtn->active());
  EXPECT_EQ(*lobby().PVP_GMEvent_RewardCount->text, "3/5");
  GMEventManager::Instance().UpdateGMEventModeRewardInfo(GMEventType::PVP_BonusItem, 1);
  RunFrames(11);
  EXPECT_EQ(*lobby().PVP_GMEvent_RewardCount->text, "4/5");
  GMEventManager::Instance().AddGMEventInfo(GMEventType::PVP_BonusItem, Now, Now + 7260, 2, 0, 5);
  RunFrames(11);
  EXPECT_EQ(*lobby().PVP_GMEvent_RewardIcon->sprite, TBL::ITEMDATA_TABLE::FindById(2)->ImagePath) << "the new bonus";
  EXPECT_EQ(*lobby().PVP_GMEvent_Duration->text, "2시간 남음");
  Network().UpdateNowServerTime(Now + 8000);
  RunFrames(1);
  EXPECT_TRUE(!lobby().PVP_GMEventEffect->active() && lobby().PVPBtn->active());
}

// ---- matchmaking ----

TEST_F(LobbyTest, NoSecondMatchIsRequestedBeforeTheServerAnswers) {
  for (int i = 0; i < 3; ++i) AddPack(9001000);  // one slot stays free, so the duel needs no confirmation
  Open();
  const FakeServer server;
  Connect(server);
  Tap(HomePart("Battle/Duel"));
  Tap(HomePart("Battle/Duel"));
  Tap(HomePart("Battle/Friendly"));
  EXPECT_FALSE(Popups().IsAnyOpen())
      << "the popup for friendly battles must not open during the search, since closing it would cancel the duel";
  ASSERT_TRUE(WaitUntil([&] { return !RequestedMatches(server).empty(); }));
  EXPECT_FALSE(Network().CanBeginRequest<C2S_Matching_Enter>());
  Network().EndRequest<C2S_Matching_Enter>();

  // Now the player can request a match again, here from the popup of an event mode.
  constexpr int MirrorModeID = 4;
  const auto mode = std::make_shared<EventModeGameInfo>(MirrorModeID, 0, 0, /*is_show=*/true);
  lobby().ShowRandomDeckModePopup(/*is_shown=*/true, mode);
  RunFrames(20, 0.02f);
  Tap(Part("RandomDeck/Card/Enter"));
  ASSERT_TRUE(WaitUntil([&] { return RequestedMatches(server).size() > 1; }));
  EXPECT_EQ(RequestedMatches(server), (std::vector{BattleZoneType::PVP_Matching, BattleZoneType::MirrorMode}));
  EXPECT_FALSE(lobby().RandomDeckModeUI->active() || lobby().IsRandomDeck_MirrorMode);
}

TEST_F(LobbyTest, DuelMatchmakingOpensOnTheHomePage) {
  Open();
  Tap(Part("Tabs/Row/Shop"));
  lobby().menu->OnClickMenu();
  NetworkVeltrane::PacketHandler::Instance().DoAction(NetworkVeltrane::Build<NetworkVeltrane::S2C_Matching_Enter>(
      0, static_cast<int>(BattleZoneType::PVP_Matching), 5));
  RunFrames(30, 0.05f);
  EXPECT_EQ(lobby().curIndex, PanelHolder::Home);
  EXPECT_TRUE(lobby().IsShowMatchingEffect && !lobby().menu->IsOpen());
}

TEST_F(LobbyTest, ADuelWithFullPackSlotsNeedsAConfirmation) {
  for (int i = 0; i < 4; ++i) AddPack(9001000);
  Open();
  const FakeServer server;
  Connect(server);
  Tap(HomePart("Battle/Duel"));
  EXPECT_NE(Notice(), "");
  CloseNotice();
  RunFrames(20, 0.05f);
  EXPECT_TRUE(Network().CanBeginRequest<C2S_Matching_Enter>());
  Tap(HomePart("Battle/Duel"));
  Popups().PopupList.back()->OnClick_OK();
  ASSERT_TRUE(WaitUntil([&] { return !RequestedMatches(server).empty(); }));
}

TEST_F(LobbyTest, ThePanelsSlideAwayForMatchmakingAndReturn) {
  Open();
  const float top = Part("Top").position->y, tabs = Part("Tabs").position->y;
  static int callback_count;  // how often StopMatchingEffect has called its callback
  callback_count = 0;
  lobby().StopMatchingEffect([] { ++callback_count; });  // without matchmaking, the callback isn't called
  lobby().StartMatchingEffect(BattleZoneType::PVP_Matching);
  EXPECT_TRUE(lobby().IsShowMatchingEffect);
  RunFrames(10, 0.05f);
  EXPECT_FLOAT_EQ(Part("Top").position->y, top + lobby().MoveDistance_Top);
  EXPECT_FLOAT_EQ(Part("Tabs").position->y, tabs - lobby().MoveDistance_Bottom);
  EXPECT_TRUE(UI().lobbyCharacter->isMatching);
  EXPECT_FALSE(lobby().scrollRect->enabled());

  lobby().StopMatchingEffect([] { ++callback_count; });
  RunFrames(2, 0.05f);
  // The panels are still sliding back. The new matchmaking ends this motion at once, so the callback is called.
  lobby().StartMatchingEffect(BattleZoneType::PVP_Matching);
  EXPECT_EQ(callback_count, 1);
  lobby().StopMatchingEffect([] { ++callback_count; });
  RunFrames(10, 0.05f);
  EXPECT_EQ(callback_count, 2);
  EXPECT_FLOAT_EQ(Part("Top").position->y, top);
  EXPECT_FLOAT_EQ(Part("Tabs").position->y, tabs);
  EXPECT_FALSE(UI().lobbyCharacter->isMatching);
  EXPECT_TRUE(lobby().scrollRect->enabled());
}

// ---- the menu and the Escape key ----

TEST_F(LobbyTest, ATouchBesideTheMenuClosesIt) {
  Open();
  const LobbyMenu& menu = *lobby().menu;
  for (int i = 0; i < 2; ++i) Tap(menu.MenuBtn->object());  // a double press must not close the menu again
  EXPECT_TRUE(menu.MenuPopup->active() && !menu.MenuBtn->object().active());
  for (int i = 0; i < 2; ++i) Tap(Part("Top/Gold"));
  EXPECT_FALSE(menu.MenuPopup->active());
  EXPECT_FALSE(Popups().IsAnyOpen()) << "a double press must only close the menu, but not press the button below";
  Tap(menu.MenuBtn->object());
  Tap(Part("MenuList/Ranking"));
  EXPECT_TRUE(menu.MenuPopup->active());  // the menu stays open until the server sends the ranking
}

TEST_F(LobbyTest, EscapeClosesOpenPanelsAndThenAsksWhetherToQuit) {
  Open();
  const auto escape = [] {
    engine::Input::KeyDown(engine::Key::Escape);
    engine::Input::KeyUp(engine::Key::Escape);
    RunFrames(10, 0.05f);
  };
  Tap(lobby().menu->MenuBtn->object());
  escape();
  EXPECT_FALSE(lobby().menu->IsOpen());
  Tap(HomePart("Battle/Modes"));
  EXPECT_TRUE(lobby().ModeUI->active());
  escape();
  EXPECT_FALSE(lobby().ModeUI->active());
  lobby().ShowRandomDeckModePopup(/*is_shown=*/true, nullptr);
  escape();
  EXPECT_FALSE(lobby().RandomDeckModeUI->active());
  EXPECT_EQ(Notice(), "");
  escape();
  EXPECT_NE(Notice(), "");
}
