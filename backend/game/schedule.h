#pragma once
#include <cmath>
#include <limits>
#include <map>

#include "engine/object.h"

namespace backend {

// Callbacks that are due at certain times. The owner moves the time on.
class Schedule {
 public:
  double now = 0;  // Unix seconds; during a callback, the time for which it was planned

  void After(double seconds, engine::Action<> what) {
    if (std::isfinite(seconds)) plans_.emplace(now + seconds, std::move(what));
  }
  double next() const { return plans_.empty() ? std::numeric_limits<double>::infinity() : plans_.begin()->first; }
  void DoNext() {
    const auto plan = plans_.extract(plans_.begin());
    now = plan.key();
    plan.mapped()();
  }
  void MoveTo(double time) {
    while (next() <= time) DoNext();
    now = time;
  }

 private:
  std::multimap<double, engine::Action<>> plans_;
};

}  // namespace backend
