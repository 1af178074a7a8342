#include "engine/workers.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace engine {

namespace {

// Never destroyed, since its threads never end.
struct Workers {
  std::mutex lock;
  std::condition_variable work_added;
  std::deque<std::function<void()>> waiting;

  Workers() {
    const unsigned others = std::max(std::thread::hardware_concurrency(), 2u) - 1;
    for (unsigned i = 0; i < others; ++i) std::thread([this] { Work(); }).detach();
  }
  [[noreturn]] void Work() {
    for (std::unique_lock held(lock);;) {
      work_added.wait(held, [this] { return !waiting.empty(); });
      const std::function<void()> work = std::move(waiting.front());
      waiting.pop_front();
      held.unlock();
      work();
      held.lock();
    }
  }
};

}  // namespace

void RunOnWorker(std::function<void()> work) {
  static Workers& workers = *new Workers;
  {
    const std::lock_guard held(workers.lock);
    workers.waiting.push_back(std::move(work));
  }
  workers.work_added.notify_one();
}

}  // namespace engine
