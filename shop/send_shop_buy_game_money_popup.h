#pragma once
#include "tables/item_tables.h"
#include "ui/ui_popup_base.h"

// Offers to go to the shop, to the shelf with gold, jewels or the season pass.
class SendShopBuyGameMoneyPopup : public UIPopupBase {
 public:
  Ref<Label> Title, Msg;
  UserItemType SendShopItemType{};
  Action<> OK_Action;          // runs when the player goes to the shop
  float onLastClickTime = -1;  // seconds

  // `lack`: the player wanted to buy something, but doesn't have enough. Always true for the season pass.
  static Ref<SendShopBuyGameMoneyPopup> ShowSendShopBuyGameMoneyPopup(
      UserItemType itemType, bool lack, Action<> action);
  void SetPopup(UserItemType itemType, bool lack, Action<> action);
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }
};

// Closes the current page if needed, shows the shelf of `wanted` in the shop, then calls `then`.
void GoToShop(UserItemType wanted, Action<> then);
