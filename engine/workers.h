#pragma once
// Runs work on other threads, such as decoding pictures. It must not change anything that other threads use. Whoever
// needs the result waits for its future.
#include <functional>
#include <future>

namespace engine {

void RunOnWorker(std::function<void()> work);

template <class F>
auto InBackground(F work) {
  auto task = std::make_shared<std::packaged_task<decltype(work())()>>(std::move(work));
  RunOnWorker([task] { (*task)(); });
  return task->get_future();
}

}  // namespace engine
