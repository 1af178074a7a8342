#pragma once
// Runs work such as decoding pictures on other threads. The work must not change data that other threads use, and must
// not use data that other threads change.
#include <functional>
#include <future>

namespace engine {

void RunOnWorker(std::function<void()> work);

// Like RunOnWorker, but returns a future for the result of `work`.
template <class F>
auto RunInBackground(F work) {
  auto task = std::make_shared<std::packaged_task<decltype(work())()>>(std::move(work));
  RunOnWorker([task] { (*task)(); });
  return task->get_future();
}

}  // namespace engine
