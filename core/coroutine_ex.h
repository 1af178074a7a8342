#pragma once
#include "engine/engine.h"

// Callbacks that come later. Without a host they live on the application-wide one, and are dropped while there is none.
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
