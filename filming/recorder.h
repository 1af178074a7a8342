#pragma once
#include "engine/window.h"

struct WebPAnimEncoder;

namespace filming {

// Makes a film from frames, in the format of engine::Film. Throws if a frame can't be added.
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
