#pragma once
// Passes results of other threads and of the network to the main thread, which handles them in each frame, before
// input.
#include <chrono>
#include <functional>

namespace engine {

class MainThread {
 public:
  // Can be called from any thread: `call` runs on the main thread, in the next frame. An Action can be passed, and then
  // doesn't run if its owner was destroyed.
  static void Post(std::function<void()> call);
  static bool IsCurrent();

  // Waits until the next frame is due, and handles downloads meanwhile. Otherwise each step of a download (connecting,
  // sending, receiving) would take a frame, and the content is many small files.
  static void WaitForFrame(std::chrono::steady_clock::time_point due);

  // While Clock::stepped is set, each frame waits up to 2 milliseconds for open transfers and connections, so that none
  // times out before the network could answer. When this function is set, it runs sockets and transfers instead. It
  // must return when everything that was requested has arrived, so that no frame waits in vain and each run takes the
  // same course.
  static inline std::function<void()> wait_for_network;
};

}  // namespace engine
