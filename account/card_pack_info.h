#pragma once
#include "account/user_item_info.h"
#include "core/date_time.h"

namespace NetworkVeltrane {
struct st_cardpack_info;
}

struct UserInfoContents {
  static constexpr int MAX_CARDPACK_SLOTCOUNT = 4;  // packs that an account keeps before they are opened
};

// A slot for a card pack. Times are the server's, in Unix seconds, and as dates.
struct CardPackInfo {
  int SlotId = 0;
  int Id = 0;                                                   // the pack's item; 0 for an empty slot
  int Class = 0;                                                // the player's, when the pack was won
  std::int64_t LOpenTime = 0, LWaitTime = 0, LReserveTime = 0;  // unpacking begins and ends; the pack is reserved
  DateTime OpenTime = {}, WaitTime = {}, ReserveTime = {};
  bool IsNew = false;  // won, and not seen in the lobby yet

  static CardPackInfo Of(const NetworkVeltrane::st_cardpack_info& record);

  // Each time together with its date.
  void openTime(std::int64_t time);
  void waitTime(std::int64_t time);
  void reserveTime(std::int64_t time);
};

// A pack that was opened as it was given, and what was in it.
struct CardPackBundleInfo {
  int CardPackID = 0;
  List<UserItemInfo> CardPackItemList = {};

  void ResetData() { *this = {}; }
};
