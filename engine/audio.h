#pragma once
// Sound playback.
#include <span>

#include "engine/assets.h"

namespace engine {

// Plays its own clip, and any number of others at the same time. The position of its object makes no difference.
// Without a sound device, sounds take the same time, but nothing is heard.
class AudioSource : public Component {
 public:
  AssetRef clip;
  float volume = 1;
  bool mute = false, loop = false;

  void Play();                                        // plays `clip` from the start
  void PlayOneShot(AssetRef other, float pitch = 1);  // a pitch of 2 is an octave higher, and half as long
  void Stop();                                        // stops all clips that it plays
  bool playing() const;

  void OnHidden() override { Stop(); }
};

class Audio {
 public:
  static inline float volume = 1;  // of all sounds

  struct Sound {
    Ref<AudioSource> source;
    AssetRef clip;
    bool loops = false, one_shot = false;
    double begins = 0, ends = 0;  // in terms of Clock::real
    int channel = 0;              // of the mixer
    float share = 1;              // factor for the volume, lower when the same clip begins several times at once
    float pitch = 1;

    float Volume() const;  // 0 ... 1, from the current settings
  };
  static const List<Sound>& Playing();        // the oldest first
  static void Prepare(const AssetRef& clip);  // decodes a long clip in the background, before it is needed
  static inline Event<Sound>& started = *new Event<Sound>;
  static inline Event<>& frame_passing = *new Event<>;  // called each frame, before ended sounds leave Playing()

  // Samples per second. The content's sounds have the same rate, so that none must be converted.
  static constexpr int Rate = 32000;
  // Alternating left and right samples, at half volume: this leaves room for adding up several sounds.
  static std::span<const std::int16_t> Samples(const Sound& sound);
  // Turns the sum of all sounds into the output: doubles the volume, and compresses loud parts instead of cutting them.
  static void Limit(std::span<std::int16_t> mixed);
};

}  // namespace engine
