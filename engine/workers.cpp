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
  std::condition_variable more;
  std::deque<std::function<void()>> waiting;

  Workers() {
    const unsigned others = std::max(std::thread::hardware_concurrency(), 2u) - 1;
    for (unsigned i = 0; i < others; ++i) std::thread([this] { Work(); }).detach();
  }
  [[noreturn]] void Work() {
    for (std::unique_lock held(lock);;) {
      more.wait(held, [this] { return !waiting.empty(); });
      const std::function<void()> work = std::move(waiting.front());
      waiting.pop_front();
      held.unlock();
      work();
      held.lock();
    }
  }
};

}  // namespace

void OnWorker(std::function<void()> work) {
  static Workers& workers = *new Workers;
  {
    const std::lock_guard held(workers.lock);
    workers.waiting.push_back(std::move(work));
  }
  workers.more.notify_one();
}

}  // namespace engine
