#include "engine/workers.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace engine {

namespace {

// The worker threads, and the work that waits for them. The only instance is never destroyed, because the threads use
// it until the process ends.
struct Workers {
  std::mutex mutex;  // protects `waiting`
  std::condition_variable work_added;
  std::deque<std::function<void()>> waiting;

  Workers() {
    const unsigned thread_count = std::max(std::thread::hardware_concurrency(), 2u) - 1;
    for (unsigned i = 0; i < thread_count; ++i) std::thread([this] { RunWaitingWork(); }).detach();
  }
  [[noreturn]] void RunWaitingWork() {
    std::unique_lock lock(mutex);
    while (true) {
      work_added.wait(lock, [this] { return !waiting.empty(); });
      const std::function<void()> work = std::move(waiting.front());
      waiting.pop_front();
      lock.unlock();
      work();
      lock.lock();
    }
  }
};

}  // namespace

void RunOnWorker(std::function<void()> work) {
  static Workers& workers = *new Workers;
  {
    const std::lock_guard lock(workers.mutex);
    workers.waiting.push_back(std::move(work));
  }
  workers.work_added.notify_one();
}

}  // namespace engine
