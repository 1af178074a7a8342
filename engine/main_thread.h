#pragma once
#include <chrono>
#include <functional>

namespace engine {

// Lets other threads run functions on the main thread. Also lets the main thread wait for the next frame.
class MainThread {
 public:
  // Runs `call` on the main thread in the next frame, before the input is handled. Can be called from any thread.
  static void Post(std::function<void()> call);
  static bool IsCurrent();

  // Waits until `due`, when the next frame begins. Downloads continue during this wait. If they only continued once per
  // frame, each step of a download (connecting, sending, receiving) would take a whole frame. This would be slow for
  // many small files.
  static void WaitForFrame(std::chrono::steady_clock::time_point due);

  // If set, each frame calls this function, which must then send and receive all network data itself. Tests set a
  // function that does this until all requests are answered. So the speed of the network can't change a test's result.
  static inline std::function<void()> wait_for_network;
};

}  // namespace engine
