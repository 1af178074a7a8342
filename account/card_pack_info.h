#pragma once
#include "account/user_item_info.h"
#include "core/date_time.h"

namespace NetworkVeltrane {
struct st_cardpack_info;
}

struct UserInfoContents {
  static constexpr int MAX_CARDPACK_SLOTCOUNT = 4;  // unopened packs that an account can hold
};

// A slot for an unopened card pack. Unlocking a pack takes time, and only one pack can be unlocked at a time. The
// player can reserve another pack, which is unlocked next.
struct CardPackInfo {
  int SlotId = 0;
  int Id = 0;     // ITEMDATA id of the pack; 0 for an empty slot
  int Class = 0;  // the player's class when the pack was won
  // Unix times in seconds; 0 if the time is not set.
  std::int64_t LOpenTime = 0;                               // when unlocking began
  std::int64_t LWaitTime = 0;                               // when unlocking ends
  std::int64_t LReserveTime = 0;                            // only for a reserved pack: when unlocking can begin
  DateTime OpenTime = {}, WaitTime = {}, ReserveTime = {};  // the times above as dates
  bool IsNew = false;                                       // the lobby still has to animate the arrival of the pack

  static CardPackInfo FromRecord(const NetworkVeltrane::st_cardpack_info& record);

  // Each of these functions sets two members. For example, openTime sets LOpenTime and OpenTime.
  void openTime(std::int64_t unix_time);
  void waitTime(std::int64_t unix_time);
  void reserveTime(std::int64_t unix_time);
};

// The contents of a card pack that the server opened as soon as the player received it.
struct CardPackBundleInfo {
  int CardPackID = 0;
  List<UserItemInfo> CardPackItemList = {};

  void ResetData() { *this = {}; }
};
