#pragma once
#include "engine/clamped_int.h"
#include "tables/table.h"

namespace TBL {

struct CARDPACKDATA {
  int PackOpenID = 0;  // PackKey(CardPackID, Class)
  int CardPackID = 0;  // ITEMDATA id
  int Class = 0;
  int UnpackingTime = 0;  // seconds
  int GoldAmount = 0;
  float GemRatio = 0;
  int GemAmount = 0, MaxCardAmount = 0, GuaranteeCardC = 0, CardCRatio = 0, CardCMax = 0, GuaranteeCardR = 0;
  int CardRRatio = 0, CardRMax = 0, GuaranteeCardSR = 0, CardSRRatio = 0, CardSRMax = 0, GuaranteeCardSSR = 0;
  int CardSSRRatio = 0, CardSSRMax = 0;
  // The chance of each card rating in percent. These values are only displayed, and a chance of 0 is hidden.
  float CardCPer = 0, CardRPer = 0, CardSRPer = 0, CardSSRPer = 0;
};

struct CARDPACKPERDETAILDATA {
  int PackPerDetailID = 0;   // PackKey of the pack's ITEMDATA id and the player's class
  List<int> CardID;          // the SSR cards that the pack can contain
  List<float> SSRDetailPer;  // chance in percent for each entry of CardID
};

struct CARDPACKHELPDATA {
  int PackHelpID = 0;  // the player's class
  std::string PackHelpDesc;
  List<int> SlotPackID;  // each is a PackOpenID of CARDPACKDATA
};

struct UNPACKGEMDATA {
  int PackOpenID = 0, UnpackingTime = 0, GemAmount = 0;
};

struct ROTATIONCARDPACKDATA {
  int RotationID = 0, ClassLv = 0, CardPackID = 0;
};

using CARDPACKDATA_TABLE = Table<CARDPACKDATA, &CARDPACKDATA::PackOpenID>;
using CARDPACKPERDETAILDATA_TABLE = Table<CARDPACKPERDETAILDATA, &CARDPACKPERDETAILDATA::PackPerDetailID>;
using CARDPACKHELPDATA_TABLE = Table<CARDPACKHELPDATA, &CARDPACKHELPDATA::PackHelpID>;
using UNPACKGEMDATA_TABLE = Table<UNPACKGEMDATA, &UNPACKGEMDATA::PackOpenID>;
using ROTATIONCARDPACKDATA_TABLE = Table<ROTATIONCARDPACKDATA, &ROTATIONCARDPACKDATA::RotationID>;

// The key of a row in CARDPACKDATA and CARDPACKPERDETAILDATA. These tables have a row for each combination of a pack
// and a class, since the contents of a pack depend on the player's class.
constexpr int PackKey(int pack_item, int player_class) { return ClampedSum(pack_item, player_class); }

// Returns `seconds`, reduced by `fraction`: with 0.25, an hour becomes 45 minutes. Players with the season pass wait
// this shorter time until they can open a card pack.
int ShortenedTime(int seconds, float fraction);
// The price in jewels for opening a pack before its time is over. Each period of `period` seconds costs
// `price_of_period`, also the last one, which may be shorter. If `period` is 0, the price is always `price_of_period`,
// no matter how much time is left.
int OpeningPrice(double seconds_left, int period, int price_of_period);

}  // namespace TBL
