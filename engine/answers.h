#pragma once
// Results from other threads and from the network. They are handled at one point of the frame, before input.
#include <chrono>
#include <functional>

namespace engine {

class Answers {
 public:
  // True in tests and headless runs, whose clock advances in steps. Each frame then waits up to 2 milliseconds for open
  // transfers and connections, so that none times out before the network could answer. False in a window.
  static inline bool stepped = true;
  // Runs sockets and transfers in place of that, when set: it must return when everything that was requested has
  // arrived, so that no frame waits in vain and each run takes the same course.
  static inline std::function<void()> await_all;

  // Can be called from any thread: `call` runs on the main thread, in the next frame. An Action can be passed, and then
  // doesn't run if its owner was destroyed.
  static void Post(std::function<void()> call);
  static bool OnMainThread();

  // Waits until the next frame is due, and handles downloads meanwhile. Otherwise each step of a download (connecting,
  // sending, receiving) would take a frame, and the content is many small files.
  static void Await(std::chrono::steady_clock::time_point frame);
};

}  // namespace engine
