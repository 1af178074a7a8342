#pragma once
#include "engine/engine.h"

// Functions that call a callback in the next frame or after some seconds.
namespace CoroutineEx {

// These two functions only return a routine, which the caller must start.
template <class... Args>
Routine NextUpdateCallback(Args... args, Action<Args...> callback) {
  co_await NextFrame{};
  callback(args...);
}
template <class... Args>
Routine WaitThenCallback(float seconds, Args... args, Action<Args...> callback) {
  co_await Seconds{seconds};
  callback(args...);
}

// These functions start the routine on the component `host`. If its object is hidden or destroyed during the wait, the
// callback is never called. Without the parameter `host`, the functions use the global component
// SystemDef::monoCoroutineExcute, and do nothing if it is null.
Ref<RunningRoutine> StartWaitThenCallback(Component& host, float seconds, Action<> callback);
Ref<RunningRoutine> StartWaitThenCallback(float seconds, Action<> callback);
void StartNextUpdateCallback(Component& host, Action<> callback);
void StartNextUpdateCallback(Action<> callback);

}  // namespace CoroutineEx
