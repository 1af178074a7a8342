#pragma once
#include <chrono>
#include <functional>

namespace engine {

// Runs functions on the main thread for other threads, and waits for the next frame and for the network.
class MainThread {
 public:
  // Runs `call` on the main thread in the next frame, before input. Can be called from any thread.
  static void Post(std::function<void()> call);
  static bool IsCurrent();

  // Waits until `due`, when the next frame begins, and advances downloads meanwhile. Otherwise each step of a download
  // (connecting, sending, receiving) would take a frame, which is slow for many small files.
  static void WaitForFrame(std::chrono::steady_clock::time_point due);

  // If set, each frame calls this function instead of handling the network itself. Tests set a function that waits for
  // all answers, so that each run takes the same course.
  static inline std::function<void()> wait_for_network;
};

}  // namespace engine
