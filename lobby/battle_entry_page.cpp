#include "lobby/battle_entry_page.h"

#include "core/coroutine_ex.h"
#include "core/sound_manager.h"
#include "lobby/panel_holder.h"
#include "ui/ui_manager.h"

COMPONENT(BattleEntryPage, PageUI) {}

static constexpr int CloseSound = 100015;
static constexpr float RewardDelay = 0.5f;

void BattleEntryPage::CheckRewards() {
  const UIManager& ui = UIManager::Instance();
  const Ref<PanelHolder> lobby = ui.LobbyUIPanelHolder;
  if (!lobby || lobby->CheckLobbyRewardItemProcess || ui.IsPlayMatchingUI) return;
  lobby->CheckLobbyRewardItemProcess = true;
  if (!ui.LobbyRewardItemList.empty())
    CoroutineEx::StartWaitThenCallback(RewardDelay, [] { UIManager::Instance().LobbyItemRewardAction(); });
}

void BattleEntryPage::Leave(Action<> behind, Action<> CallBack) {
  const Action<> heard{this, [behind] {
    behind();
    SoundManager::Instance().PlaySound(CloseSound);
  }};
  LeaveForLobby(Change::BehindPicture, heard, CallBack);
}
