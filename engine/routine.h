#pragma once
// The engine's clock, and routines: coroutines that can wait for a time or for a point of a frame.
#include <coroutine>
#include <exception>
#include <optional>

#include "engine/object.h"

namespace engine {

struct Clock {
  // Whether the program itself chooses the length of each frame, as in tests and headless runs. Then the "real" seconds
  // below are simulated, too, and can pass much faster than in reality.
  static inline bool simulated = true;
  static constexpr double FixedStep = 0.02;  // real seconds between two fixed steps, which call OnFixedStep
  static constexpr double Tolerance = 1e-6;  // seconds; allows for rounding errors in sums of frame times
  static inline int frame = 0;
  static inline int step = 0;          // number of fixed steps since the start
  static inline bool in_step = false;  // whether a fixed step is running
  static inline float real_delta = 0;  // real seconds since the last frame
  static inline float scale = 1;       // game seconds per real second; 0 stops the game
  static inline float delta = 0;       // game seconds since the last frame; in a fixed step, since the last fixed step
  static inline double now = 0;        // game seconds since the start
  static inline double real = 0;       // real seconds since the start
};

// The point of a frame at which a waiting routine continues.
enum class Until {
  Frame,       // after OnFrame; the duration of the wait is in game seconds
  RealTime,    // also after OnFrame; the duration of the wait is in real seconds
  EndOfFrame,  // after drawing
  FixedStep,   // after OnFixedStep
};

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
// Waits until the current frame has been drawn.
struct EndOfFrame : Wait {
  EndOfFrame() : Wait{0, Until::EndOfFrame} {}
};
struct NextFixedStep : Wait {
  NextFixedStep() : Wait{0, Until::FixedStep} {}
};

// Parameter types that are safe in a coroutine. Types that point to the caller's data are not, since the data may be
// gone after a wait.
template <class T>
concept Keepable = !std::is_reference_v<T> && !std::is_pointer_v<T> && !std::same_as<T, std::string_view>;

// The return type of coroutines. They wait with `co_await NextFrame{}`, `co_await Seconds{0.3f}` or
// `co_await OtherRoutine()`. If the object of a member function is destroyed during a wait, the function doesn't
// continue, and neither do the routines that wait for it.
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
  friend class RunningRoutine;
  Routine() = default;
  explicit Routine(Handle handle) : handle_(handle) {}
  Handle handle_;
};

struct Routine::promise_type {
  std::optional<Ref<Object>> host;  // the object on which the routine was called; none for a free function
  Wait wait;
  Routine inner;  // the routine for which this one begins to wait
  std::exception_ptr error;

  promise_type() = default;
  // The compiler passes the routine's parameters. For a member function, the first one is the object.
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

// A routine that was started, with the routines for which it waits. It ends when its owner, usually the component that
// started it, is destroyed. A Ref to it becomes empty when the routine ends.
class RunningRoutine : public Object {
 public:
  RunningRoutine(Routine routine, Ref<Object> owner);
  void Stop();  // a waiting routine ends at once; a routine that stops itself runs on until its next wait

 private:
  friend class Routines;
  void Resume();
  bool RunToNextWait();  // returns false if the routine has ended instead
  bool IsWaitOver() const;

  std::vector<Routine> chain_;  // each routine waits for the next one in the list
  Ref<Object> owner_;
  Wait wait_;
  int earliest_frame_ = 0;  // the first frame in which the wait may end
  double wait_end_ = 0;     // by Clock::real or Clock::now, depending on the wait
  bool executing_ = false, ended_ = false;
};

// All running routines, in the order in which they were started.
class Routines {
 public:
  static Ref<RunningRoutine> Start(Routine routine, Ref<Object> owner);
  static void Stop(const Object& owner);  // stops all routines of this owner
  static void Run(Until point);           // resumes the routines whose wait ends at this point of the frame
  static size_t Count() { return all_.size(); }

 private:
  static inline std::vector<std::unique_ptr<RunningRoutine>>& all_ = *new std::vector<std::unique_ptr<RunningRoutine>>;
};

}  // namespace engine

template <class First, class... Rest>
struct std::coroutine_traits<engine::Routine, First, Rest...> {
  static_assert(engine::Keepable<First> || std::derived_from<std::remove_cvref_t<First>, engine::Object>,
      "a routine is a member function of an engine object, or takes its first parameter by value");
  static_assert((engine::Keepable<Rest> && ...),
      "a routine must not take references, pointers or string_views, since their data may be gone after a wait");
  using promise_type = engine::Routine::promise_type;
};
