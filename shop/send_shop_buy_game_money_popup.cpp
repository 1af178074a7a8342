#include "shop/send_shop_buy_game_money_popup.h"

#include "lobby/panel_holder.h"
#include "ui/ui_manager.h"

void SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(UserItemType, bool, Action<> ok) {
  const Ref<PanelHolder> lobby = UIManager::Instance().LobbyUIPanelHolder;
  if (!lobby) return;
  lobby->CloseEtcLobbyUI();
  lobby->OnClick(PanelHolder::Shop);
  ok();
}
