#pragma once
// What comes from other threads and other programs. It is heard at one point of the frame, before input.
#include <chrono>
#include <functional>

namespace engine {

class Answers {
 public:
  // In a stepped run, time is what the run says. So that no time-out passes before the network had a chance, a frame
  // then waits 2 milliseconds for it at most, while a transfer or connection is open. A run in a window never waits.
  static inline bool stepped = true;
  // In place of that wait, when set: brings about that all is there that was asked for, so that no frame waits in vain
  // and a run goes the same way each time.
  static inline std::function<void()> await_all;

  // From any thread: the call is made on the main thread, in the next frame. An Action will do, and guards its owner.
  static void Post(std::function<void()> call);
  static bool OnMainThread();

  // Until the next frame is due. Downloads go on meanwhile: each step of one (to connect, to ask, to receive) would
  // take a frame of its own otherwise, and the content is many small files.
  static void Await(std::chrono::steady_clock::time_point frame);
};

}  // namespace engine
