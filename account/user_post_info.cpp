#include "account/user_post_info.h"

#include "protocol/records_generated.h"

void UserPostInfo::AddItem(const NetworkVeltrane::ItemInfo* item_info) {
  if (item_info && item_info->ItemID() > 0 && item_info->ItemCount() > 0)
    ItemInfoList.emplace_back(item_info->ItemID(), item_info->ItemCount());
}
