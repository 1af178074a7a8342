#include "tables/card_pack_tables.h"

#include "tables/table_fields.h"

TABLE(CARDPACKDATA, PackOpenID, CardPackID, Class, UnpackingTime, GoldAmount, GemRatio, GemAmount, MaxCardAmount,
      GuaranteeCardC, CardCRatio, CardCMax, GuaranteeCardR, CardRRatio, CardRMax, GuaranteeCardSR, CardSRRatio,
      CardSRMax, GuaranteeCardSSR, CardSSRRatio, CardSSRMax, CardCPer, CardRPer, CardSRPer, CardSSRPer)
TABLE(CARDPACKPERDETAILDATA, PackPerDetailID, CardID, SSRDetailPer)
TABLE(CARDPACKHELPDATA, PackHelpID, PackHelpDesc, SlotPackID)
TABLE(UNPACKGEMDATA, PackOpenID, UnpackingTime, GemAmount)
TABLE(ROTATIONCARDPACKDATA, RotationID, ClassLv, CardPackID)
