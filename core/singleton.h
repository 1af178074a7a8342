#pragma once
#include <mutex>

#include "engine/engine.h"

// A list of all existing singletons. Tests destroy them with ResetAll, so that the next test begins without any.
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

// Process-wide instance of a plain manager, made on first use. It is an engine object, so that its callbacks,
// references and routines end with it.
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
  static void Reset() { engine::DeleteLater(std::move(m_instance)); }  // freed later, since its own code may be running

 private:
  static inline std::unique_ptr<T> m_instance;
};

// The same for managers that several threads use. Reset replaces the instance instead of removing it.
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
