#pragma once
#include "engine/engine.h"

// Delayed callbacks. Without a host component they run on the application-wide one, or are dropped if there is none.
namespace CoroutineEx {

template <class... Args>
Routine NextUpdateCallback(Args... args, Action<Args...> callback) {
  co_await NextFrame{};
  callback(args...);
}
template <class... Args>
Routine WaitThenCallback(float time, Args... args, Action<Args...> callback) {
  co_await Seconds{time};
  callback(args...);
}

Ref<Running> StartWaitThenCallback(Component& monoThis, float time, Action<> callback);
Ref<Running> StartWaitThenCallback(float time, Action<> callback);
void StartNextUpdateCallback(Component& monoThis, Action<> callback);
void StartNextUpdateCallback(Action<> callback);

}  // namespace CoroutineEx
