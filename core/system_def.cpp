#include "core/system_def.h"

#include <algorithm>
#include <cmath>

#include "engine/assets.h"
#include "engine/device.h"
#include "engine/format.h"

namespace SystemDef {

static constexpr int ServerZoneOffset = 9;                  // hours ahead of UTC
static const DateTime Epoch(1970, 1, 1, ServerZoneOffset);  // start of Unix time in the server's time zone

std::string ToMbStr(std::int64_t bytes, unsigned max_decimals) {
  const double megabytes = static_cast<double>(bytes) / 1024 / 1024;
  if (max_decimals == 0) return engine::Format("{0}mb", static_cast<int>(megabytes));
  return engine::Format("{0:0." + std::string(max_decimals, '#') + "}mb", megabytes);
}

// Limits the result to the years 1 to 9999, since the server may send a wrong number.
DateTime ConvertFromUnixTimestamp(double seconds) {
  return Epoch.AddSeconds(std::clamp(seconds, -62'135'596'800., 253'402'214'399.));
}
double ConvertToUnixTimestamp(const DateTime& time) { return std::floor((time - Epoch).TotalSeconds()); }
DateTime ToDeviceTime(const DateTime& time) {
  return time.AddSeconds(engine::Device::ZoneOffset() - ServerZoneOffset * 3600);
}
DateTime ConvertFromUnixNowTime(double seconds_from_now) { return DateTime::Now().AddSeconds(seconds_from_now); }

Ref<SceneObject> MakeBuiltIn(const std::string& path, Ref<SceneObject> parent) {
  const engine::AssetRef stored = engine::Resources::Load(path, engine::AssetKind::Template);
  if (!stored) return nullptr;
  return &stored->AsTemplate().Instantiate(parent ? *parent : SceneObject::Root());
}

}  // namespace SystemDef

bool YieldInstructionCache::IsYieldCountOver() {
  if (++YieldCount <= 100) return false;
  YieldCount = 0;
  return true;
}
