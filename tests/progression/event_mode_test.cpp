// Tests of the events that the lobby's event page lists, and of the bonuses that the operators switch on for some time.
// In an AI event, the player fights against a series of computer opponents.
#include "progression/event_mode_panel.h"
#include "progression/event_mode_ui.h"
#include "progression/event_mode_widgets.h"
#include "progression/gm_event_manager.h"
#include "protocol/event_mode_generated.h"
#include "tests/lobby/screens.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_lobby_ui.h"
#include "ui/item_icon.h"
#include "ui/ticker.h"

using namespace NetworkVeltrane;

namespace {

constexpr int AIEvent = 1, DeathMatch = 2, RandomDeck = 3, Mirror = 4;
constexpr int AIEventTicketID = 208, RandomDeckTicketID = 209, MirrorTicketID = 211;
constexpr int FirstLevelID = 1001;
constexpr size_t LevelCount = 10;

struct EventModeTest : tests::Screens {
  static EventModeManager& modes() { return EventModeManager::Instance(); }
  static EventModePanel& panel() { return *UI().LobbyEventModePanel; }
  static EventModeUI& ai_event_page() { return *UI().LobbyAIEventModeUI; }

  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    User().AddUserTicketItemInfo(AIEventTicketID, 2, 3, 0);
    modes().Initialize();
  }
  static void Announce(int mode, int starts_in, int duration, const std::vector<Record<EventModeInfo>>& infos = {}) {
    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(Record<EventModePack>({.NID = mode,
        .NOnOff = 1,
        .TStart = Now + starts_in,
        .TEnd = Now + starts_in + duration,
        .StEventModeInfoList = infos})(builder));
    modes().AddEventModeInfo(*flatbuffers::GetRoot<EventModePack>(builder.GetBufferPointer()));
  }
  // The states of an AI event's levels: 0 not cleared, 1 cleared, 2 cleared and its reward taken.
  static std::vector<Record<EventModeInfo>> LevelStates(const std::vector<int>& states) {
    std::vector<Record<EventModeInfo>> infos;
    for (int level = FirstLevelID; const int state : states) infos.emplace_back(level++, state, 1, 1);
    return infos;
  }
  void EnterAIEvent() {
    Open();
    lobby().OnClick(PanelHolder::Events, /*skips_motion=*/true);
    Run(0.2f);
    Tap(panel().GetEventModeItem(AIEvent)->object());
    Run(3);
  }
};

TEST_F(EventModeTest, TheCurrentLevelIsTheFirstOneNotCleared) {
  const struct {
    std::vector<int> states;
    int index;
    bool all_cleared;
  } cases[] = {{{}, 0, false}, {{0, 0}, 0, false}, {{2, 1, 0, 0}, 2, false}, {{2, 2, 1}, 2, true}};
  for (const auto& [states, index, all_cleared] : cases) {
    modes().Initialize();
    Announce(AIEvent, 0, 60, LevelStates(states));
    const EventModeGameInfo& mode = *modes().GetEventModeInfo(AIEvent);
    EXPECT_EQ(mode.GetCurrentAIEventModeLevelIndex(), index);
    EXPECT_EQ(mode.GetAIEventModeLevelID(index), FirstLevelID + index);
    EXPECT_EQ(mode.IsAllClearAIEventModeLevel(), all_cleared);
  }
}

TEST_F(EventModeTest, EventsAreSortedAndUpdatesSetTheirProgress) {
  constexpr int Unknown = 99;
  // `value` is the number of wins in a death match, and the id of the next reward in a mirror event.
  for (const int mode : {Unknown, Mirror, DeathMatch, AIEvent})
    Announce(mode, 0, 60, {Record<EventModeInfo>({.NID = FirstLevelID, .NGetClass = 1, .NRewardID = 7})});
  Announce(DeathMatch, 0, 60, {Record<EventModeInfo>(0, 0, 0, 99)});  // ignored, since this event is already known
  modes().SortEventModeInfo();
  EXPECT_EQ(modes().EventModeInfos[0]->EventMode_ID, AIEvent);
  EXPECT_EQ(modes().EventModeInfos.back()->EventMode_ID, Unknown);
  EXPECT_EQ(modes().GetEventModeInfo(DeathMatch)->DeathMatchWinCount, 7);
  EXPECT_EQ(modes().GetEventModeInfo(Mirror)->RandomDeckEventModeRewardID, 7);
  for (const int mode : {AIEvent, DeathMatch, Mirror, Unknown})
    Receive<S2C_User_EventMode_Update>(
        mode, Record<EventModeInfo>({.NID = FirstLevelID, .NGetReward = 1, .NGetClass = 2, .NRewardID = 4}));
  Receive<S2C_User_EventMode_Update>(DeathMatch, nullptr);
  EXPECT_EQ(modes().GetEventModeInfo(AIEvent)->GetAIEventModeRewardInfo(FirstLevelID)->GetReward, 1);
  EXPECT_EQ(modes().GetEventModeInfo(DeathMatch)->DeathMatchWinCount, 4);
  EXPECT_EQ(modes().GetEventModeInfo(Mirror)->RandomDeckEventModeRewardID, 4);
}

