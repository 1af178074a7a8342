#pragma once
// The clocks, and functions that wait.
#include <coroutine>
#include <exception>
#include <optional>

#include "engine/object.h"

namespace engine {

// Everything that tells time reads it here; a stepped run advances it as it likes.
struct Clock {
  static constexpr double FixedStep = 0.02;  // real seconds between fixed steps
  static constexpr double Tolerance = 1e-6;  // sums of frame times fall short of a text's decimal value by less
  static inline int frame = 0;
  static inline int step = 0;          // counts the fixed steps
  static inline bool in_step = false;  // a fixed step is running
  static inline float elapsed = 0;     // real seconds since the last frame
  static inline float scale = 1;       // of game time; 0 stands still
  static inline float delta = 0;       // game seconds since the last frame; within a fixed step, its length
  static inline double now = 0;        // seconds of game time
  static inline double real = 0;       // seconds since the start, at every scale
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
struct EndOfFrame : Wait {
  EndOfFrame() : Wait{0, Until::EndOfFrame} {}
};  // when the frame has been drawn
struct NextFixedStep : Wait {
  NextFixedStep() : Wait{0, Until::FixedStep} {}
};

// What a routine can keep while it waits: nothing that points into its caller.
template <class T>
concept Keepable = !std::is_reference_v<T> && !std::is_pointer_v<T> && !std::same_as<T, std::string_view>;

// A function that waits: `co_await NextFrame{}`, `co_await Seconds{0.3f}`, `co_await Other()`, each a
// statement of its own. A member of an engine object ends with that object, whoever waits for it.
class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, {})) {}
  Routine& operator=(Routine&& other) noexcept { return std::swap(handle_, other.handle_), *this; }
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
  std::optional<Ref<Object>> host;  // none for a plain function
  Wait wait;
  Routine inner;  // the routine that this one waits for
  std::exception_ptr error;

  promise_type() = default;
  template <std::derived_from<Object> Host>
  promise_type(Host& host, auto&...) : host(&host) {}

  Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { error = std::current_exception(); }
  std::suspend_always await_transform(Wait time) { return wait = time, std::suspend_always{}; }
  std::suspend_always await_transform(Routine other) { return inner = std::move(other), std::suspend_always{}; }
};

// A routine that was started. It is destroyed when it ends or is stopped, so a Ref tells whether it still runs.
class Running : public Object {
 public:
  Running(Routine routine, Ref<Object> host);
  void Stop();  // at the wait where it stands; one that is in the middle of a stretch finishes it

 private:
  friend class Routines;
  void Resume();
  bool Due() const;

  std::vector<Routine> chain_;  // each waits for the next
  Ref<Object> host_;
  Wait wait_;
  int frame_ = 0;  // the first one in which it can go on
  double due_ = 0;
  bool on_stack_ = false, ended_ = false;
};

// All that run, in the order in which they were started.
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
