#pragma once
#include "account/user_item_info.h"

namespace NetworkVeltrane {
struct ItemInfo;
}

// A message in the player's mailbox. Items can be attached to it.
struct UserPostInfo {
  int PostID = 0, PostType = 0, SenderType = 0;  // the types are values of the enumerations PostType and SenderType
  std::string SenderName = {}, Title = {}, Contents = {};
  std::int64_t ReceiveTime = 0, ExpiredTime = 0;  // Unix seconds
  bool Read = false;
  List<UserItemInfo> ItemInfoList = {};  // attached items that the player has not taken yet

  void AddItem(const NetworkVeltrane::ItemInfo* item_info);
  void ResetData() { *this = {}; }
};
