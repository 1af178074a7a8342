#pragma once
#include <coroutine>
#include <exception>
#include <memory>

namespace backend {

// The return type of coroutines, which describe a course of events: a function that waits between its steps. `Start`
// runs a coroutine until it waits for the first time, and `co_await` runs it to its end. When a Course is destroyed,
// its coroutine ends.
class [[nodiscard]] Course {
 public:
  struct promise_type {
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
  using Handle = std::coroutine_handle<promise_type>;
  struct DestroyCoroutine {
    void operator()(promise_type* promise) { Handle::from_promise(*promise).destroy(); }
  };
  explicit Course(promise_type* promise) : promise_(promise) {}
  Handle handle() { return Handle::from_promise(*promise_); }

  std::unique_ptr<promise_type, DestroyCoroutine> promise_;
};

}  // namespace backend
