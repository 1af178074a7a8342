#pragma once
// Sound playback.
#include <span>

#include "engine/assets.h"

namespace engine {

// Plays `clip`, and any number of other clips at the same time. The position of its object doesn't change the sound.
// Without a sound device, everything works the same, but nothing is heard.
class AudioSource : public Component {
 public:
  AssetRef clip;
  float volume = 1;
  bool mute = false, loop = false;

  void Play();                                        // plays `clip` from the start
  void PlayOneShot(AssetRef other, float pitch = 1);  // a pitch of 2 is an octave higher, and half as long
  void Stop();                                        // stops all clips that this source plays
  bool playing() const;

  void OnHidden() override { Stop(); }
};

class Audio {
 public:
  static inline float volume = 1;  // factor for the volume of all sounds

  struct Sound {
    Ref<AudioSource> source;
    AssetRef clip;
    bool loops = false;
    bool one_shot = false;        // started by PlayOneShot
    double begins = 0, ends = 0;  // as values of Clock::real
    int channel = 0;              // of the mixer
    float share = 1;              // factor for the volume; lower if the clip has begun several times at once
    float pitch = 1;

    float Volume() const;  // 0 ... 1; without `share`, but with the volumes of the source and of all sounds
  };
  static const List<Sound>& Playing();        // the oldest first
  static void Prepare(const AssetRef& clip);  // decodes a long clip in the background, before it is needed
  static inline Event<Sound>& started = *new Event<Sound>;
  static inline Event<>& sounds_updating = *new Event<>;  // raised each frame, before ended sounds leave Playing()

  // Samples per second. The content's sounds have this rate, so that they needn't be converted.
  static constexpr int Rate = 32000;
  // Returns alternating left and right samples. They have half the volume, so that a sum of several sounds rarely
  // exceeds the range of a sample.
  static std::span<const std::int16_t> Samples(const Sound& sound);
  // Turns the sum of all sounds into the output: doubles the volume and compresses loud parts instead of clipping them.
  static void Limit(std::span<std::int16_t> mixed);
};

}  // namespace engine
