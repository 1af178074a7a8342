#pragma once
#include "engine/amount.h"
#include "tables/table.h"

namespace TBL {

struct CARDPACKDATA {
  int PackOpenID = 0;  // PackKey
  int CardPackID = 0;  // ITEMDATA
  int Class = 0;
  int UnpackingTime = 0;  // seconds
  int GoldAmount = 0;
  float GemRatio = 0;
  int GemAmount = 0, MaxCardAmount = 0, GuaranteeCardC = 0, CardCRatio = 0, CardCMax = 0, GuaranteeCardR = 0;
  int CardRRatio = 0, CardRMax = 0, GuaranteeCardSR = 0, CardSRRatio = 0, CardSRMax = 0, GuaranteeCardSSR = 0;
  int CardSSRRatio = 0, CardSSRMax = 0;
  float CardCPer = 0;  // percent, as shown; 0 is hidden
  float CardRPer = 0, CardSRPer = 0, CardSSRPer = 0;
};

struct CARDPACKPERDETAILDATA {
  int PackPerDetailID = 0;   // PackKey
  List<int> CardID;          // the SSR cards
  List<float> SSRDetailPer;  // percent, parallel
};

struct CARDPACKHELPDATA {
  int PackHelpID = 0;  // the class
  std::string PackHelpDesc;
  List<int> SlotPackID;  // CARDPACKDATA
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

// A pack holds other cards for players of each class.
constexpr int PackKey(int pack_item, int player_class) { return Sum(pack_item, player_class); }

// Seconds that a pack takes when the season pass shortens them by a fraction.
int ShortenedTime(int seconds, float fraction);
// Jewels for opening it now: whole periods, and one for the whole seconds that are left over. Without a length, one
// period is enough for any time.
int OpeningPrice(double seconds_left, int period, int price_of_period);

}  // namespace TBL
