#pragma once
#include "tables/item_tables.h"
#include "ui/ui_popup_base.h"

// Leads to the shelf where the player gets what he needs: gold, jewels or the season pass.
class SendShopBuyGameMoneyPopup : public UIPopupBase {
 public:
  Ref<Label> Title, Msg;
  UserItemType SendShopItemType{};
  Action<> OK_Action;          // when he is on his way
  float onLastClickTime = -1;  // seconds

  // `lack`: he wanted to buy something and could not.
  static Ref<SendShopBuyGameMoneyPopup> ShowSendShopBuyGameMoneyPopup(
      UserItemType itemType, bool lack, Action<> action);
  void SetPopup(UserItemType itemType, bool lack, Action<> action);
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }
};

// Out of whatever page is in front.
void GoToShop(UserItemType wanted, Action<> then);
