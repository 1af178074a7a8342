#pragma once
#include "account/user_item_info.h"
#include "engine/engine.h"

// Without a question of its own it goes to the shop at once.
class SendShopBuyGameMoneyPopup {
 public:
  static void ShowSendShopBuyGameMoneyPopup(UserItemType itemType, bool lack, Action<> ok);
};
