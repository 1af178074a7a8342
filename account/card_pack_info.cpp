#include "account/card_pack_info.h"

#include "core/system_def.h"

static void Set(std::int64_t& seconds, DateTime& date, std::int64_t time) {
  seconds = time;
  date = SystemDef::ConvertFromUnixTimestamp(static_cast<double>(time));
}

void CardPackInfo::openTime(std::int64_t time) { Set(LOpenTime, OpenTime, time); }
void CardPackInfo::waitTime(std::int64_t time) { Set(LWaitTime, WaitTime, time); }
void CardPackInfo::reserveTime(std::int64_t time) { Set(LReserveTime, ReserveTime, time); }
