#pragma once
// References that notice when their object is destroyed, lists that check their index, and callbacks with an owner.
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

// Base class of everything that a Ref can refer to. For the main thread only.
class Object {
 public:
  Object() {
    if (free_slots_.empty()) {
      free_slots_.push_back(static_cast<std::uint32_t>(generations_.size()));
      generations_.push_back(0);
    }
    slot_ = free_slots_.back();
    free_slots_.pop_back();
    generation_ = generations_[slot_];
  }
  Object(const Object&) = delete;
  virtual ~Object() {
    InvalidateRefs();
    free_slots_.push_back(slot_);
  }

  // Makes all Refs to this object empty. A Ref is only valid while its generation number equals the object's number in
  // generations_.
  void InvalidateRefs() { generations_[slot_] = generation_ + 1; }

 private:
  template <class T>
  friend class Ref;
  // These lists are never freed. While the program ends, static variables of other files may still destroy objects, and
  // ~Object needs the lists.
  static inline std::vector<std::uint32_t>& generations_ = *new std::vector<std::uint32_t>;
  static inline std::vector<std::uint32_t>& free_slots_ = *new std::vector<std::uint32_t>;
  std::uint32_t slot_, generation_;  // slot_ is the object's index in generations_
};

// Makes each Ref to the object empty immediately. The object is only freed at the end of the frame, since one of its
// functions may still be running.
void DeleteLater(std::unique_ptr<Object> object);

// A reference that does not own its object. Once the object is destroyed, the reference equals nullptr, and
// dereferencing it throws. The engine catches the exception, so that it ends only the current callback.
template <class T>
class Ref {
 public:
  Ref(std::nullptr_t = nullptr) {}
  Ref(T* object) : object_(object) {
    if (const Object* base = object) {
      slot_ = base->slot_;
      generation_ = base->generation_;
    }
  }
  template <class U>
  requires std::is_base_of_v<T, U>
  Ref(const Ref<U>& other) : object_(other.object_), slot_(other.slot_), generation_(other.generation_) {}

  T* get() const { return object_ && Object::generations_[slot_] == generation_ ? object_ : nullptr; }
  T* operator->() const { return get() ? object_ : throw std::runtime_error(__PRETTY_FUNCTION__); }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return get(); }
  template <class U>
  Ref<U> As() const {
    return dynamic_cast<U*>(get());
  }
  friend bool operator==(const Ref& a, const Ref& b) { return a.get() == b.get(); }

 private:
  template <class U>
  friend class Ref;
  T* object_ = nullptr;
  std::uint32_t slot_ = 0, generation_ = 0;
};

// A shared_ptr that throws when it is dereferenced while empty, as Ref does.
template <class T>
struct Shared : std::shared_ptr<T> {
  using std::shared_ptr<T>::shared_ptr;
  Shared(std::shared_ptr<T> record) : std::shared_ptr<T>(std::move(record)) {}
  T* operator->() const { return this->get() ? this->get() : throw std::runtime_error(__PRETTY_FUNCTION__); }
  T& operator*() const { return *operator->(); }
};

// A vector whose [] checks the index, since indices come from the server and from data tables.
template <class T>
struct List : std::vector<T> {
  using std::vector<T>::vector;
  decltype(auto) operator[](size_t index) { return this->at(index); }
  decltype(auto) operator[](size_t index) const { return this->at(index); }
};

// Returns the first record for which `predicate` is true, or an empty pointer.
template <class Pointer, class Predicate>
Pointer First(const List<Pointer>& records, Predicate predicate) {
  for (const Pointer& record : records)
    if (std::invoke(predicate, *record)) return record;
  return nullptr;
}
// Returns the first record whose member has this value: First(quests, &Quest::ID, id)
template <class Pointer, class Member, class Value>
Pointer First(const List<Pointer>& records, Member member, const Value& value) {
  return First(records, [&](const auto& record) { return std::invoke(member, record) == value; });
}

// ---- callbacks ----

// Logs an error, such as a caught exception. The error also fails the running test, unless the test expects it.
void Report(std::string_view fault);

// Runs a callback. An exception ends only this callback, and is reported. The engine runs all callbacks this way.
template <class F>
void Guarded(F&& callback) {
  try {
    callback();
  } catch (const std::exception& fault) {
    Report(fault.what());
  }
}

// A type for parameters that take any function. It only points to the caller's function object, so it must not be
// stored.
template <class... Args>
class Callback {
 public:
  template <class F>
  requires(std::invocable<F&, Args...> && !std::same_as<std::remove_cvref_t<F>, Callback>)
  Callback(F&& call)
      : call_(const_cast<void*>(static_cast<const void*>(std::addressof(call)))),
        run_([](void* function, Args... args) {
          (*static_cast<std::remove_reference_t<F>*>(function))(static_cast<Args>(args)...);
        }) {}
  void operator()(Args... args) const { run_(call_, static_cast<Args>(args)...); }

 private:
  void* call_;
  void (*run_)(void*, Args...);
};

// The part of an Action that doesn't depend on its argument types. All instances form a linked list, so that a test can
// count the callbacks of each owner.
struct StoredCallback {
  static inline StoredCallback* last = nullptr;
  Ref<Object> owner;
  bool has_owner = false;  // stays true when the owner is destroyed
  StoredCallback *previous = last, *next = nullptr;

  StoredCallback() {
    if (last) last->next = this;
    last = this;
  }
  StoredCallback(const StoredCallback&) = delete;
  ~StoredCallback() {
    if (previous) previous->next = next;
    if (next)
      next->previous = previous;
    else
      last = previous;
  }
};

// A callback that can be stored. Calling it does nothing if it is empty or its owner was destroyed. So the callback can
// safely use its owner.
template <class... Args>
class Action {
 public:
  Action(std::nullptr_t = nullptr) {}
  template <class F>
  Action(Ref<Object> owner, F call) : call_(std::make_shared<Call>(std::move(call))) {
    call_->owner = owner;
    call_->has_owner = true;
  }
  // Without an owner, `call` must not capture anything, since a captured object could be destroyed before the call.
  template <class F>
  requires std::convertible_to<F, void (*)(Args...)>
  Action(F call) : call_(std::make_shared<Call>(call)) {}

  explicit operator bool() const { return call_ && (call_->owner || !call_->has_owner); }
  void operator()(Args... args) const {
    // `call` keeps the function alive while it runs, even if the function assigns another callback to this Action.
    if (const auto call = call_; *this) (*call)(args...);
  }
  friend bool operator==(const Action& a, const Action& b) { return a.call_ == b.call_; }

 private:
  struct Call : std::function<void(Args...)>, StoredCallback {
    using std::function<void(Args...)>::function;
  };
  std::shared_ptr<Call> call_;
};

// A list of callbacks that run in the order in which they were added. If a callback throws, the others still run.
template <class... Args>
struct Event : List<Action<Args...>> {
  void Add(Action<Args...> action) {
    std::erase_if(*this, [](const auto& listener) { return !listener; });  // drops callbacks whose owner was destroyed
    this->push_back(std::move(action));
  }
  void Remove(const Action<Args...>& action) { std::erase(*this, action); }
  void Clear() { this->clear(); }
  void operator()(Args... args) const {
    const Event listeners = *this;  // a copy, since a callback may change the list
    for (const auto& action : listeners) Guarded([&] { action(args...); });
  }
};

// Calls `action` at the end of its scope, even if an exception ends the scope. In a coroutine, `action` is also called
// if the coroutine is stopped while it waits.
struct Finally {
  Action<> action;
  ~Finally() { Guarded(action); }
};

}  // namespace engine
