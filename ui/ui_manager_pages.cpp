// Opens the pages, one of which is in front.
#include "account/analytics_event_manager.h"
#include "account/user_info_manager.h"
#include "battle_view/battle_record_ui.h"
#include "core/sound_manager.h"
#include "lobby/attendance_check_ui.h"
#include "lobby/avatar_ui.h"
#include "lobby/cooperation_ui.h"
#include "lobby/panel_holder.h"
#include "progression/class_progress_ui.h"
#include "progression/death_match_event_mode_ui.h"
#include "progression/event_mode_ui.h"
#include "progression/guide_mission_ui.h"
#include "progression/invite_friend_ui.h"
#include "progression/mastery.h"
#include "progression/maze.h"
#include "progression/ranking_ui.h"
#include "progression/season_pass_ui.h"
#include "ui/page_opener.h"

static constexpr int OpeningSound = 100014;
static constexpr float PlaneDistance = 100;

template <class Page>
void UIManager::SetInFront(CurrentUIType type, Ref<Page> page, Ref<Canvas> canvas) {
  if (type != CurrentUIType::Lobby) {
    EndFlights();
    Sounds().PlaySound(OpeningSound);
  }
  currentUI = type;
  NowUICanvas = canvas;
  CurrentPage = page;
  CoveredCanvases.clear();
  if (canvas) canvas->mode = Canvas::Mode::Camera;  // so that rewards can fly in front of the page
}

void UIManager::HideLobby(bool disable) {
  if (!LobbyUICanvas) return;
  if (disable) LobbyUICanvas->SetEnabled(false);
  LobbyUICanvas->SetObjectActive(false);
}

// Puts a canvas over the current one, which Uncover shows again.
void UIManager::Cover(Ref<Canvas> canvas, bool disable) {
  if (NowUICanvas == canvas) return;  // the overlay is already on top
  PrevUICnavas = NowUICanvas;
  std::erase(CoveredCanvases, canvas);  // the overlay may have been covered itself
  CoveredCanvases.push_back(NowUICanvas);
  if (disable && PrevUICnavas) PrevUICnavas->SetEnabled(false);
  NowUICanvas = canvas;
}

// Hides the lobby's choice of battles, which would lie over the page.
static void HideBattleModes(Ref<PanelHolder> lobby) {
  if (lobby && lobby->ModeUI) lobby->ModeUI->SetActive(false);
}

void UIManager::SetLobbyUI() {
  if (LobbyUICanvas) {
    LobbyUICanvas->SetObjectActive(true);
    LobbyUIPanelHolder->UpdateUserInfo();
    LobbyUIPanelHolder->OnClick(LobbyUIPanelHolder->curIndex, true);
  } else {
    const Ref<SceneObject> created =
        PrefabConstData::IsExistPrefabInfo("LobbyUI") ? PrefabConstData::GetInstancePrefab("LobbyUI") : nullptr;
    if (!created) {
      engine::Log("there is no page LobbyUI yet");
      return;
    }
    created->SetActive(true);
    LobbyUICanvas = created->Get<Canvas>();
    LobbyUICanvas->camera = engine::Camera::Main();
    if (!LobbyUIPanelHolder) LobbyUIPanelHolder = created->GetInChildren<PanelHolder>();
  }
  LobbyUICanvas->SetEnabled(true);
  SetInFront<PageUI>(CurrentUIType::Lobby, nullptr, LobbyUICanvas);
  // Card packs and rewards that opened while the player was leaving a page stay in front.
  for (const Ref<Canvas>& canvas : {CardPackOpenCanvas, rewardUICanvas})
    if (canvas && canvas->object().active()) Cover(canvas);
  LobbyUIPanelHolder->MissionAction();
  RefreshRedDots();
}

void UIManager::SetMazeUI(bool DisableLobbyUICanvas) {
  if (!Open("MazeUI", MazeUI, MazeUICanvas)) return;
  SetInFront(CurrentUIType::Maze, MazeUI, MazeUICanvas);
  HideBattleModes(LobbyUIPanelHolder);
  if (DisableLobbyUICanvas) HideLobby();
}

void UIManager::SetClassProgressUI() {
  if (!Open("ClassProgressUI", classProgressUI, ClassProgressUICanvas)) return;
  classProgressUI->InitializeUI();
  HideBattleModes(LobbyUIPanelHolder);
  Cover(ClassProgressUICanvas, true);
  SetInFront(CurrentUIType::ClassProgress, classProgressUI, ClassProgressUICanvas);
  HideLobby();
}

