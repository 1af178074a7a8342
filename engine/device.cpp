#include "engine/device.h"

#include <chrono>
#include <ctime>

#include "engine/routine.h"

namespace engine {

static double set_time = 0, set_at = 0;
static int zone_offset = 0;
static bool quits_ = false;
static std::string clipboard;

void Device::SetUnixTime(double seconds, int offset) { set_time = seconds, set_at = Clock::real, zone_offset = offset; }

double Device::UnixTime() {
  if (set_time > 0) return set_time + Clock::real - set_at;
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int Device::ZoneOffset() {
  if (set_time > 0) return zone_offset;
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  return static_cast<int>(localtime_r(&now, &local)->tm_gmtoff);
}

void Device::Vibrate() {}
void Device::Copy(const std::string& text) { clipboard = text; }
std::string Device::Copied() { return clipboard; }
bool Device::Open(const std::string&) { return false; }
void Device::Quit() { quits_ = true; }
bool Device::quits() { return quits_; }

}  // namespace engine
