#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "net/session_manager.h"
#include "protocol/login_generated.h"

namespace NetworkVeltrane {

// Limits Unix seconds to the years 1970 to 9999, since a DateTime can hold no later date. The last day of 9999 is left
// out, since the conversion to local time can add some hours.
static std::int64_t ClampedTime(std::int64_t unix_time) {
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
