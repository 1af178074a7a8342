// Opens the windows that the player should see in the lobby, one after the other, while nothing covers it.
#include "account/apps_flyer_manager.h"
#include "account/user_info_manager.h"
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

static constexpr double Pause = 0.5;  // seconds between one window and the next

void PanelHolder::ProcessQueue() {
  if (!EnableLobbyProcess || ButtonPanelMoveOn || UI().IsTutorial || UI().currentUI != CurrentUIType::Lobby) return;
  if (UI().CurrentSceneFadeOutState == SceneFadeOutState::Play) return;
  if (curIndex != Home && curIndex != Events) return;
  if (TouchBlock && TouchBlock->shown()) return;  // a battle is about to begin, and would close the window
  if (UI().IsCovered() || !Popups().Questions.empty() || UI().IsRewardFlying())
    covered_until_ = engine::Clock::now + Pause;
  if (engine::Clock::now < covered_until_) return;  // the previous window is still closing
  if (curIndex == Home) {
    ProcessLobbyGMEventUpdate();
    if (ShowNewPacks()) return;
    if (User().MissionAction) MissionAction();
    if (OpenNext()) return;
    if (std::exchange(NeedShowClassLevelup, false)) ClassLevelUpPopup::ShowClassLevelUpPopup(User().m_iClass);
  }
  BattleEntryPage::CheckRewards();
}

bool PanelHolder::ShowNewPacks() {
  bool any = false;
  for (const Ref<LobbyCardPackSlot>& slot : LobbyCardPackSlotList) any |= slot->ShowArrival();
  if (any) covered_until_ = engine::Clock::now + Pause;
  return any;
}

// Opens the next window that is due, and returns whether there was one. Each is tried only once, even if it fails.
bool PanelHolder::OpenNext() {
  AppsFlyerManager& links = AppsFlyerManager::Instance();
  if (UI().SeasonOpenRecvData) {
    UI().ShowSeasonOpenData();
    return true;
  }
  if (links.DeepLinkGotoActionType != AFDeepLinkActionType::None) {
    const AFDeepLinkActionType wanted = std::exchange(links.DeepLinkGotoActionType, AFDeepLinkActionType::None);
    if (wanted == AFDeepLinkActionType::GotoShop) OnClick(Shop);
    if (wanted == AFDeepLinkActionType::GotoDeck) OnClick(Deck);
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

// ---- the operators' bonus for duels ----

void PanelHolder::ProcessLobbyGMEventUpdate() {
  const bool on = GMEventManager::Instance().IsEnableGMEventMode(GMEventType::PVP_BonusItem);
  if (PVPBtn->active() == on) PVPBtn->SetActive(!on);
  if (PVP_GMEventEffect->active() != on) PVP_GMEventEffect->SetActive(on);
  if (on && !PVPGMEventUpdate) PVPGMEventUpdate = StartRoutine(RefreshPVPGMEventInfo());
  if (!on && PVPGMEventUpdate) PVPGMEventUpdate->Stop();
}

// Updates everything each time, since another bonus may have replaced the last one.
Routine PanelHolder::RefreshPVPGMEventInfo() {
  while (const auto info = GMEventManager::Instance().GetGMEventModeInfo(GMEventType::PVP_BonusItem)) {
    const auto item = TBL::ITEMDATA_TABLE::FindById(info->RewardItemID);
    PVP_GMEvent_RewardIcon->sprite = item ? item->ImagePath : "";
    PVP_GMEvent_RewardCount->text = info->GetRewardCountInfo();
    PVP_GMEvent_Duration->text = info->GetEventReamainTimeInfo();
    co_await Seconds{1};
  }
}
