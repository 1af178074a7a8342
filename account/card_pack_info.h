#pragma once
#include "account/user_item_info.h"
#include "core/date_time.h"

namespace NetworkVeltrane {
struct st_cardpack_info;
}

struct UserInfoContents {
  static constexpr int MAX_CARDPACK_SLOTCOUNT = 4;  // unopened packs that an account can hold
};

// A slot for a card pack. Each time is stored both as Unix seconds, which the server sends, and as a DateTime.
struct CardPackInfo {
  int SlotId = 0;
  int Id = 0;     // the pack's item; 0 for an empty slot
  int Class = 0;  // the player's class when the pack was won
  // When unpacking began, when it ends, and when the player reserved it. 0 if that has not happened.
  std::int64_t LOpenTime = 0, LWaitTime = 0, LReserveTime = 0;
  DateTime OpenTime = {}, WaitTime = {}, ReserveTime = {};
  bool IsNew = false;  // the lobby has not shown the pack yet

  static CardPackInfo Of(const NetworkVeltrane::st_cardpack_info& record);

  // Each of these sets one of the times in both forms.
  void openTime(std::int64_t time);
  void waitTime(std::int64_t time);
  void reserveTime(std::int64_t time);
};

// A pack that the server opened as soon as the player received it, with its contents.
struct CardPackBundleInfo {
  int CardPackID = 0;
  List<UserItemInfo> CardPackItemList = {};

  void ResetData() { *this = {}; }
};
