#pragma once
#include <cstdint>

#include "engine/routine.h"

namespace NetworkVeltrane {

// Measures real time. After Stop, Start continues the measurement, while Restart begins a new one.
class Stopwatch {
 public:
  void Start() {
    if (!running_) {
      start_ = engine::Clock::real;
      running_ = true;
    }
  }
  void Stop() {
    earlier_seconds_ = Seconds();
    running_ = false;
  }
  void Restart() {
    earlier_seconds_ = 0;
    running_ = false;
    Start();
  }
  // Rounds down. The added microsecond makes up for rounding errors, by which 5 ms can become 4.9999999 ms.
  std::int64_t Milliseconds() const { return static_cast<std::int64_t>(Seconds() * 1000 + 0.001); }

 private:
  double Seconds() const { return earlier_seconds_ + (running_ ? engine::Clock::real - start_ : 0); }
  double earlier_seconds_ = 0;  // total of all finished measurements, without the running one
  double start_ = 0;
  bool running_ = false;
};

}  // namespace NetworkVeltrane
