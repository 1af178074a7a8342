#pragma once
#include "core/date_time.h"
#include "engine/engine.h"

namespace SystemDef {

inline Ref<Component> monoCoroutineExcute;  // hosts the routines that have no component of their own

std::string ToMbStr(std::int64_t bytes, unsigned decimal_digit);

// Server times are seconds since 1970; as wall-clock times they are those of UTC+9 on every device.
DateTime ConvertFromUnixTimestamp(double seconds);
double ConvertToUnixTimestamp(const DateTime& time);
DateTime ToPlayersTime(const DateTime& time);     // the same moment by the player's own clock, for dates that are shown
DateTime ConvertFromUnixNowTime(double seconds);  // that many seconds from now

template <class T>
Ref<T> Find(const SceneObject& transform, const std::string& name) {
  const Ref child = transform.Find(name);
  return child ? child->Get<T>() : nullptr;
}

// From a template that is part of the program; none when the program was built without it.
Ref<SceneObject> MakeBuiltIn(const std::string& path, Ref<SceneObject> parent = nullptr);

}  // namespace SystemDef

// One wait for each duration. A wait is a value here, and may be shared by any number of routines.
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
