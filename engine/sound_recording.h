#pragma once
#include <fstream>

#include "engine/audio.h"

namespace engine {

// A WAV file of all that is heard from now on, in the time of the engine's clock, and beside it a list of what began
// and what was cut off.
class SoundRecording : public Object {
 public:
  explicit SoundRecording(const std::string& file);
  ~SoundRecording() override;

 private:
  void GoOn();
  void Tell(double time, std::string_view what, const Audio::Sound& sound);
  void WriteHead();

  const double start_ = Clock::real;
  std::ofstream wav_, list_;
  std::uint32_t written_ = 0;  // in samples, of which each side has as many
  List<Audio::Sound> playing_;
};

}  // namespace engine
