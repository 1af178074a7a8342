#include "core/key_value_dictionary_observable.h"

COMPONENT(ControllerObjectMono, Component) {}

Shared<KeyValueDictionaryObservable::KVD_Value> KeyValueDictionaryObservable::GetKVD(const std::string& name) const {
  const auto found = _kvd.find(name);
  return found == _kvd.end() ? nullptr : found->second;
}

void KeyValueDictionaryObservable::SetVal(const std::string& name, bool value, Ref<engine::Object> controller) {
  // `existing` keeps the entry alive: Set notifies the controller, which may remove the entry from _kvd.
  if (const Shared<KVD_Value> existing = GetKVD(name)) {
    existing->Value.Set(value);  // notifies the previous controller, not the new one
    existing->Controller = controller;
    return;
  }
  const Shared<KVD_Value> entry = std::make_shared<KVD_Value>();
  _kvd[name] = entry;
  entry->Value.Set(value);  // notifies nobody, since the listener is only added below
  entry->Controller = controller;
  entry->Value.Changed.Add({&*entry, [self = &*entry](bool) {
    if (auto* current = dynamic_cast<IControllerObjectBase*>(self->Controller.get())) current->Notifier()();
  }});
}
