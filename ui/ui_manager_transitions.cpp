// Transitions between pages, and what happens to the lobby when the scene changes.
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/event_mode_manager.h"
#include "progression/maze.h"
#include "ui/ui_manager.h"

static constexpr float CoverTime = 0.3f;  // seconds that the black cover takes to appear or disappear
static constexpr float DissolveTime = 1;  // seconds
static constexpr float PlainTime = 1.5f;  // seconds that ChangeBehindPicture waits if it shows no picture

void UIManager::UIChange(Action<> at_start, Action<> while_black, Action<> at_end) {
  StartRoutine(ChangeBehindBlack(at_start, while_black, at_end));
}

void UIManager::UIChangeEffect(Action<> change, Action<> at_end, bool play_transition_effect) {
  StartRoutine(ChangeBehindPicture(change, at_end, play_transition_effect));
}

// Guarded catches the exceptions of the callbacks. Otherwise, an exception would leave the screen black.
Routine UIManager::ChangeBehindBlack(Action<> at_start, Action<> while_black, Action<> at_end) {
  isUIChange = true;
  engine::Guarded(at_start);
  co_await proc_TopBlackFade(CoverTime, 0, 1);
  engine::Guarded(while_black);
  co_await proc_TopBlackFade(CoverTime, 1, 0);
  TopBlack->SetObjectActive(false);
  isUIChange = false;  // must come before `at_end`, which can start another transition
  engine::Guarded(at_end);
}

Routine UIManager::ChangeBehindPicture(Action<> change, Action<> at_end, bool play_transition_effect) {
  isUIChange = true;
  if (play_transition_effect) {
    co_await Capture();
  }
  engine::Guarded(change);
  if (play_transition_effect) {
    co_await DissolveImage(DissolveTime, 0, 1);
  } else {
    co_await Seconds{PlainTime};
  }
  isUIChange = false;
  engine::Guarded(at_end);
}

void UIManager::OnLobbyLoadComplete() {
  // SetHolder shows the player's gold and other amounts. It runs before the new rewards are added, so that the lobby
  // shows the old amounts until the rewards fly to their counters.
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->SetHolder();
  AddLobbyRewardsToAccount();
  ReopenBattlePage(Network().PrevBattleZoneType);
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->EnableLobbyProcess = true;
  Network().SetPrevBattleZoneType(BattleZoneType::None);
}

// After a restart of the game, the client doesn't know to which event a resumed battle belongs. This function assumes
// the current event of this type.
static void StoreEnteredEventIfUnknown(EventModeType type) {
  int& entered_event = Network().EnteredEventModeID;
  const auto current_event = EventModeManager::Instance().GetEventModeInfo(type);
  if (entered_event == 0 && current_event) entered_event = current_event->EventMode_ID;
}

static void ShowEventPanel() {
  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder)
    lobby->OnClick(PanelHolder::Events, /*skips_motion=*/true);
}

// Opens the page or the lobby's panel from which the player enters battles of this kind.
void UIManager::ReopenBattlePage(BattleZoneType zone) {
  switch (zone) {
    case BattleZoneType::PVE:
      ReopenPage(CurrentUIType::Maze, {this, [this] { SetMazeUI(/*hides_lobby=*/false); }},
          {this, [this] { MazeUI->SelectFirstSlot(); }});
      break;
    case BattleZoneType::Coop_Friendly:
    case BattleZoneType::Coop_Matching:
      ReopenPage(CurrentUIType::Cooperation, {this, [this] { SetCooperationUI(/*hides_lobby=*/false); }}, nullptr);
      break;
    case BattleZoneType::AIEventMode:
      StoreEnteredEventIfUnknown(EventModeType::AIEventMode);
      ReopenPage(CurrentUIType::AIEventMode,
          {this, [this] { SetAIEventModeUI(Network().EnteredEventModeID, /*hides_lobby=*/false); }},
          {this, ShowEventPanel});
      break;
    case BattleZoneType::DeathMatchMode:
      StoreEnteredEventIfUnknown(EventModeType::DeathMatchMode);
      ReopenPage(CurrentUIType::DeathMatchMode,
          {this, [this] { SetDeathMatchEventModeUI(Network().EnteredEventModeID, /*hides_lobby=*/false); }},
          {this, ShowEventPanel});
      break;
    case BattleZoneType::RandomDeckMode:
    case BattleZoneType::MirrorMode: ShowEventPanel(); break;
    default: break;
  }
}

// Opens a page in front of the lobby, and then hides the lobby. If the page can't be opened, the lobby stays visible.
void UIManager::ReopenPage(CurrentUIType type, Action<> open, Action<> on_opened) {
  const Action<> finish{this, [this, type, on_opened] {
    if (currentUI != type) return;
    on_opened();
    HideLobby();
  }};
  UIChangeEffect(open, finish, /*play_transition_effect=*/false);
}

void UIManager::DeleteLobbyUI() {
  if (LobbyUICanvas) {
    LobbyUICanvas->object().Destroy();
    if (MazeUICanvas) MazeUICanvas->object().Destroy();
    ReleaseUI();
  }
  LobbyUIPanelHolder = nullptr;  // ReleaseUI does this, too, but is not called if the lobby has no canvas
}

void UIManager::ReleaseUI() {
  LobbyUICanvas = MazeUICanvas = MasteryUICanvas = nullptr;
  LobbyUIPanelHolder = nullptr;
  MazeUI = nullptr;
  MasteryUI = nullptr;
  questUI = nullptr;
  questPopup = nullptr;
}
