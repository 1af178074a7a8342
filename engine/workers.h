#pragma once
// What the other processors can do while the main thread goes on, such as unpacking pictures. It changes nothing that
// others see; who needs the result waits for it.
#include <functional>
#include <future>

namespace engine {

void OnWorker(std::function<void()> work);

template <class F>
auto InBackground(F work) {
  auto task = std::make_shared<std::packaged_task<decltype(work())()>>(std::move(work));
  OnWorker([task] { (*task)(); });
  return task->get_future();
}

}  // namespace engine
