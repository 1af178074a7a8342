#pragma once
// The clocks, and routines: coroutines that can wait for a time or a frame.
#include <coroutine>
#include <exception>
#include <optional>

#include "engine/object.h"

namespace engine {

// The time by which the game runs.
struct Clock {
  // True in tests and headless runs, which decide how far each frame advances the time. Frames then wait for the
  // network.
  static inline bool stepped = true;
  static constexpr double FixedStep = 0.02;  // real seconds between fixed steps
  static constexpr double Tolerance = 1e-6;  // more than the rounding error of added frame times
  static inline int frame = 0;
  static inline int step = 0;          // number of fixed steps since the start
  static inline bool in_step = false;  // true while a fixed step runs
  static inline float elapsed = 0;     // real seconds since the last frame
  static inline float scale = 1;       // game seconds per real second; 0 stops the game
  static inline float delta = 0;       // game seconds since the last frame; in a fixed step, the length of that step
  static inline double now = 0;        // game seconds since the start
  static inline double real = 0;       // real seconds since the start
};

enum class Until { Frame, RealTime, EndOfFrame, FixedStep };

struct Wait {
  float seconds = 0;
  Until until = Until::Frame;
};
struct Seconds : Wait {
  explicit Seconds(float value) : Wait{value} {}
};
struct RealSeconds : Wait {
  explicit RealSeconds(float value) : Wait{value, Until::RealTime} {}
};
struct NextFrame : Wait {};
// Until the frame has been drawn.
struct EndOfFrame : Wait {
  EndOfFrame() : Wait{0, Until::EndOfFrame} {}
};
struct NextFixedStep : Wait {
  NextFixedStep() : Wait{0, Until::FixedStep} {}
};

// Parameter types that are safe in a coroutine: none that point to data of the caller, which may be gone after a wait.
template <class T>
concept Keepable = !std::is_reference_v<T> && !std::is_pointer_v<T> && !std::same_as<T, std::string_view>;

// The return type of coroutines. They wait with `co_await NextFrame{}`, `co_await Seconds{0.3f}` or `co_await Other()`,
// each a statement of its own. A routine that is a member of an engine object ends when that object is destroyed, and
// so do the routines that wait for it.
class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, {})) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(handle_, other.handle_);
    return *this;
  }
  ~Routine() {
    if (handle_) handle_.destroy();
  }

 private:
  friend class Running;
  Routine() = default;
  explicit Routine(Handle handle) : handle_(handle) {}
  Handle handle_;
};

struct Routine::promise_type {
  std::optional<Ref<Object>> host;  // the object whose member function this is; none for a free function
  Wait wait;
  Routine inner;  // the routine for which this one waits
  std::exception_ptr error;

  promise_type() = default;
  template <std::derived_from<Object> Host>
  promise_type(Host& host, auto&...) : host(&host) {}

  Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { error = std::current_exception(); }
  std::suspend_always await_transform(Wait time) {
    wait = time;
    return {};
  }
  std::suspend_always await_transform(Routine other) {
    inner = std::move(other);
    return {};
  }
};

// A routine that was started. A Ref to it turns empty when it ends or is stopped.
class Running : public Object {
 public:
  Running(Routine routine, Ref<Object> host);
  void Stop();  // ends it at its current wait; a routine that stops itself runs on until its next one

 private:
  friend class Routines;
  void Resume();
  bool IsOver() const;

  std::vector<Routine> chain_;  // each routine waits for the next one
  Ref<Object> host_;
  Wait wait_;
  int earliest_frame_ = 0;  // the first frame in which it may go on
  double end_time_ = 0;
  bool on_stack_ = false, ended_ = false;
};

// All running routines, in the order in which they were started.
class Routines {
 public:
  static Ref<Running> Start(Routine routine, Ref<Object> host);
  static void Stop(const Object& host);
  static void Run(Until point);
  static size_t Count() { return all_.size(); }

 private:
  static inline std::vector<std::unique_ptr<Running>>& all_ = *new std::vector<std::unique_ptr<Running>>;
};

}  // namespace engine

template <class First, class... Rest>
struct std::coroutine_traits<engine::Routine, First, Rest...> {
  static_assert(engine::Keepable<First> || std::derived_from<std::remove_cvref_t<First>, engine::Object>,
      "a routine is a member of an engine object, or a function");
  static_assert((engine::Keepable<Rest> && ...), "a routine takes values, Ref and Shared");
  using promise_type = engine::Routine::promise_type;
};
