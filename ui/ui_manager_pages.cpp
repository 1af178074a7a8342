// The functions of UIManager that open pages. A page replaces the previous page. When the page closes, the player
// returns to the lobby. An overlay, in contrast, opens in front of the current page.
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
static constexpr float PlaneDistance = 100;  // distance of a page from the camera, in world units

template <class Page>
void UIManager::SetFrontPage(CurrentUIType type, Ref<Page> page, Ref<Canvas> canvas) {
  if (type != CurrentUIType::Lobby) {
    EndFlights();
    Sounds().PlaySound(OpeningSound);
  }
  currentUI = type;
  NowUICanvas = canvas;
  CurrentPage = page;
  CoveredCanvases.clear();
  // With Mode::Overlay, the page would hide the rewards that fly across the screen.
  if (canvas) canvas->mode = Canvas::Mode::Camera;
}

void UIManager::HideLobby(bool disables_canvas) {
  if (!LobbyUICanvas) return;
  if (disables_canvas) LobbyUICanvas->SetEnabled(false);
  LobbyUICanvas->SetObjectActive(false);
}

// Puts an overlay in front of the current canvas. RemoveOverlay later shows that canvas again.
void UIManager::AddOverlay(Ref<Canvas> overlay, bool hides_covered_canvas) {
  if (NowUICanvas == overlay) return;    // already in front
  PrevUICnavas = NowUICanvas;            // not used at present
  std::erase(CoveredCanvases, overlay);  // `overlay` is not covered any more
  CoveredCanvases.push_back(NowUICanvas);
  if (hides_covered_canvas && NowUICanvas) NowUICanvas->SetEnabled(false);
  NowUICanvas = overlay;
}

// Hides the lobby's panel for choosing a battle. Otherwise, the panel would cover the page that is opening.
static void HideBattleModes(Ref<PanelHolder> lobby) {
  if (lobby && lobby->ModeUI) lobby->ModeUI->SetActive(false);
}

