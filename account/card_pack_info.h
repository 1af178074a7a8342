#pragma once
#include "account/user_item_info.h"
#include "core/date_time.h"

namespace NetworkVeltrane {
struct st_cardpack_info;
}

struct UserInfoContents {
  static constexpr int MAX_CARDPACK_SLOTCOUNT = 4;  // unopened packs that an account can hold
};

// One of the slots for unopened card packs. A pack must be unlocked before it can be opened, which takes some time.
struct CardPackInfo {
  int SlotId = 0;
  int Id = 0;     // ITEMDATA id of the pack; 0 for an empty slot
  int Class = 0;  // the player's class when the pack was won
  // When unlocking began, when it ends, and when the player reserved the pack as the next one to be unlocked. Each time
  // is stored twice: in Unix seconds, with 0 for none, and as a DateTime.
  std::int64_t LOpenTime = 0, LWaitTime = 0, LReserveTime = 0;
  DateTime OpenTime = {}, WaitTime = {}, ReserveTime = {};
  bool IsNew = false;  // the lobby has not shown the pack yet

  static CardPackInfo FromRecord(const NetworkVeltrane::st_cardpack_info& record);

  // Each function sets one of the times in both members.
  void openTime(std::int64_t unix_time);
  void waitTime(std::int64_t unix_time);
  void reserveTime(std::int64_t unix_time);
};

// A card pack that the server opened as soon as the player received it, and its contents.
struct CardPackBundleInfo {
  int CardPackID = 0;
  List<UserItemInfo> CardPackItemList = {};

  void ResetData() { *this = {}; }
};
