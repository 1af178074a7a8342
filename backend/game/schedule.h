#pragma once
#include <cmath>
#include <limits>
#include <map>

#include "engine/object.h"

namespace backend {

// What is to be done at its time. Whoever has a clock moves it on.
class Schedule {
 public:
  double now = 0;  // seconds since 1970; while a thing is done, the time for which it was planned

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
