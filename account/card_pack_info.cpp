#include "account/card_pack_info.h"

#include "core/system_def.h"
#include "protocol/collection_generated.h"

static void SetTime(std::int64_t& seconds, DateTime& date, std::int64_t unix_time) {
  seconds = unix_time;
  date = SystemDef::ConvertFromUnixTimestamp(unix_time);
}

CardPackInfo CardPackInfo::FromRecord(const NetworkVeltrane::st_cardpack_info& record) {
  CardPackInfo pack{record.NSlot(), record.NID(), record.NClass()};
  pack.openTime(record.TOpenTime());
  pack.waitTime(record.TWaitTime());
  pack.reserveTime(record.TReserveTime());
  return pack;
}

void CardPackInfo::openTime(std::int64_t unix_time) { SetTime(LOpenTime, OpenTime, unix_time); }
void CardPackInfo::waitTime(std::int64_t unix_time) { SetTime(LWaitTime, WaitTime, unix_time); }
void CardPackInfo::reserveTime(std::int64_t unix_time) { SetTime(LReserveTime, ReserveTime, unix_time); }
