#pragma once
// Sound playback.
#include <span>

#include "engine/assets.h"

namespace engine {

// Plays `clip`, and any number of other clips at the same time. The sound doesn't depend on the position of the
// source's object. Without a sound device, clips begin and end as usual, but nothing is heard.
class AudioSource : public Component {
 public:
  AssetRef clip;
  float volume = 1;
  bool mute = false, loop = false;

  void Play();  // plays `clip` from the start
  // Plays another clip once. With the pitch 2, the clip sounds an octave higher, and lasts half as long.
  void PlayOneShot(AssetRef one_shot_clip, float pitch = 1);
  void Stop();  // stops all clips that this source plays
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
    bool one_shot = false;    // started by PlayOneShot
    double begins = 0;        // Clock::real when the sound starts
    double ends = 0;          // Clock::real when the sound ends or, if it loops, when its clip ends for the first time
    int channel = 0;          // the mixer channel that plays this sound
    float volume_factor = 1;  // below 1 if `source` just started the same clip, so that both together aren't too loud
    float pitch = 1;

    float Volume() const;  // the source's volume times Audio::volume, 0 ... 1; doesn't include `volume_factor`
  };
  static const List<Sound>& Playing();        // the oldest first
  static void Prepare(const AssetRef& clip);  // decodes the clip in the background, so that it can start without delay
  // Opens another sound device after the loss of the current one, and starts the looping sounds again. If there is no
  // other device, the engine repeats this call every few seconds.
  static void ReplaceDevice();
  static inline Event<Sound>& started = *new Event<Sound>;
  // Raised in each frame, just before the sounds that have ended are removed from Playing().
  static inline Event<>& sounds_updating = *new Event<>;

  // Samples per second. The content's sounds have this rate, so that they needn't be converted.
  static constexpr int Rate = 32000;
  // Returns the sound's samples as interleaved stereo: left, right, left, and so on. They have half the sound's volume,
  // so that the sum of several sounds rarely exceeds the range of 16 bits.
  static std::span<const std::int16_t> Samples(const Sound& sound);
  // The last step of mixing. `mixed` is the sum of all sounds, which have half their volume. Doubles the volume, and
  // compresses high peaks instead of cutting them off.
  static void AmplifyAndLimit(std::span<std::int16_t> mixed);
};

}  // namespace engine
