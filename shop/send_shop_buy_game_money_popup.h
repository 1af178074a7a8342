#pragma once
#include "tables/item_tables.h"
#include "ui/ui_popup_base.h"

// Asks whether the player wants to go to the shop, where gold, jewels and the season pass are sold.
class SendShopBuyGameMoneyPopup : public UIPopupBase {
 public:
  Ref<Label> Title, Msg;
  UserItemType SendShopItemType{};
  Action<> OK_Action;          // runs when the player goes to the shop
  float onLastClickTime = -1;  // when the player last pressed OK, in game seconds

  // For gold and jewels, `mentions_shortage` chooses the text: if it is true, the popup says that the player has too
  // little gold or too few jewels. If it is false, the popup only invites the player to the shop. For the season pass,
  // always pass true. With false, the popup would keep its previous text.
  static Ref<SendShopBuyGameMoneyPopup> ShowSendShopBuyGameMoneyPopup(
      UserItemType item_type, bool mentions_shortage, Action<> action);
  void SetPopup(UserItemType item_type, bool mentions_shortage, Action<> action);
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }
};

// Opens the shop page at the section that sells `item`, and then calls `then`. For the season pass, also opens the
// popup in which the player can buy the pass. If another page covers the lobby, that page is closed first.
void GoToShop(UserItemType item, Action<> then);