TEST_F(EventModeTest, AnOperatorsEventRunsFromItsStartToItsEndTime) {
  const auto event = [](GMEventType type, int starts_in, int ends_in, int received_items) {
    return Record<GMEventInfo>({.EType = type,
        .TStart = Now + starts_in,
        .TEnd = Now + ends_in,
        .NItemID = 1,
        .NItemGetMax = 5,
        .NItemGetCount = received_items});
  };
  const auto is_running = [] { return GMEventManager::Instance().IsEnableGMEventMode(GMEventType::PVP_BonusItem); };
  Receive<S2C_User_GMEvent_Update>(std::vector{event(GMEventType::None, 0, 9, 0)});
  EXPECT_FALSE(is_running());
  // The last event in this message ends in the current second, which still belongs to the event.
  Receive<S2C_User_GMEvent_Update>(
      std::vector{event(GMEventType::PVP_BonusItem, -9, -1, 0), event(GMEventType::PVP_BonusItem, 0, 0, 3)});
  ASSERT_TRUE(is_running());
  GMEventManager::Instance().UpdateGMEventModeRewardInfo(GMEventType::PVP_BonusItem, 4);
  const auto info = GMEventManager::Instance().GetGMEventModeInfo(GMEventType::PVP_BonusItem);
  EXPECT_EQ(info->GetRewardCountInfo(), "7/5");
  Run(1.1f);
  EXPECT_FALSE(is_running());
}

TEST_F(EventModeTest, TheLobbyPageShowsTheStartAndEndOfAnEvent) {
  Network().UpdateNowServerTime(0);
  Announce(AIEvent, 90, 60);
  Announce(DeathMatch, 26 * 3600, 60);
  Open();
  EXPECT_FALSE(panel().CommingSoonImage->active());
  const EventModeItem& tile = *panel().GetEventModeItem(AIEvent);
  EXPECT_EQ(*tile.RemainTimeText->text, "") << "the server's time is not known";
  Network().UpdateNowServerTime(Now);
  tests::RunFrames(1, 0);
  EXPECT_EQ(*tile.RemainTimeText->text, "1분 30초 후 시작");
  EXPECT_EQ(*panel().GetEventModeItem(DeathMatch)->RemainTimeText->text, "1일 2시간 후 시작");
  EXPECT_EQ(*tile.CountText->text, "도전 횟수 2/3");
  EXPECT_EQ(*panel().GetEventModeItem(DeathMatch)->CountText->text, "무제한");
  EXPECT_FALSE(tile.EnablePlayEventMode());
  Run(91);
  EXPECT_EQ(*tile.RemainTimeText->text, "종료까지 58초");
  EXPECT_TRUE(tile.EnablePlayEventMode());
  Run(61);
  EXPECT_EQ(*tile.RemainTimeText->text, "이벤트 종료");
  EXPECT_FALSE(tile.EnablePlayEventMode());
}

TEST_F(EventModeTest, ARandomDeckEventNeedsATicket) {
  Announce(RandomDeck, 0, 60, {Record<EventModeInfo>(0, 0, 0, 3)});
  User().AddUserTicketItemInfo(RandomDeckTicketID, 0, 3, 0);
  Open();
  const EventModeItem& tile = *panel().GetEventModeItem(RandomDeck);
  EXPECT_EQ(*tile.RewardItemCountText->text, "30");
  tile.EnterBtn->Click();
  EXPECT_FALSE(lobby().RandomDeckModeUI->active());
  User().UpdateUserTicketItemCount(RandomDeckTicketID, 1);
  tile.EnterBtn->Click();
  EXPECT_TRUE(lobby().RandomDeckModeUI->active());
}

TEST_F(EventModeTest, TheGuideDoesNotCoverAnEventThatThePlayerHasOpened) {
  Announce(RandomDeck, 0, 60);
  User().AddUserTicketItemInfo(RandomDeckTicketID, 1, 3, 0);
  Open();
  User().tutorialStep &= ~static_cast<int>(TutorialID::EventModeUIComplete);
  const Ref<TutorialLobbyUI>& guide = TutorialAgent::Instance().tutorialLobbyUI;
  lobby().OnClick(PanelHolder::Events);
  panel().GetEventModeItem(RandomDeck)->EnterBtn->Click();
  Run(2);
  EXPECT_FALSE(guide);
  UI().OnEscapeKeyDown();
  lobby().OnClick(PanelHolder::Home);
  Run(2);
  lobby().OnClick(PanelHolder::Events);
  Run(2);
  EXPECT_TRUE(guide);
}

