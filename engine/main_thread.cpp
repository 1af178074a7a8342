#include "engine/main_thread.h"

#include <algorithm>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/phases.h"
#include "engine/routine.h"

namespace engine {

static const std::thread::id main_thread = std::this_thread::get_id();
static std::mutex& posted_calls_mutex = *new std::mutex;
static std::vector<std::function<void()>>& posted_calls = *new std::vector<std::function<void()>>;

bool MainThread::IsCurrent() { return std::this_thread::get_id() == main_thread; }

void MainThread::Post(std::function<void()> call) {
  const std::lock_guard lock(posted_calls_mutex);
  posted_calls.push_back(std::move(call));
}

void MainThread::WaitForFrame(std::chrono::steady_clock::time_point due) {
  constexpr std::chrono::milliseconds MinWait{4};  // downloads get this much time even if the next frame is due already
  const auto remaining = std::chrono::floor<std::chrono::milliseconds>(due - std::chrono::steady_clock::now());
  RunTransfers(static_cast<int>(std::max(remaining, MinWait).count()));
  std::this_thread::sleep_until(due);
}

static void RunNetwork() {
  if (MainThread::wait_for_network) {
    MainThread::wait_for_network();
    return;
  }
  int wait_milliseconds = 0;  // how long RunSockets and RunTransfers may each wait for data
  // Time-outs are measured with the simulated clock, which can run much faster than real time. So each frame waits up
  // to 2 milliseconds for data. Without this wait, requests would time out before the server can answer.
  if (Clock::simulated) wait_milliseconds = HasOpenSockets() && HasRunningTransfers() ? 1 : 2;
  RunSockets(wait_milliseconds);
  RunTransfers(wait_milliseconds);
}

static void RunPostedCalls() {
  std::vector<std::function<void()>> calls;
  {
    const std::lock_guard lock(posted_calls_mutex);
    calls.swap(posted_calls);
  }
  for (const auto& call : calls) Guarded(call);
}

void RunIo() {
  RunNetwork();
  RunPostedCalls();
  RunSounds();
  SaveSettingsWhenDue();
}

}  // namespace engine
