// The queue of windows that open by themselves in the lobby. The next window opens when nothing covers the lobby.
#include "account/apps_flyer_manager.h"
#include "account/user_info_manager.h"
#include "core/device_config_manager.h"
#include "lobby/battle_entry_page.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_menu.h"
#include "lobby/panel_holder.h"
#include "progression/class_level_up_popup.h"
#include "progression/gm_event_manager.h"
#include "progression/season_open_popup.h"
#include "tables/item_tables.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

static constexpr double WindowInterval = 0.5;  // seconds from the closing of a window until the next one opens

void PanelHolder::ProcessWindowQueue() {
  if (!EnableLobbyProcess || ButtonPanelMoveOn || UI().IsTutorial || UI().currentUI != CurrentUIType::Lobby) return;
  if (UI().CurrentSceneFadeOutState == SceneFadeOutState::Play) return;
  if (!IsBattleTab()) return;
  // TouchBlock is shown when a battle is about to begin. The battle would soon close a window that opens now.
  if (TouchBlock && TouchBlock->shown()) return;
  if (UI().IsPageCovered() || !Popups().CommonPopupQueue.empty() || UI().IsRewardFlying())
    next_window_time_ = engine::Clock::now + WindowInterval;
  if (engine::Clock::now < next_window_time_) return;
  if (curIndex == Home) {  // the page Events only shows the rewards of the last battle
    ProcessLobbyGMEventUpdate();
    if (AnimateNewPacks() || OpenNextWindow()) return;
    if (std::exchange(User().NeedShowClassLevelup, false)) {
      ClassLevelUpPopup::ShowClassLevelUpPopup(User().m_iClass);
      DeviceConfigManager::Instance().SetInt(User().AnnouncedClassKey(), User().m_iClass);
    }
    if (User().MissionAction) MissionAction();  // does nothing while the popup above is open
  }
  BattleEntryPage::ShowLastBattleRewards();
}

bool PanelHolder::AnimateNewPacks() {
  bool found_new_pack = false;
  for (const Ref<LobbyCardPackSlot>& slot : LobbyCardPackSlotList) found_new_pack |= slot->AnimateNewPack();
  if (found_new_pack) next_window_time_ = engine::Clock::now + WindowInterval;
  return found_new_pack;
}

// Opens the next window, or returns false if none is waiting. Each request for a window, such as NeedInviteReminder, is
// cleared before the window opens, so that a window that fails to open isn't tried again in each frame.
bool PanelHolder::OpenNextWindow() {
  AppsFlyerManager& deep_links = AppsFlyerManager::Instance();
  if (UI().SeasonOpenRecvData) {
    UI().ShowSeasonOpenData();  // also resets SeasonOpenRecvData
    return true;
  }
  if (deep_links.DeepLinkGotoActionType != AFDeepLinkActionType::None) {
    const AFDeepLinkActionType target = std::exchange(deep_links.DeepLinkGotoActionType, AFDeepLinkActionType::None);
    if (target == AFDeepLinkActionType::GotoShop) OnClick(Shop);
    if (target == AFDeepLinkActionType::GotoDeck) OnClick(Deck);
    return true;
  }
  if (std::exchange(User().NeedAttendanceCheckReward, false)) {
    if (User().IsEnableRecvAttendanceCheckReward()) UI().ShowAttendanceCheckUI(AttendanceOpenType::RecvReward);
    return true;
  }
  if (std::exchange(NeedInviteReminder, false)) {
    UI().CheckInviteFriend();
    return true;
  }
  if (User().CurrentGameNewsShowState == GameNewsShowState::NeedAutoShow) {
    User().CurrentGameNewsShowState = GameNewsShowState::AutoShowComplete;
    LobbyMenu::ShowNews();
    return true;
  }
  return false;
}

// ---- a bonus for duels, which the operators can switch on ----

void PanelHolder::ProcessLobbyGMEventUpdate() {
  const bool has_bonus = GMEventManager::Instance().IsEnableGMEventMode(GMEventType::PVP_BonusItem);
  if (PVPBtn->active() == has_bonus) PVPBtn->SetActive(!has_bonus);
  if (PVP_GMEventEffect->active() != has_bonus) PVP_GMEventEffect->SetActive(has_bonus);
  if (has_bonus && !PVPGMEventUpdate) PVPGMEventUpdate = StartRoutine(RefreshPVPGMEventInfo());
  if (!has_bonus && PVPGMEventUpdate) PVPGMEventUpdate->Stop();
}

// Updates the remaining time every second. Also updates the reward, since the operators can replace the bonus by
// another one at any time.
Routine PanelHolder::RefreshPVPGMEventInfo() {
  while (const auto info = GMEventManager::Instance().GetGMEventModeInfo(GMEventType::PVP_BonusItem)) {
    const auto item = TBL::ITEMDATA_TABLE::FindById(info->RewardItemID);
    PVP_GMEvent_RewardIcon->sprite = item ? item->ImagePath : "";
    PVP_GMEvent_RewardCount->text = info->GetRewardCountInfo();
    PVP_GMEvent_Duration->text = info->GetEventReamainTimeInfo();
    co_await Seconds{1};
  }
}
