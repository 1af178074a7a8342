#pragma once
#include <limits>
#include <map>

#include "engine/object.h"

namespace backend {

constexpr double Never = std::numeric_limits<double>::infinity();  // a time, or a number of seconds

// Callbacks that are due at certain times. They only run when the owner calls RunNext or AdvanceTo.
class Schedule {
 public:
  double now = 0;  // in Unix seconds; while a callback runs, the time at which the callback was due

  // Calls `callback` when `seconds` have passed since `now`.
  void After(double seconds, engine::Action<> callback) {
    if (seconds != Never) callbacks_.emplace(now + seconds, std::move(callback));
  }
  double next_time() const { return callbacks_.empty() ? Never : callbacks_.begin()->first; }
  void RunNext() {
    const auto next = callbacks_.extract(callbacks_.begin());
    now = next.key();
    next.mapped()();
  }
  void AdvanceTo(double time) {
    while (next_time() <= time) RunNext();
    now = time;
  }

 private:
  std::multimap<double, engine::Action<>> callbacks_;  // by time
};

}  // namespace backend
