#include "lobby/battle_entry_page.h"

#include "core/coroutine_ex.h"
#include "lobby/panel_holder.h"
#include "ui/ui_manager.h"

COMPONENT(BattleEntryPage, PageUI) {}

static constexpr float RewardDelay = 0.5f;  // seconds

void BattleEntryPage::ShowLastBattleRewards() {
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  if (!lobby || lobby->CheckLobbyRewardItemProcess || UI().IsPlayMatchingUI) return;
  lobby->CheckLobbyRewardItemProcess = true;
  if (UI().LobbyRewardItemList.empty()) return;
  CoroutineEx::StartWaitThenCallback(RewardDelay, {lobby, [lobby, page_canvas = UI().NowUICanvas] {
    if (UI().NowUICanvas == page_canvas && !UI().IsPageCovered()) {
      UI().LobbyItemRewardAction();
      return;
    }
    lobby->CheckLobbyRewardItemProcess = false;  // the player has opened another page, so the next call tries again
  }});
}
