#include "account/user_post_info.h"

#include "protocol/records_generated.h"

void UserPostInfo::AddItem(const NetworkVeltrane::ItemInfo* ItemInfo) {
  if (ItemInfo && ItemInfo->ItemID() > 0 && ItemInfo->ItemCount() > 0)
    ItemInfoList.emplace_back(ItemInfo->ItemID(), ItemInfo->ItemCount());
}
