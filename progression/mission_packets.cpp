// Messages about guide missions, which lead new players through the game's features.
#include "progression/mission_packets.h"

#include "account/sub_mission_info.h"
#include "account/user_info_manager.h"
#include "lobby/panel_holder.h"
#include "net/request.h"
#include "progression/guide_mission_ui.h"
#include "progression/mission_popups.h"
#include "protocol/progression_generated.h"
#include "tables/mission_tables.h"
#include "ui/item_icon.h"
#include "ui/popup_manager.h"
#include "ui/reward_show.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

void SendSubMissionReward(int sub_mission_id) {
  SendUnlessPendingFor<C2S_User_SubMissionReward_Get>(/*key=*/sub_mission_id, sub_mission_id);
}
void SendMissionReward() { SendUnlessPending<C2S_User_MissionReward_Get>(User().MissionID); }

// ---- messages from the server ----

namespace {

Ref<GuideMissionUI> VisiblePage() {
  return UI().currentUI == CurrentUIType::GuideMission ? UI().guideMissionUI : nullptr;
}

Shared<SubMissionInfo> UpdateStep(const UserSubMissionInfo& record) {
  auto& steps = User().subMissionList;
  auto step = First(steps, &SubMissionInfo::subMissionID, record.NSubMissionID());
  if (!step) {
    step = steps.emplace_back(std::make_shared<SubMissionInfo>(record.NSubMissionID()));
    const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(step->subMissionID);
    step->MaxCount = row ? TBL::MissionGoal(*row) : 1;
  }
  step->completeCount = record.NCompleteCount();
  step->isGetReward = record.NReward() != 0;
  step->CheckComplete();
  return step;
}

void OnRecvSubMissionUpdate(const S2C_User_SubMission_Update& notice) {
  const bool is_same_mission = User().MissionID == notice.NMissionID();
  User().MissionChapterID = notice.NChapterID();
  User().MissionID = notice.NMissionID();
  const auto records = notice.StUserSubMissionInfoList();
  for (const UserSubMissionInfo* record : records) User().ActiveSubMission = UpdateStep(*record);
  // Usually, the server sends only the current step of the mission. If it sends several steps, the last one is new.
  const bool has_new_step = records.size() > 1;
  if (has_new_step) {
    User().ActiveSubMission->isEffect = true;
    User().MissionSlotAction = true;  // the mission page will highlight the new step
  }
  // A new step only comes when the player has completed the step before it.
  const bool has_completed_step = has_new_step || (records.size() == 1 && User().ActiveSubMission->isComplete);
  if (has_completed_step) User().MissionAction = true;  // the lobby will announce the completed step

  if (const auto page = VisiblePage()) page->OnMissionUpdate(is_same_mission);
  if (UI().currentUI != CurrentUIType::Lobby || !UI().LobbyUIPanelHolder) return;
  UI().LobbyUIPanelHolder->UpdateLobbyGuideMissionIcon();
  RefreshDot(RedDotContentsType::GuideMission);
  UI().LobbyUIPanelHolder->MissionAction();
}

void OnRecvSubMissionRewardGet(const S2C_User_SubMissionReward_Get& answer) {
  Network().EndRequest<C2S_User_SubMissionReward_Get>();
  const Ref<GuideMissionUI> page = UI().guideMissionUI;
  // Does nothing if there is no page.
  const engine::Finally redraw{{page, [page] { page->GuideMissionUpdate(/*mission_id=*/0, /*scroll=*/false); }}};
  if (answer.NResult() != 0) return;
  if (const auto step = First(User().subMissionList, &SubMissionInfo::subMissionID, answer.NSubMissionID()))
    step->isGetReward = true;
  const Reward reward = AddRewardToAccount(answer);
  const Vector3 from = page ? page->RewardPosition(answer.NSubMissionID()) : Vector3();
  constexpr float BonusDelay = 0.5f;  // seconds
  List<RewardActionData> bonus;
  for (const UserItemInfo& item : User().AddReward(ItemsOf(answer.StChangeBonusItemInfoList())))
    bonus.push_back({item, from, BonusDelay, "UI_BonusFlash_001"});
  ShowReward(reward, {.from = from, .extra_items = bonus});
  RefreshDot(RedDotContentsType::GuideMission);
}

void OnRecvMissionRewardGet(const S2C_User_MissionReward_Get& answer) {
  Network().EndRequest<C2S_User_MissionReward_Get>();
  if (answer.NResult() != 0) return;
  const Reward reward = AddRewardToAccount(answer);
  User().MissionAllClear = answer.NAllClear() != 0;
  if (!User().MissionAllClear) {
    User().subMissionList.clear();
    User().ActiveSubMission = nullptr;
  }
  RefreshDot(RedDotContentsType::GuideMission);

  const Ref<GuideMissionUI> page = VisiblePage();
  if (!page) {
    ShowReward(reward, Vector3());
    return;
  }
  if (reward.items_to_show.empty() && reward.packs.empty()) {
    page->GuideMissionChapterUpdate();
    return;
  }
  page->DelayNextMission();
  const Action<> celebrate{page, [page] {
    if (!VisiblePage()) return;
    if (Popups().IsAnyOpen())  // don't cover another popup, such as a notice about a lost connection
      page->GuideMissionChapterUpdate();
    else
      MissionClearPopup::ShowMissionClearPopup();
  }};
  ShowReward(reward, {.from = engine::WorldPosition(page->RewardItem->object()), .then = celebrate});
}

}  // namespace

void PacketHandler::AddMissionHandlers() {
  AddAction(OnRecvSubMissionUpdate, OnRecvSubMissionRewardGet, OnRecvMissionRewardGet);
}

}  // namespace NetworkVeltrane
