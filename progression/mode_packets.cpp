// Messages about event modes, the maze and co-op. For the battles themselves, see battle_view/.
#include "progression/mode_packets.h"

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "lobby/cooperation_ui.h"
#include "net/request.h"
#include "progression/event_mode_manager.h"
#include "progression/event_mode_ui.h"
#include "progression/gm_event_manager.h"
#include "progression/maze.h"
#include "protocol/event_mode_generated.h"
#include "ui/reward_show.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

void SendAIEventModeGetReward(int level_id) { SendUnlessPending<C2S_User_AIEventMode_GetReward>(level_id); }
void SendMazeThemeChange() { SendUnlessPending<C2S_User_MazeTheme_Change>(User().MazeThemeID); }
// This request must not get lost, since the player has watched an advert for it.
void SendMazeThemeChangeCountCharge() {
  if (Network().TryBeginRequest<C2S_User_MazeTheme_CountCharge>()) SendReliably<C2S_User_MazeTheme_CountCharge>(0);
}
void SendMazeMonsterKill() { Send<C2S_User_MazeMonster_Kill>(0); }
void SendRequestCoopReward() { SendUnlessPending<C2S_User_Coop_Reward_Update>(0); }

// ---- messages from the server ----

namespace {

void OnRecvGMEventInfoUpdate(const S2C_User_GMEvent_Update& notice) {
  for (const GMEventInfo* event : notice.StGMEventInfoList()) GMEventManager::Instance().AddGMEventInfo(*event);
}

Ref<EventModeUI> VisibleAIEventPage() {
  return UI().currentUI == CurrentUIType::AIEventMode ? UI().LobbyAIEventModeUI : nullptr;
}

void OnRecvEventModeUpdate(const S2C_User_EventMode_Update& notice) {
  const auto info = notice.StEventModeInfo();
  if (!info) return;
  EventModeManager::Instance().UpdateEventModeInfo(notice.NEventModeID(), *info);
  if (const auto page = VisibleAIEventPage()) page->RefreshUI();
}

void OnRecvAIEventModeGetReward(const S2C_User_AIEventMode_GetReward& answer) {
  Network().EndRequest<C2S_User_AIEventMode_GetReward>();
  if (answer.NResult() != 0) return;
  const auto info = answer.StEventModeInfo();
  if (const auto level = info ? TBL::EVENTMODEAIDATA_TABLE::FindById(info->NID()) : nullptr)
    EventModeManager::Instance().UpdateEventModeInfo(level->EventData_ID, *info);
  const Reward reward = AddRewardToAccount(answer);
  ShowReward(reward, UI().LobbyAIEventModeUI ? UI().LobbyAIEventModeUI->GetRewardStartPosition() : Vector3());
  if (const auto page = VisibleAIEventPage()) page->RefreshUI();
}

Ref<Maze> VisibleMaze() {
  return UI().currentUI == CurrentUIType::Maze && UI().MazeUI && UI().MazeUI->shown() ? UI().MazeUI : nullptr;
}

void OnRecvUserMazeThemeChange(const S2C_User_MazeTheme_Change& answer) {
  Network().EndRequest<C2S_User_MazeTheme_Change>();
  if (answer.NResult() != 0) return;
  User().MazeThemeID = answer.NThemeID();
  User().MazeThemeChangeRemainCount = answer.NChangeCount();
  if (const Ref<Maze> page = VisibleMaze()) page->RecvMazeThemeChange(answer.NThemeID(), answer.NAutoUpdate() == 1);
}

void OnRecvUserMazeThemeChangeCharge(const S2C_User_MazeTheme_CountCharge& answer) {
  Network().EndRequest<C2S_User_MazeTheme_CountCharge>();
  if (answer.NResult() != 0) return;
  User().MazeThemeChangeRemainCount = answer.NChangeCount();
  User().MazeThemeChangeChargeRemainCount = answer.NChargeRemain();
  User().MazeThemeChangeChargeMaxCount = answer.NChargeMax();
  if (const Ref<Maze> page = VisibleMaze()) page->RefreshThemeChangeInfo();
}

void OnRecvUserCoopRewardUpdate(const S2C_User_Coop_Reward_Update& answer) {
  Network().EndRequest<C2S_User_Coop_Reward_Update>();
  if (answer.NResult() != 0) return;
  User().CurrentTotalCooperationClearedRound = answer.NChangedClearCount();
  OpenPack(VeltraneApp::Instance().GetGameConstantDataIntValue("CoopClearRoundRewardID"), ContentsOf(answer));
  if (UI().CooperationModeUI && UI().CooperationModeUI->shown())
    UI().CooperationModeUI->RefreshUI(/*process_update_effect=*/false);
}

}  // namespace

void PacketHandler::AddModeHandlers() {
  AddAction(OnRecvGMEventInfoUpdate, OnRecvEventModeUpdate, OnRecvAIEventModeGetReward, OnRecvUserMazeThemeChange,
      OnRecvUserMazeThemeChangeCharge, OnRecvUserCoopRewardUpdate);
}

}  // namespace NetworkVeltrane
