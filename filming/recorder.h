#pragma once
#include "engine/window.h"

struct WebPAnimEncoder;

namespace filming {

// Makes a film of frames, as engine::Film reads it. Throws when one doesn't fit.
class Recorder {
 public:
  Recorder(int width, int height);
  ~Recorder();
  Recorder(const Recorder&) = delete;

  void Add(engine::Pixels frame, int milliseconds);
  std::string Finish();

 private:
  void Check(int done) const;

  WebPAnimEncoder* const encoder_;
  int time_ = 0;
};

}  // namespace filming
