#include "tables/card_pack_tables.h"

#include "tables/table_fields.h"

TABLE(CARDPACKDATA, PackOpenID, CardPackID, Class, UnpackingTime, GoldAmount, GemRatio, GemAmount, MaxCardAmount,
    GuaranteeCardC, CardCRatio, CardCMax, GuaranteeCardR, CardRRatio, CardRMax, GuaranteeCardSR, CardSRRatio, CardSRMax,
    GuaranteeCardSSR, CardSSRRatio, CardSSRMax, CardCPer, CardRPer, CardSRPer, CardSSRPer)
TABLE(CARDPACKPERDETAILDATA, PackPerDetailID, CardID, SSRDetailPer)
TABLE(CARDPACKHELPDATA, PackHelpID, PackHelpDesc, SlotPackID)
TABLE(UNPACKGEMDATA, PackOpenID, UnpackingTime, GemAmount)
TABLE(ROTATIONCARDPACKDATA, RotationID, ClassLv, CardPackID)

int TBL::ShortenedTime(int seconds, float fraction) {
  return seconds > 0 && fraction > 0 ? seconds - static_cast<int>(fraction * static_cast<float>(seconds)) : seconds;
}

int TBL::OpeningPrice(double seconds_left, int period, int price_of_period) {
  const auto seconds = static_cast<std::int64_t>(std::max(seconds_left, 0.));  // a fraction of a second costs nothing
  if (seconds == 0) return 0;
  const std::int64_t started_periods = period > 0 ? (seconds - 1) / period + 1 : 1;  // rounded up
  return ClampToInt(std::int64_t{ClampToInt(started_periods)} * price_of_period);
}
