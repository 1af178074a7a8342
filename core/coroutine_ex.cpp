#include "core/coroutine_ex.h"

#include "core/system_def.h"

namespace CoroutineEx {

Ref<Running> StartWaitThenCallback(Component& monoThis, float time, Action<> callback) {
  return monoThis.StartRoutine(WaitThenCallback<>(time, std::move(callback)));
}

Ref<Running> StartWaitThenCallback(float time, Action<> callback) {
  const Ref<Component> host = SystemDef::monoCoroutineExcute;
  return host ? StartWaitThenCallback(*host, time, std::move(callback)) : nullptr;
}

void StartNextUpdateCallback(Component& monoThis, Action<> callback) {
  monoThis.StartRoutine(NextUpdateCallback<>(std::move(callback)));
}

void StartNextUpdateCallback(Action<> callback) {
  if (const Ref<Component> host = SystemDef::monoCoroutineExcute) StartNextUpdateCallback(*host, std::move(callback));
}

}  // namespace CoroutineEx
