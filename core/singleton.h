#pragma once
#include <mutex>

#include "engine/engine.h"

// Managers that exist. A program ends with them; a test ends them, so that the next one begins with none.
class Singletons {
 public:
  static void Made(void (*reset)()) { resets_.push_back(reset); }
  static void ResetAll() {
    while (!resets_.empty()) {  // the last first: it may use those before it
      const auto reset = resets_.back();
      resets_.pop_back();
      reset();
    }
  }

 private:
  static inline std::vector<void (*)()> resets_;
};

// Process-wide instance of a plain manager, made on first use. It is an engine object, so that its
// callbacks, references and routines end with it.
template <class T>
class Singleton : public engine::Object {
 public:
  static T& Instance() {
    if (!m_instance) {
      m_instance = std::make_unique<T>();
      Singletons::Made(&Reset);
    }
    return *m_instance;
  }
  static void Reset() { engine::Bury(std::move(m_instance)); }  // whose own code may have asked for it

 private:
  static inline std::unique_ptr<T> m_instance;
};

// The same for managers that several threads use. A reset replaces the instance, and never leaves none.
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
