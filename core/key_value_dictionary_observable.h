#pragma once
#include <unordered_map>

#include "engine/engine.h"

// A value that raises an event when it changes.
template <class T>
class Observable {
 public:
  explicit Observable(T value = {}) : value_(std::move(value)) {}
  engine::Event<T> Changed;

  const T& Value() const { return value_; }
  void Set(T value) {
    if (value_ != value) {
      value_ = std::move(value);
      Changed(value_);
    }
  }

 private:
  T value_;
};

// Holds the callback that is called when a flag in a KeyValueDictionaryObservable (see below) changes.
class IControllerObjectBase {
 public:
  virtual ~IControllerObjectBase() = default;
  virtual const std::string& ContextOfNotify() const = 0;           // not used at present
  virtual void SetContextOfNotify(const std::string& context) = 0;  // not used at present
  virtual const Action<>& Notifier() const = 0;
  // Sets the notifier if there is none yet. An empty Action removes the current notifier.
  virtual void SetNotifier(const Action<>& notifier) = 0;
};

// Adds an implementation of IControllerObjectBase to a base class.
template <class Base>
class WithNotifier : public Base, public IControllerObjectBase {
 public:
  const std::string& ContextOfNotify() const override { return _context; }
  void SetContextOfNotify(const std::string& context) override { _context = context; }
  const Action<>& Notifier() const override { return _callback; }
  void SetNotifier(const Action<>& notifier) override {
    if (!notifier || !_callback) _callback = notifier;
  }

 private:
  std::string _context;
  Action<> _callback;
};
class ControllerObject : public WithNotifier<engine::Object> {};
class ControllerObjectMono : public WithNotifier<Component> {};

// Named flags, each with a controller that is notified of changes.
class KeyValueDictionaryObservable {
 public:
  struct KVD_Value : engine::Object {
    Observable<bool> Value;
    Ref<engine::Object> Controller;  // implements IControllerObjectBase
  };

  Shared<KVD_Value> GetKVD(const std::string& name) const;  // null if there is no such flag
  Observable<bool>& GetVal(const std::string& name) const { return GetKVD(name)->Value; }
  void SetVal(const std::string& name, bool value, Ref<engine::Object> controller);
  void Remove(const std::string& name) { _kvd.erase(name); }
  void Clear() { _kvd.clear(); }

 private:
  std::unordered_map<std::string, Shared<KVD_Value>> _kvd;
};
