// Transitions between pages, and what happens to the lobby when the scene changes.
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/event_mode_manager.h"
#include "progression/maze.h"
#include "ui/ui_manager.h"

static constexpr float CoverTime = 0.3f;  // seconds
static constexpr float DissolveTime = 1;  // seconds
static constexpr float PlainTime = 1.5f;  // seconds from `change` to `at_end` if no picture dissolves

void UIManager::UIChange(Action<> at_start, Action<> while_black, Action<> at_end) {
  StartRoutine(ChangeBehindBlack(at_start, while_black, at_end));
}

void UIManager::UIChangeEffect(Action<> change, Action<> at_end, bool PlayTransitionEffect) {
  StartRoutine(ChangeBehindPicture(change, at_end, PlayTransitionEffect));
}

// The actions are guarded: an exception must not leave the black cover on the screen, nor isUIChange set, which
// disables the Escape key. `at_end` runs after isUIChange was reset, so that it can start another transition.
Routine UIManager::ChangeBehindBlack(Action<> at_start, Action<> while_black, Action<> at_end) {
  isUIChange = true;
  engine::Guarded(at_start);
  co_await proc_TopBlackFade(CoverTime, 0, 1);
  engine::Guarded(while_black);
  co_await proc_TopBlackFade(CoverTime, 1, 0);
  TopBlack->SetObjectActive(false);
  isUIChange = false;
  engine::Guarded(at_end);
}

Routine UIManager::ChangeBehindPicture(Action<> change, Action<> at_end, bool PlayTransitionEffect) {
  isUIChange = true;
  if (PlayTransitionEffect) {
    co_await Capture();
  }
  engine::Guarded(change);
  if (PlayTransitionEffect) {
    co_await DissolveImage(DissolveTime, 0, 1);
  } else {
    co_await Seconds{PlainTime};
  }
  isUIChange = false;
  engine::Guarded(at_end);
}

// The event from which the last battle was entered. If the player restarted the game and resumed the battle, no event
// is recorded. Then the current event of this type is recorded and returned.
static int EnteredEvent(EventModeType type) {
  int& entered = Network().EnteredEventModeID;
  if (const auto event = EventModeManager::Instance().GetEventModeInfo(type); entered == 0 && event)
    entered = event->EventMode_ID;
  return entered;
}

void UIManager::OnLobbyLoadComplete() {
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->SetHolder();
  // The lobby stays visible if the page can't be opened.
  const auto go_back = [this](Action<> open, CurrentUIType page, Action<> after_opening) {
    const Action<> opened{this, [this, page, after_opening] {
      if (currentUI != page) return;
      after_opening();
      HideLobby();
    }};
    UIChangeEffect(open, opened, false);
  };
  const auto show_events = [this] {
    if (LobbyUIPanelHolder) LobbyUIPanelHolder->OnClick(PanelHolder::Events, true);
  };
  switch (Network().PrevBattleZoneType) {
    case BattleZoneType::PVE:
      go_back({this, [this] { SetMazeUI(false); }}, CurrentUIType::Maze, {this, [this] { MazeUI->SelectFirstSlot(); }});
      break;
    case BattleZoneType::Coop_Friendly:
    case BattleZoneType::Coop_Matching:
      go_back({this, [this] { SetCooperationUI(false); }}, CurrentUIType::Cooperation, nullptr);
      break;
    case BattleZoneType::AIEventMode:
      go_back({this, [this] { SetAIEventModeUI(EnteredEvent(EventModeType::AIEventMode), false); }},
          CurrentUIType::AIEventMode, {this, show_events});
      break;
    case BattleZoneType::DeathMatchMode:
      go_back({this, [this] { SetDeathMatchEventModeUI(EnteredEvent(EventModeType::DeathMatchMode), false); }},
          CurrentUIType::DeathMatchMode, {this, show_events});
      break;
    case BattleZoneType::RandomDeckMode:
    case BattleZoneType::MirrorMode: show_events(); break;
    default: break;
  }
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->EnableLobbyProcess = true;
  Network().SetPrevBattleZoneType(BattleZoneType::None);
}

void UIManager::DeleteLobbyUI() {
  if (LobbyUICanvas) {
    LobbyUICanvas->object().Destroy();
    if (MazeUICanvas) MazeUICanvas->object().Destroy();
    ReleaseUI();
  }
  LobbyUIPanelHolder = nullptr;
}

void UIManager::ReleaseUI() {
  LobbyUICanvas = MazeUICanvas = MasteryUICanvas = nullptr;
  LobbyUIPanelHolder = nullptr;
  MazeUI = nullptr;
  MasteryUI = nullptr;
  questUI = nullptr;
  questPopup = nullptr;
}