void UIManager::SetLobbyUI() {
  if (LobbyUICanvas) {
    LobbyUICanvas->SetObjectActive(true);
    LobbyUIPanelHolder->UpdateUserInfo();
    LobbyUIPanelHolder->OnClick(LobbyUIPanelHolder->curIndex, /*skips_motion=*/true);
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
  SetFrontPage<PageUI>(CurrentUIType::Lobby, nullptr, LobbyUICanvas);
  // Overlays that opened while the player was leaving another page stay in front of the lobby.
  for (const Ref<Canvas>& canvas : {CardPackOpenCanvas, rewardUICanvas, cardLevelUpUICanvas}) {
    if (!canvas || !canvas->object().active()) continue;
    AddOverlay(canvas);
    // The Escape key closes the last page of pageStack, which must be the overlay.
    const Ref page = canvas->object().Get<PageUI>();
    std::erase(PageUI::pageStack, page);
    PageUI::pageStack.push_back(page);
  }
  LobbyUIPanelHolder->MissionAction();
  RefreshRedDots();
}

void UIManager::SetMazeUI(bool hides_lobby) {
  if (!OpenPage("MazeUI", MazeUI, MazeUICanvas)) return;
  SetFrontPage(CurrentUIType::Maze, MazeUI, MazeUICanvas);
  HideBattleModes(LobbyUIPanelHolder);
  if (hides_lobby) HideLobby();
}

void UIManager::SetClassProgressUI() {
  if (!OpenPage("ClassProgressUI", classProgressUI, ClassProgressUICanvas)) return;
  classProgressUI->InitializeUI();
  HideBattleModes(LobbyUIPanelHolder);
  // This page is not an overlay. AddOverlay is called only because it disables the previous page's canvas.
  AddOverlay(ClassProgressUICanvas, /*hides_covered_canvas=*/true);
  SetFrontPage(CurrentUIType::ClassProgress, classProgressUI, ClassProgressUICanvas);
  HideLobby();
}

void UIManager::SetCooperationUI(bool hides_lobby) {
  const bool existed = bool(CooperationUICanvas);
  if (!OpenPage("CooperationUI", CooperationModeUI, CooperationUICanvas)) return;
  if (existed) CooperationModeUI->RefreshUI(/*process_update_effect=*/false);
  HideBattleModes(LobbyUIPanelHolder);
  SetFrontPage(CurrentUIType::Cooperation, CooperationModeUI, CooperationUICanvas);
  if (hides_lobby) HideLobby();
}

void UIManager::SetAIEventModeUI(int event_mode_id, bool hides_lobby) {
  if (!OpenPage("EventModeUI", LobbyAIEventModeUI, AIEventModeUICanvas)) return;
  LobbyAIEventModeUI->SetEventModeInfo(event_mode_id);
  SetFrontPage(CurrentUIType::AIEventMode, LobbyAIEventModeUI, AIEventModeUICanvas);
  if (hides_lobby) HideLobby();
}

void UIManager::SetDeathMatchEventModeUI(int event_mode_id, bool hides_lobby) {
  if (!OpenPage("DeathMatchModeUI", LobbyDeathMatchEventModeUI, DeathMatchEventModeUICanvas)) return;
  LobbyDeathMatchEventModeUI->SetEventModeInfo(event_mode_id);
  SetFrontPage(CurrentUIType::DeathMatchMode, LobbyDeathMatchEventModeUI, DeathMatchEventModeUICanvas);
  if (hides_lobby) HideLobby();
}

void UIManager::SetMasteryUI() {
  const bool existed = bool(MasteryUICanvas);
  if (!OpenPage("MasteryUI", MasteryUI, MasteryUICanvas)) return;
  // In the tutorial, the page ignores touches until TutorialLobbyUI::EnableAllPages makes all pages touchable again.
  if (!existed && IsTutorial) MasteryUICanvas->touchable = false;
  SetFrontPage(CurrentUIType::Mastery, MasteryUI, MasteryUICanvas);
  MasteryUI->Refresh();
  HideLobby();
  AnalyticsEventManager::Instance().SendAE_LogView("SubActivity", "SoulStone");
}

void UIManager::SetSeasonPassUI() {
  if (!OpenPage("SeasonPassUI", seasonPassUI, seasonPassUICanvas)) return;
  seasonPassUICanvas->planeDistance = PlaneDistance;
  SetFrontPage(CurrentUIType::SeasonPass, seasonPassUI, seasonPassUICanvas);
  seasonPassUI->SetSesonPass();
  HideLobby(/*disables_canvas=*/true);
}

void UIManager::SetBattleRecordUI(const List<Shared<BattleRecordInfoData>>& list) {
  if (!OpenPage("BattleRecordUI", battleRecordUI, battleRecordUIcanvas)) return;
  SetFrontPage(CurrentUIType::BattelRecord, battleRecordUI, battleRecordUIcanvas);
  PrevUICnavas = LobbyUICanvas;  // not used at present
  battleRecordUI->SetBattleRecord(list);
}

void UIManager::SetAvatarInfoUI(Shared<AvatarDataInfo> info) {
  if (!OpenPage("AvatarInfo", avatarUI, avatarInfoUICanvas)) return;
  avatarInfoUICanvas->planeDistance = PlaneDistance;
  SetFrontPage(CurrentUIType::AvatarInfo, avatarUI, avatarInfoUICanvas);
  avatarUI->SetAvatarUI(info);
  HideLobby(/*disables_canvas=*/true);
}

void UIManager::SetRankingUI(bool announces_new_rank_range) {
  if (!OpenPage("RankingUI", rankingUI, rankingUICanvas)) return;
  rankingUICanvas->planeDistance = PlaneDistance;
  SetFrontPage(CurrentUIType::Ranking, rankingUI, rankingUICanvas);
  rankingUI->SetRankingUI(announces_new_rank_range);
  HideLobby(/*disables_canvas=*/true);
  AnalyticsEventManager::Instance().SendAE_LogView("SubActivity", "Ranking");
}

void UIManager::SetGuideMissionUI() {
  if (!OpenPage("GuideMissionUI", guideMissionUI, GuideMissionUICanvas)) return;
  SetFrontPage(CurrentUIType::GuideMission, guideMissionUI, GuideMissionUICanvas);
  guideMissionUI->SetObjectActive(true);
  HideLobby();
}

void UIManager::SetInviteFriendUI() {
  if (!OpenPage("InviteFriendUI", inviteFriendUI, InviteFriendUICanvas)) return;
  SetFrontPage(CurrentUIType::InviteFriend, inviteFriendUI, InviteFriendUICanvas);
  inviteFriendUI->SetObjectActive(true);
  inviteFriendUI->SetInviteFriend();
  HideLobby();
}

bool UIManager::IsCurrentShowAttendanceCheckUI() const { return AttendanceUI && AttendanceUI->IsShow; }
