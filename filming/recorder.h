#pragma once
#include "engine/window.h"

struct WebPAnimEncoder;

namespace filming {

// Makes a film as an animated WebP file, which engine::Film can play. Add and Finish throw an exception if they fail.
class Recorder {
 public:
  Recorder(int width, int height);
  ~Recorder();
  Recorder(const Recorder&) = delete;

  void Add(engine::Pixels frame, int duration_ms);
  std::string Finish();  // returns the contents of the film's file

 private:
  void ThrowUnless(int succeeded) const;

  WebPAnimEncoder* const encoder_;
  int next_frame_time_ = 0;  // in milliseconds from the start of the film
};

}  // namespace filming
