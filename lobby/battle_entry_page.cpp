#include "lobby/battle_entry_page.h"

#include "core/coroutine_ex.h"
#include "lobby/matching_packets.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "ui/ui_manager.h"

COMPONENT(BattleEntryPage, PageUI) {}

static constexpr float RewardDelay = 0.5f, RewardDuration = 3;  // seconds

// Whether the player still sees the page with this canvas.
static bool HasStayedOn(const Ref<Canvas>& page_canvas) {
  const bool is_on_other_tab = UI().currentUI == CurrentUIType::Lobby && !UI().LobbyUIPanelHolder->IsBattleTab();
  return UI().NowUICanvas == page_canvas && !UI().IsPageCovered() && !is_on_other_tab;
}

// During a battle, the server holds back some messages, such as the one about a new tier of the season pass. It sends
// them after the next request from the lobby. This function asks for the server's time only to receive these messages.
static void RequestDelayedMessages() {
  if (!NetworkVeltrane::HasBattle()) Network().SendRequestNowServerTime();
}

void BattleEntryPage::ShowLastBattleRewards() {
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  if (!lobby || lobby->CheckLobbyRewardItemProcess || UI().IsPlayMatchingUI) return;
  lobby->CheckLobbyRewardItemProcess = true;
  if (UI().UnshownRewards.empty() && UI().LobbyRewardItemList.empty()) return;
  CoroutineEx::StartWaitThenCallback(RewardDelay, {lobby, [lobby, page_canvas = UI().NowUICanvas] {
    if (HasStayedOn(page_canvas)) {
      UI().LobbyItemRewardAction();
      CoroutineEx::StartWaitThenCallback(RewardDuration, {lobby, RequestDelayedMessages});
      return;
    }
    // The player has opened another page, so the rewards were not shown. The next call of ShowLastBattleRewards tries
    // again.
    lobby->CheckLobbyRewardItemProcess = false;
  }});
}
