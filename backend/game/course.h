#pragma once
#include <coroutine>
#include <exception>
#include <memory>

#include "engine/object.h"

namespace backend {

// The return type of coroutines on the server. Such a function shows a whole course of events, and waits between its
// steps. `Start` runs it until it waits for the first time; `co_await` runs it to its end. A Course owns its coroutine:
// when the Course is destroyed, the coroutine doesn't continue.
class [[nodiscard]] Course {
 public:
  struct Promise {
    std::coroutine_handle<> caller = std::noop_coroutine();  // the coroutine that continues when this one has ended
    std::exception_ptr error;                                // for the caller

    Course get_return_object() { return Course(this); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept {
      struct ContinueCaller : std::suspend_always {
        std::coroutine_handle<> await_suspend(Handle ended) noexcept { return ended.promise().caller; }
      };
      return ContinueCaller{};
    }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }
  };

  Course() = default;
  void Start() { handle().resume(); }

  // The compiler calls these functions for `co_await`.
  bool await_ready() const { return false; }
  std::coroutine_handle<> await_suspend(std::coroutine_handle<> caller) {
    promise_->caller = caller;
    return handle();
  }
  void await_resume() {
    if (promise_->error) std::rethrow_exception(promise_->error);
  }

 private:
  using Handle = std::coroutine_handle<Promise>;
  struct DestroyCoroutine {
    void operator()(Promise* promise) { Handle::from_promise(*promise).destroy(); }
  };
  explicit Course(Promise* promise) : promise_(promise) {}
  Handle handle() { return Handle::from_promise(*promise_); }

  std::unique_ptr<Promise, DestroyCoroutine> promise_;
};

}  // namespace backend

// Only member functions without parameters can be such coroutines: parameters could refer to data that is gone after a
// wait.
template <std::derived_from<engine::Object> Owner>
struct std::coroutine_traits<backend::Course, Owner&> {
  using promise_type = backend::Course::Promise;
};
