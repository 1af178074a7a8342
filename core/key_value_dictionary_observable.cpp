#include "core/key_value_dictionary_observable.h"

COMPONENT(ControllerObjectMono, Component) {}

Shared<KeyValueDictionaryObservable::KVD_Value> KeyValueDictionaryObservable::GetKVD(const std::string& hash) const {
  const auto found = _kvd.find(hash);
  return found == _kvd.end() ? nullptr : found->second;
}

void KeyValueDictionaryObservable::SetVal(const std::string& hash, bool value, Ref<engine::Object> controller) {
  if (const Shared<KVD_Value> existing = GetKVD(hash)) {  // shared, since the notified controller may remove the flag
    existing->Value.Set(value);
    existing->Controller = controller;
    return;
  }
  const Shared<KVD_Value> entry = _kvd[hash] = std::make_shared<KVD_Value>();
  entry->Value.Set(value);
  entry->Controller = controller;
  entry->Value.Changed.Add({&*entry, [self = &*entry](bool) {
    if (auto* controller = dynamic_cast<IControllerObjectBase*>(self->Controller.get())) controller->Notifier()();
  }});
}