void UIManager::SetCooperationUI(bool DisableLobbyUICanvas) {
  const bool existed = bool(CooperationUICanvas);
  if (!Open("CooperationUI", CooperationModeUI, CooperationUICanvas)) return;
  if (existed) CooperationModeUI->RefreshUI(false);
  HideBattleModes(LobbyUIPanelHolder);
  SetInFront(CurrentUIType::Cooperation, CooperationModeUI, CooperationUICanvas);
  if (DisableLobbyUICanvas) HideLobby();
}

void UIManager::SetAIEventModeUI(int EventModeID, bool DisableLobbyUICanvas) {
  if (!Open("EventModeUI", LobbyAIEventModeUI, AIEventModeUICanvas)) return;
  LobbyAIEventModeUI->SetEventModeInfo(EventModeID);
  SetInFront(CurrentUIType::AIEventMode, LobbyAIEventModeUI, AIEventModeUICanvas);
  if (DisableLobbyUICanvas) HideLobby();
}

void UIManager::SetDeathMatchEventModeUI(int EventModeID, bool DisableLobbyUICanvas) {
  if (!Open("DeathMatchModeUI", LobbyDeathMatchEventModeUI, DeathMatchEventModeUICanvas)) return;
  LobbyDeathMatchEventModeUI->SetEventModeInfo(EventModeID);
  SetInFront(CurrentUIType::DeathMatchMode, LobbyDeathMatchEventModeUI, DeathMatchEventModeUICanvas);
  if (DisableLobbyUICanvas) HideLobby();
}

void UIManager::SetMasteryUI() {
  const bool existed = bool(MasteryUICanvas);
  if (!Open("MasteryUI", MasteryUI, MasteryUICanvas)) return;
  if (!existed && IsTutorial) MasteryUICanvas->touchable = false;
  SetInFront(CurrentUIType::Mastery, MasteryUI, MasteryUICanvas);
  MasteryUI->Refresh();
  HideLobby();
  AnalyticsEventManager::Instance().SendAE_LogView("SubActivity", "SoulStone");
}

void UIManager::SetSeasonPassUI() {
  if (!Open("SeasonPassUI", seasonPassUI, seasonPassUICanvas)) return;
  seasonPassUICanvas->planeDistance = PlaneDistance;
  SetInFront(CurrentUIType::SeasonPass, seasonPassUI, seasonPassUICanvas);
  seasonPassUI->SetSesonPass();
  HideLobby(true);
}

void UIManager::SetBattleRecordUI(const List<Shared<BattleRecordInfoData>>& list) {
  if (!Open("BattleRecordUI", battleRecordUI, battleRecordUIcanvas)) return;
  SetInFront(CurrentUIType::BattelRecord, battleRecordUI, battleRecordUIcanvas);
  PrevUICnavas = LobbyUICanvas;
  battleRecordUI->SetBattleRecord(list);
}

void UIManager::SetAvatarInfoUI(Shared<AvatarDataInfo> info) {
  if (!Open("AvatarInfo", avatarUI, avatarInfoUICanvas)) return;
  avatarInfoUICanvas->planeDistance = PlaneDistance;
  SetInFront(CurrentUIType::AvatarInfo, avatarUI, avatarInfoUICanvas);
  avatarUI->SetAvatarUI(info);
  HideLobby(true);
}

void UIManager::SetRankingUI(bool ShowAction) {
  if (!Open("RankingUI", rankingUI, rankingUICanvas)) return;
  rankingUICanvas->planeDistance = PlaneDistance;
  SetInFront(CurrentUIType::Ranking, rankingUI, rankingUICanvas);
  rankingUI->SetRankingUI(ShowAction);
  HideLobby(true);
  AnalyticsEventManager::Instance().SendAE_LogView("SubActivity", "Ranking");
}

void UIManager::SetGuideMissionUI() {
  if (!Open("GuideMissionUI", guideMissionUI, GuideMissionUICanvas)) return;
  SetInFront(CurrentUIType::GuideMission, guideMissionUI, GuideMissionUICanvas);
  guideMissionUI->SetObjectActive(true);
  HideLobby();
}

void UIManager::SetInviteFriendUI() {
  if (!Open("InviteFriendUI", inviteFriendUI, InviteFriendUICanvas)) return;
  SetInFront(CurrentUIType::InviteFriend, inviteFriendUI, InviteFriendUICanvas);
  inviteFriendUI->SetObjectActive(true);
  inviteFriendUI->SetInviteFriend();
  HideLobby();
}

bool UIManager::IsCurrentShowAttendanceCheckUI() const { return AttendanceUI && AttendanceUI->IsShow; }
