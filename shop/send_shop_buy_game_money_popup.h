#pragma once
#include "tables/item_tables.h"
#include "ui/ui_popup_base.h"

// Asks whether the player wants to go to the shop, to the shelf with gold, jewels or the season pass.
class SendShopBuyGameMoneyPopup : public UIPopupBase {
 public:
  Ref<Label> Title, Msg;
  UserItemType SendShopItemType{};
  Action<> OK_Action;          // runs when the player goes to the shop
  float onLastClickTime = -1;  // game time in seconds

  // `lack`: whether the text says that the player doesn't have enough of `itemType`. Must be true for the season pass.
  static Ref<SendShopBuyGameMoneyPopup> ShowSendShopBuyGameMoneyPopup(
      UserItemType itemType, bool lack, Action<> action);
  void SetPopup(UserItemType itemType, bool lack, Action<> action);
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }
};

// Closes the current page if needed, shows the shelf with this item in the shop, then calls `then`.
void GoToShop(UserItemType item, Action<> then);
