#pragma once
#include <fstream>

#include "engine/audio.h"

namespace engine {

// Records all sounds to a WAV file. Each sound starts at its time on the engine's clock (Clock::real), even if this
// clock runs faster than real time. A text file beside the WAV file lists the sounds that began or were cut off.
class SoundRecording : public Object {
 public:
  explicit SoundRecording(const std::string& file);
  ~SoundRecording() override;

 private:
  void WriteSamples();
  void ListCutOffSounds();
  void ListSound(std::string_view prefix, const Audio::Sound& sound);
  void WriteHeader();

  const double start_ = Clock::real;
  std::ofstream wav_, list_file_;
  std::uint32_t written_ = 0;   // number of samples in the WAV file so far, per channel
  List<Audio::Sound> playing_;  // Audio::Playing() at the latest call of ListCutOffSounds
};

}  // namespace engine
