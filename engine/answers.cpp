#include "engine/answers.h"

#include <algorithm>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/object.h"
#include "engine/phases.h"

namespace engine {

static const std::thread::id main_thread = std::this_thread::get_id();
static std::mutex& posting = *new std::mutex;
static std::vector<std::function<void()>>& posted = *new std::vector<std::function<void()>>;

bool Answers::OnMainThread() { return std::this_thread::get_id() == main_thread; }

void Answers::Post(std::function<void()> call) {
  const std::lock_guard lock(posting);
  posted.push_back(std::move(call));
}

void Answers::Await(std::chrono::steady_clock::time_point frame) {
  constexpr std::chrono::milliseconds Least{4};  // downloads get this time even when drawing takes longer than a frame
  const auto rest = std::chrono::floor<std::chrono::milliseconds>(frame - std::chrono::steady_clock::now());
  RunTransfers(static_cast<int>(std::max(rest, Least).count()));
  std::this_thread::sleep_until(frame);
}

void RunAnswers() {
  constexpr int Wait = 2;
  if (Answers::await_all) {
    Answers::await_all();
  } else {
    const int wait = !Answers::stepped ? 0 : SocketsOpen() && TransfersOpen() ? Wait / 2 : Wait;
    RunSockets(wait);
    RunTransfers(wait);
  }

  std::vector<std::function<void()>> calls;
  {
    const std::lock_guard lock(posting);
    calls.swap(posted);
  }
  for (const auto& call : calls) Guarded(call);
  RunSounds();
  SaveSettings();
}

}  // namespace engine
