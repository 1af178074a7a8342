#pragma once
#include "account/user_item_info.h"
#include "ui/page_ui.h"

class CardPackOpenPopup : public PageUI {
 public:
  void SetPopup(int, const List<UserItemInfo>&, Action<>) {}
};
