#pragma once
#include <chrono>
#include <functional>

namespace engine {

// Runs functions of other threads on the main thread, and waits for the next frame and for the network.
class MainThread {
 public:
  // Runs `call` on the main thread in the next frame, before input. Can be called from any thread. If `call` is an
  // Action, it doesn't run when its owner has been destroyed.
  static void Post(std::function<void()> call);
  static bool IsCurrent();

  // Waits until `due`, when the next frame begins, and advances downloads meanwhile. Otherwise each step of a download
  // (connecting, sending, receiving) would take a frame, which is slow for the many small files of the content.
  static void WaitForFrame(std::chrono::steady_clock::time_point due);

  // In tests and headless runs (Clock::stepped), the engine's clock may run much faster than real time. Each frame then
  // waits up to 2 milliseconds for open connections and HTTP requests, so that they don't time out before the server
  // can answer. If a test sets this function, it is called to run sockets and HTTP requests instead. It must return as
  // soon as everything that was requested has arrived, so that each run of the test takes the same course.
  static inline std::function<void()> wait_for_network;
};

}  // namespace engine
