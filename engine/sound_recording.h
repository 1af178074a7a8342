#pragma once
#include <fstream>

#include "engine/audio.h"

namespace engine {

// Records all sounds to a WAV file. The file has the right timing even if the game is simulated faster than in real
// time. A text file beside the WAV file lists the sounds that began or were cut off.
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
  std::uint32_t samples_per_channel_ = 0;  // in the WAV file so far
  List<Audio::Sound> playing_;             // Audio::Playing() at the latest call of ListCutOffSounds
};

}  // namespace engine
