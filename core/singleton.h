#pragma once
#include <mutex>

#include "engine/engine.h"

// Destroys the instances that Singleton and CSingletonMono have created. Tests call ResetAll, so that the next test
// begins without any instance.
class Singletons {
 public:
  static void Register(void (*reset)()) { resets_.push_back(reset); }
  static void ResetAll() {
    while (!resets_.empty()) {  // the newest first, since a singleton may use older ones
      const auto reset = resets_.back();
      resets_.pop_back();
      reset();
    }
  }

 private:
  static inline std::vector<void (*)()> resets_;
};

// Base of managers that are not components. The manager's only instance is created on first use. The manager is an
// engine::Object, so that its callbacks and routines stop when it is destroyed.
template <class T>
class Singleton : public engine::Object {
 public:
  static T& Instance() {
    if (!m_instance) {
      m_instance = std::make_unique<T>();
      Singletons::Register(&Reset);
    }
    return *m_instance;
  }
  // The instance is not freed at once, since it may itself have called this function.
  static void Reset() { engine::DeleteLater(std::move(m_instance)); }

 private:
  static inline std::unique_ptr<T> m_instance;
};

// Like Singleton, but for managers that several threads use. Reset replaces an existing instance by a new one. The old
// instance lives on until no thread uses it any more. Singletons::ResetAll does not affect these managers.
template <class T>
class SingletonTS {
 public:
  static std::shared_ptr<T> instance() {
    const std::lock_guard lock(padlock);
    if (!m_instance) m_instance = std::make_shared<T>();
    return m_instance;
  }
  static void Reset() {
    const std::lock_guard lock(padlock);
    if (m_instance) m_instance = std::make_shared<T>();
  }

 private:
  static inline std::mutex padlock;
  static inline std::shared_ptr<T> m_instance;
};
