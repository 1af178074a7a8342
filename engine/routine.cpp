#include "engine/routine.h"

#include <algorithm>

namespace engine {

RunningRoutine::RunningRoutine(Routine routine, Ref<Object> owner) : owner_(owner) {
  chain_.push_back(std::move(routine));
}

void RunningRoutine::Stop() {
  InvalidateRefs();
  ended_ = true;
  if (executing_) return;
  while (!chain_.empty()) chain_.pop_back();  // destroys the innermost routine first, as when nested functions return
}

bool RunningRoutine::IsWaitOver() const {
  if (Clock::frame < earliest_frame_) return false;
  return (wait_.until == Until::RealTime ? Clock::real : Clock::now) >= wait_end_;
}

void RunningRoutine::Resume() {
  executing_ = true;
  const bool is_waiting = RunToNextWait();
  executing_ = false;
  // If ended_ is set, Stop was called while the routine was running, and couldn't destroy it yet.
  if (!is_waiting || ended_) Stop();
}

bool RunningRoutine::RunToNextWait() {
  while (!ended_) {
    const Routine::Handle handle = chain_.back().handle_;
    Routine::promise_type& promise = handle.promise();
    if (promise.host && !*promise.host) return false;  // the routine is a member function of a destroyed object
    handle.resume();
    if (promise.error) {
      Guarded([&] { std::rethrow_exception(promise.error); });  // Guarded reports the error
      return false;
    }
    if (promise.inner.handle_) {  // the routine waits for another one, which starts immediately
      chain_.push_back(std::exchange(promise.inner, Routine()));
    } else if (handle.done()) {  // the routine has ended, so the one that waits for it continues immediately
      chain_.pop_back();
      if (chain_.empty()) return false;
    } else {
      wait_ = promise.wait;
      const bool can_end_in_this_frame = wait_.until == Until::EndOfFrame || wait_.until == Until::FixedStep;
      earliest_frame_ = Clock::frame + !can_end_in_this_frame;
      wait_end_ = (wait_.until == Until::RealTime ? Clock::real : Clock::now) + wait_.seconds - Clock::Tolerance;
      return true;
    }
  }
  return false;
}

Ref<RunningRoutine> Routines::Start(Routine routine, Ref<Object> owner) {
  const Ref<RunningRoutine> started =
      all_.emplace_back(std::make_unique<RunningRoutine>(std::move(routine), owner)).get();
  started->Resume();
  return started;
}

void Routines::Stop(const Object& owner) {
  for (size_t i = 0; i < all_.size(); ++i)
    if (!all_[i]->ended_ && all_[i]->owner_.get() == &owner) all_[i]->Stop();
}

void Routines::Run(Until point) {
  const auto waits_for_point = [point](const RunningRoutine& routine) {
    return routine.wait_.until == point || (point == Until::Frame && routine.wait_.until == Until::RealTime);
  };
  const size_t count = all_.size();  // leaves out routines that start during this loop: Start has run them already
  for (size_t i = 0; i < count; ++i) {
    RunningRoutine& routine = *all_[i];
    if (routine.ended_ || !waits_for_point(routine) || !routine.IsWaitOver()) continue;
    if (routine.owner_) {
      routine.Resume();
    } else {
      routine.Stop();
    }
  }
  if (point == Until::EndOfFrame)
    std::erase_if(all_, [](const auto& routine) { return routine->ended_ && !routine->executing_; });
}

}  // namespace engine
