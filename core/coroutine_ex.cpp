#include "core/coroutine_ex.h"

#include "core/system_def.h"

namespace CoroutineEx {

Ref<RunningRoutine> StartWaitThenCallback(Component& host, float seconds, Action<> callback) {
  return host.StartRoutine(WaitThenCallback<>(seconds, std::move(callback)));
}

Ref<RunningRoutine> StartWaitThenCallback(float seconds, Action<> callback) {
  const Ref<Component> host = SystemDef::monoCoroutineExcute;
  return host ? StartWaitThenCallback(*host, seconds, std::move(callback)) : nullptr;
}

void StartNextUpdateCallback(Component& host, Action<> callback) {
  host.StartRoutine(NextUpdateCallback<>(std::move(callback)));
}

void StartNextUpdateCallback(Action<> callback) {
  if (const Ref<Component> host = SystemDef::monoCoroutineExcute) StartNextUpdateCallback(*host, std::move(callback));
}

}  // namespace CoroutineEx
