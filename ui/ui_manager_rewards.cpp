#include "account/user_info_manager.h"
#include "core/amount.h"
#include "ui/ui_manager.h"

void UIManager::AddLobbyRewardItem(const List<UserItemInfo>& AddItemList) {
  if (LobbyRewardItemList.empty()) {
    LobbyRewardItemList = AddItemList;
    return;
  }
  for (const UserItemInfo& item : AddItemList) {
    const auto queued = std::ranges::find(LobbyRewardItemList, item.ItemID, &UserItemInfo::ItemID);
    if (queued != LobbyRewardItemList.end())
      queued->ItemCount = Sum(queued->ItemCount, item.ItemCount);
    else
      LobbyRewardItemList.emplace_back(item.ItemID, item.ItemCount);
  }
}

void UIManager::LobbyItemRewardAction() {
  UserInfoManager::Instance().AddUserItemInfo(std::exchange(LobbyRewardItemList, {}));
}
