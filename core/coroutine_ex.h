#pragma once
#include "engine/engine.h"

// Callbacks that a host component runs later. They are dropped if the host's object is hidden or destroyed before. The
// functions without a `host` use SystemDef::monoCoroutineExcute, and do nothing if that is not set.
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

Ref<RunningRoutine> StartWaitThenCallback(Component& host, float seconds, Action<> callback);
Ref<RunningRoutine> StartWaitThenCallback(float seconds, Action<> callback);
void StartNextUpdateCallback(Component& host, Action<> callback);
void StartNextUpdateCallback(Action<> callback);

}  // namespace CoroutineEx
