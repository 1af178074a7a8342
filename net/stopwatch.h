#pragma once
#include <cstdint>

#include "engine/routine.h"

namespace NetworkVeltrane {

// Measures real time. Start continues a stopped measurement; Restart begins a new one.
class Stopwatch {
 public:
  void Start() {
    if (!running_) {
      start_ = engine::Clock::real;
      running_ = true;
    }
  }
  void Stop() {
    counted_ = Seconds();
    running_ = false;
  }
  void Restart() {
    counted_ = 0;
    running_ = false;
    Start();
  }
  std::int64_t Milliseconds() const { return static_cast<std::int64_t>(Seconds() * 1000 + 0.001); }

 private:
  double Seconds() const { return counted_ + (running_ ? engine::Clock::real - start_ : 0); }
  double counted_ = 0, start_ = 0;
  bool running_ = false;
};

}  // namespace NetworkVeltrane
