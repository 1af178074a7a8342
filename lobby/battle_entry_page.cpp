#include "lobby/battle_entry_page.h"

#include "core/coroutine_ex.h"
#include "lobby/panel_holder.h"
#include "ui/ui_manager.h"

COMPONENT(BattleEntryPage, PageUI) {}

static constexpr float RewardDelay = 0.5f;

void BattleEntryPage::CheckRewards() {
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  if (!lobby || lobby->CheckLobbyRewardItemProcess || UI().IsPlayMatchingUI) return;
  lobby->CheckLobbyRewardItemProcess = true;
  if (UI().LobbyRewardItemList.empty()) return;
  CoroutineEx::StartWaitThenCallback(RewardDelay, {lobby, [lobby, here = UI().NowUICanvas] {
    if (UI().NowUICanvas == here && !UI().IsCovered()) return UI().LobbyItemRewardAction();
    lobby->CheckLobbyRewardItemProcess = false;  // something else was opened: tries again when the player is back
  }});
}