// The event's tile opens a popup with a button that starts the search for an opponent. The tile and the button work
// only during the event.
TEST_F(EventModeTest, AMirrorEventCanOnlyBeOpenedWhileItRuns) {
  Announce(Mirror, 60, 60);
  User().AddUserTicketItemInfo(MirrorTicketID, 1, 3, 0);
  Open();
  const Button& enter_button = *panel().GetEventModeItem(Mirror)->EnterBtn;
  EXPECT_FALSE(enter_button.interactable);
  Run(62);
  ASSERT_TRUE(enter_button.interactable);
  panel().GetEventModeItem(Mirror)->OnClickEventMode();
  EXPECT_TRUE(lobby().RandomDeckModeUI->active());
  Run(62);
  EXPECT_FALSE(enter_button.interactable);
  lobby().OnClickRandomDeckBattleEnter();
  EXPECT_TRUE(std::ranges::any_of(Popups().TickerList, [](const Ref<Ticker>& ticker) {
    return ticker->object().active() && *ticker->text->text == TBL::Text("EventMode_End");
  })) << "the player must be told that the event is over";
}

TEST_F(EventModeTest, WithoutEventsThePageShowsANotice) {
  Open();
  EXPECT_TRUE(panel().CommingSoonImage->active());
  EXPECT_EQ(panel().GetEventModeItemPosition(EventModeType::RandomDeckMode), Vector3());
}

TEST_F(EventModeTest, TheNextOpponentIsShownAndARewardIsRequestedOnce) {
  tests::FakeServer server;
  Connect(server);
  Announce(AIEvent, 0, 3600, LevelStates({2, 1, 0, 0, 0, 0, 0, 0, 0, 0}));
  EnterAIEvent();
  ASSERT_EQ(UI().currentUI, CurrentUIType::AIEventMode);
  EXPECT_EQ(ai_event_page().CurrentLevelID, FirstLevelID + 2);
  EXPECT_EQ(ai_event_page().DeckCardList.size(), 8u);
  const auto& rewards = ai_event_page().RewardItemList;
  ASSERT_EQ(rewards.size(), LevelCount);
  EXPECT_TRUE(rewards[0]->ReceivedItemIcon->object().active() && rewards[0]->GaugeFillImage->active());
  EXPECT_TRUE(rewards[1]->ActiveItemIcon->object().active());
  EXPECT_TRUE(rewards[2]->InertItemIcon->object().active() && rewards[2]->OnImage->active());
  EXPECT_FALSE(ai_event_page().EnterBattleOff->active());

  Tap(rewards[1]->ActiveItemIcon->object());
  Tap(rewards[1]->ActiveItemIcon->object());
  EXPECT_EQ(ReceivedRequests<C2S_User_AIEventMode_GetReward>(server).size(), 1u);
  const int gold = User().m_iGold;
  Receive<S2C_User_AIEventMode_GetReward>({.StEventModeInfo = Record<EventModeInfo>(FirstLevelID + 1, 2, 1, 1),
      .ChangedItemInfoList = std::vector{Record<ItemInfo>(1, 300)}});
  EXPECT_EQ(User().m_iGold, gold + 300);
  EXPECT_TRUE(rewards[1]->ReceivedItemIcon->object().active());
}

TEST_F(EventModeTest, AfterAResumedBattleThePageOfItsEventOpens) {
  Announce(AIEvent, -5, 60, LevelStates({2, 0}));
  Open();
  Network().EnteredEventModeID = 0;  // the client no longer knows the event, since the game was restarted
  Network().PrevBattleZoneType = BattleZoneType::AIEventMode;
  UI().OnLobbyLoadComplete();
  Run(3);
  ASSERT_EQ(UI().currentUI, CurrentUIType::AIEventMode);
  EXPECT_EQ(ai_event_page().CurrentLevelID, FirstLevelID + 1);
}

TEST_F(EventModeTest, TheRewardForTheNextOpponentIsCentred) {
  Announce(AIEvent, 0, 3600, LevelStates({2, 2, 2, 2, 2, 2, 0, 0, 0, 0}));
  EnterAIEvent();
  const engine::Rect row = ai_event_page().RewardScrollRect->object().rectangle()->rect();
  const Vector3 next = engine::WorldPosition(ai_event_page().RewardItemList[6]->object());
  EXPECT_NEAR(engine::LocalPoint(ai_event_page().RewardScrollRect->object(), next).x, row.x + row.width / 2, 1);
}

TEST_F(EventModeTest, ABattleNeedsATicketAndARunningEvent) {
  Announce(AIEvent, 0, 20, LevelStates({0}));
  EnterAIEvent();
  EXPECT_FALSE(ai_event_page().EnterBattleOff->active());
  User().UpdateUserTicketItemCount(AIEventTicketID, 0);
  Run(0.1f);
  EXPECT_TRUE(ai_event_page().EnterBattleOff->active());
  User().UpdateUserTicketItemCount(AIEventTicketID, 1);
  Run(0.1f);
  EXPECT_FALSE(ai_event_page().EnterBattleOff->active());
  Run(20);
  EXPECT_TRUE(ai_event_page().EnterBattleOff->active()) << "the event ended";
}

TEST_F(EventModeTest, TheDeckButtonOpensTheDeckPage) {
  Announce(AIEvent, 0, 20, LevelStates({0}));
  EnterAIEvent();
  ai_event_page().OnClickDeckChange();
  Run(3);
  EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
  EXPECT_EQ(lobby().curIndex, PanelHolder::Deck);
}

}  // namespace
