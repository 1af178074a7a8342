#pragma once
#include "engine/engine.h"

// Functions that call a callback in the next frame or after some seconds.
namespace CoroutineEx {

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

// These functions start one of the routines above on the component `host`. If the host's object is hidden or destroyed
// while the routine waits, the callback is not called. Without the parameter `host`, the host is
// SystemDef::monoCoroutineExcute; if that is not set, nothing happens.
Ref<RunningRoutine> StartWaitThenCallback(Component& host, float seconds, Action<> callback);
Ref<RunningRoutine> StartWaitThenCallback(float seconds, Action<> callback);
void StartNextUpdateCallback(Component& host, Action<> callback);
void StartNextUpdateCallback(Action<> callback);

}  // namespace CoroutineEx
