#pragma once
// References that survive destruction, checked lists, and callbacks with an owner.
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

// Anything the engine can destroy while others still refer to it. Each has a place in one table, whose
// generation moves on when the object goes. For the main thread only, as all of the engine.
class Object {
 public:
  Object() {
    if (free_.empty()) free_.push_back(static_cast<std::uint32_t>(generations_.size())), generations_.push_back(0);
    place_ = free_.back(), free_.pop_back();
    generation_ = generations_[place_];
  }
  Object(const Object&) = delete;
  virtual ~Object() { Retire(), free_.push_back(place_); }

  void Retire() { generations_[place_] = generation_ + 1; }  // references are empty from here on

 private:
  template <class T>
  friend class Ref;
  // Never freed: statics of other files still hold objects when the program ends.
  static inline std::vector<std::uint32_t>& generations_ = *new std::vector<std::uint32_t>;
  static inline std::vector<std::uint32_t>& free_ = *new std::vector<std::uint32_t>;
  std::uint32_t place_, generation_;
};

// Frees an object when the frame ends, since its code may still be on the stack. References are empty at once.
void Bury(std::unique_ptr<Object> object);

// Refers to an object it does not own. Equal to nullptr once the object is destroyed; using it
// then throws, which ends the callback at fault and nothing else. Copies like a number.
template <class T>
class Ref {
 public:
  Ref(std::nullptr_t = nullptr) {}
  Ref(T* object) : object_(object) {
    if (const Object* base = object) place_ = base->place_, generation_ = base->generation_;
  }
  template <class U>
  requires std::is_base_of_v<T, U>
  Ref(const Ref<U>& other) : object_(other.object_), place_(other.place_), generation_(other.generation_) {}

  T* get() const { return object_ && Object::generations_[place_] == generation_ ? object_ : nullptr; }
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
  std::uint32_t place_ = 0, generation_ = 0;
};

// A record with several holders, or none: as with Ref, using an empty one throws.
template <class T>
struct Shared : std::shared_ptr<T> {
  using std::shared_ptr<T>::shared_ptr;
  Shared(std::shared_ptr<T> record) : std::shared_ptr<T>(std::move(record)) {}
  T* operator->() const { return this->get() ? this->get() : throw std::runtime_error(__PRETTY_FUNCTION__); }
  T& operator*() const { return *operator->(); }
};

// A vector that checks its index: indices arrive from the server and from tables.
template <class T>
struct List : std::vector<T> {
  using std::vector<T>::vector;
  decltype(auto) operator[](size_t index) { return this->at(index); }
  decltype(auto) operator[](size_t index) const { return this->at(index); }
};

// The first of those records that fits, or none.
template <class Pointer, class Fits>
Pointer First(const List<Pointer>& records, Fits fits) {
  for (const Pointer& record : records)
    if (std::invoke(fits, *record)) return record;
  return nullptr;
}
// The first whose member has that value: First(quests, &Quest::ID, id)
template <class Pointer, class Member, class Value>
Pointer First(const List<Pointer>& records, Member member, const Value& value) {
  return First(records, [&](const auto& record) { return std::invoke(member, record) == value; });
}

// ---- callbacks ----

// A caught fault: logged, and failing the test in which it happens unless the test expects it.
void Report(std::string_view fault);

// The engine calls everything in here: what fails ends alone, and the frame goes on.
template <class F>
void Guarded(F&& callback) {
  try {
    callback();
  } catch (const std::exception& fault) {
    Report(fault.what());
  }
}

// A callback for the length of a call: cheap, and not to be kept.
template <class... Args>
class Callback {
 public:
  template <class F>
  requires(std::invocable<F&, Args...> && !std::same_as<std::remove_cvref_t<F>, Callback>)
  Callback(F&& call)
      : call_(const_cast<void*>(static_cast<const void*>(std::addressof(call)))), run_([](void* it, Args... args) {
          (*static_cast<std::remove_reference_t<F>*>(it))(static_cast<Args>(args)...);
        }) {}
  void operator()(Args... args) const { run_(call_, static_cast<Args>(args)...); }

 private:
  void* call_;
  void (*run_)(void*, Args...);
};

// The part of a kept callback that doesn't depend on its arguments. All of them form a chain, in which a test looks for
// owners whose callbacks pile up.
struct Kept {
  static inline Kept* last = nullptr;
  Ref<Object> owner;
  bool owned = false;
  Kept *before = last, *after = nullptr;

  Kept() {
    if (last) last->after = this;
    last = this;
  }
  Kept(const Kept&) = delete;
  ~Kept() {
    (after ? after->before : last) = before;
    if (before) before->after = after;
  }
};

// A callback that somebody keeps. It does nothing once its owner is destroyed, so it may use its
// owner freely; without an owner it captures nothing. Calling an empty one does nothing.
template <class... Args>
class Action {
 public:
  Action(std::nullptr_t = nullptr) {}
  template <class F>
  Action(Ref<Object> owner, F call) : call_(std::make_shared<Call>(std::move(call))) {
    call_->owner = owner, call_->owned = true;
  }
  template <class F>
  requires std::convertible_to<F, void (*)(Args...)>
  Action(F call) : call_(std::make_shared<Call>(call)) {}

  explicit operator bool() const { return call_ && (call_->owner || !call_->owned); }
  void operator()(Args... args) const {
    if (const auto kept = call_; *this) (*kept)(args...);  // kept, since it may replace this very action
  }
  friend bool operator==(const Action& a, const Action& b) { return a.call_ == b.call_; }

 private:
  struct Call : std::function<void(Args...)>, Kept {
    using std::function<void(Args...)>::function;
  };
  std::shared_ptr<Call> call_;
};

// Several callbacks, run in the order they were added. One that fails leaves the others running.
template <class... Args>
struct Event : List<Action<Args...>> {
  void Add(Action<Args...> action) {
    std::erase_if(*this, [](const auto& one) { return !one; });  // whose owner has gone
    this->push_back(std::move(action));
  }
  void Remove(const Action<Args...>& action) { std::erase(*this, action); }
  void Clear() { this->clear(); }
  void operator()(Args... args) const {
    for (const auto& action : Event(*this)) Guarded([&] { action(args...); });
  }
};

// Undoes something however its scope ends, also when a routine fails or is stopped at a wait.
struct Finally {
  Action<> undo;
  ~Finally() { Guarded(undo); }
};

}  // namespace engine
