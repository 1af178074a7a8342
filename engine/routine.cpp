#include "engine/routine.h"

#include <algorithm>

namespace engine {

Running::Running(Routine routine, Ref<Object> host) : host_(host) { chain_.push_back(std::move(routine)); }

void Running::Stop() {
  Retire();
  ended_ = true;
  if (on_stack_) return;
  while (!chain_.empty()) chain_.pop_back();  // destroys the innermost routine first
}

bool Running::Due() const {
  if (Clock::frame < frame_) return false;
  return (wait_.until == Until::RealTime ? Clock::real : Clock::now) >= due_;
}

void Running::Resume() {
  on_stack_ = true;
  while (!ended_) {
    const Routine::Handle handle = chain_.back().handle_;
    Routine::promise_type& promise = handle.promise();
    if (promise.host && !*promise.host) break;  // its object was destroyed; the routines that wait for it end, too
    handle.resume();
    if (promise.error) {
      Guarded([&] { std::rethrow_exception(promise.error); });
      break;
    }
    if (promise.inner.handle_) {  // it waits for another routine, which starts at once
      chain_.push_back(std::exchange(promise.inner, Routine()));
    } else if (handle.done()) {  // the routine that waited for it goes on at once
      chain_.pop_back();
      if (chain_.empty()) break;
    } else {
      wait_ = promise.wait;
      const bool in_this_frame = wait_.until == Until::EndOfFrame || wait_.until == Until::FixedStep;
      frame_ = Clock::frame + !in_this_frame;
      due_ = (wait_.until == Until::RealTime ? Clock::real : Clock::now) + wait_.seconds - Clock::Tolerance;
      on_stack_ = false;
      if (ended_) Stop();
      return;
    }
  }
  on_stack_ = false;
  Stop();
}

Ref<Running> Routines::Start(Routine routine, Ref<Object> host) {
  const Ref<Running> started = all_.emplace_back(std::make_unique<Running>(std::move(routine), host)).get();
  started->Resume();
  return started;
}

void Routines::Stop(const Object& host) {
  for (size_t i = 0; i < all_.size(); ++i)
    if (!all_[i]->ended_ && all_[i]->host_.get() == &host) all_[i]->Stop();
}

void Routines::Run(Until point) {
  const auto now = [point](const Running& one) {
    return one.wait_.until == point || (point == Until::Frame && one.wait_.until == Until::RealTime);
  };
  const size_t count = all_.size();  // routines that start during this loop have run already
  for (size_t i = 0; i < count; ++i) {
    Running& one = *all_[i];
    if (one.ended_ || !now(one) || !one.Due()) continue;
    if (one.host_) {
      one.Resume();
    } else {
      one.Stop();
    }
  }
  if (point == Until::EndOfFrame) std::erase_if(all_, [](const auto& one) { return one->ended_ && !one->on_stack_; });
}

}  // namespace engine
