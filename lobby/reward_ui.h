#pragma once
#include "account/user_item_info.h"
#include "ui/page_ui.h"

class RewardUI : public PageUI {
 public:
  void SetRewardItem(const List<UserItemInfo>&, Vector3, Action<>) {}
  void SetRewardItem(const List<UserItemInfo>&, const List<Vector3>&, Action<>) {}
};
