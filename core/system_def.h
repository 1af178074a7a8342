#pragma once
#include "core/date_time.h"
#include "engine/engine.h"

namespace SystemDef {

inline Ref<Component> monoCoroutineExcute;  // hosts the routines that have no component of their own

std::string ToMbStr(std::int64_t bytes, unsigned decimal_digit);

// Server times are seconds since 1970. As a DateTime they are always in UTC+9, whatever the device's time zone.
DateTime ConvertFromUnixTimestamp(double seconds);
double ConvertToUnixTimestamp(const DateTime& time);
DateTime ToPlayersTime(const DateTime& time);     // from UTC+9 to the device's time zone, for display
DateTime ConvertFromUnixNowTime(double seconds);  // the device's local time in that many seconds

template <class T>
Ref<T> Find(const SceneObject& transform, const std::string& name) {
  const Ref child = transform.Find(name);
  return child ? child->Get<T>() : nullptr;
}

// Creates an object from a template that is built into the program. Empty when the program has no such template.
Ref<SceneObject> MakeBuiltIn(const std::string& path, Ref<SceneObject> parent = nullptr);

}  // namespace SystemDef

// What routines can wait for with co_await. Each is a plain value, which any number of routines may share.
class YieldInstructionCache {
 public:
  static inline const engine::EndOfFrame WaitForEndOfFrame;
  static inline const engine::NextFixedStep WaitForFixedUpdate;
  static Seconds WaitForSeconds(float seconds) { return Seconds{seconds}; }
  static engine::RealSeconds WaitForSecondsRealtime(float seconds) { return engine::RealSeconds{seconds}; }
  static bool IsYieldCountOver();  // true at every 101st call

 private:
  static inline std::uint8_t YieldCount = 0;
};
