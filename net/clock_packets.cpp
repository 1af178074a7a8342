#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "net/session_manager.h"
#include "protocol/login_generated.h"

namespace NetworkVeltrane {

// Limits Unix seconds to the years 1970 to 9999. Otherwise, a faulty time from the server could overflow a DateTime.
static std::int64_t ClampedTime(std::int64_t unix_time) {
  // The upper limit is one day before the end of 9999, because the conversion to local time can add hours.
  return std::clamp<std::int64_t>(unix_time, 0, 253'402'214'399);
}

static void OnTimeSync(const S2C_Time_Sync& answer) {
  SessionManager::Instance().TimeSync(answer.Oldtimestamp(), ClampedTime(answer.Servertimestamp()));
}

static void OnRecvNowServerTime(const S2C_User_Now& answer) {
  Network().UpdateNowServerTime(ClampedTime(answer.TTime()));
}

void PacketHandler::AddClockHandlers() { AddAction(OnTimeSync, OnRecvNowServerTime); }

}  // namespace NetworkVeltrane
