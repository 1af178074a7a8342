#pragma once
#include "core/date_time.h"
#include "engine/engine.h"

namespace SystemDef {

inline Ref<Component> monoCoroutineExcute;  // runs the routines that belong to no other component

std::string ToMbStr(std::int64_t bytes, unsigned max_decimals);  // such as "1.5mb"

// The server sends times as seconds since 1970 (UTC). The client converts them to a DateTime in the time zone UTC+9,
// whatever the device's time zone is.
DateTime ConvertFromUnixTimestamp(double seconds);
double ConvertToUnixTimestamp(const DateTime& time);
DateTime ToDeviceTime(const DateTime& time);               // from UTC+9 to the device's time zone, for display
DateTime ConvertFromUnixNowTime(double seconds_from_now);  // the device's local time, this many seconds from now

template <class T>
Ref<T> Find(const SceneObject& parent, const std::string& name) {
  const Ref child = parent.Find(name);
  return child ? child->Get<T>() : nullptr;
}

// Creates an object from a template that is built into the program. Returns an empty reference if there is no such
// template.
Ref<SceneObject> MakeBuiltIn(const std::string& path, Ref<SceneObject> parent = nullptr);

}  // namespace SystemDef

// What a routine can wait for with co_await.
class YieldInstructionCache {
 public:
  static inline const engine::EndOfFrame WaitForEndOfFrame;
  static inline const engine::NextFixedStep WaitForFixedUpdate;
  static Seconds WaitForSeconds(float seconds) { return Seconds{seconds}; }
  static engine::RealSeconds WaitForSecondsRealtime(float seconds) { return engine::RealSeconds{seconds}; }
  static bool IsYieldCountOver();  // true at every 101st call; a long loop should then wait for the next frame

 private:
  static inline std::uint8_t YieldCount = 0;
};
