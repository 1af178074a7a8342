#pragma once
// Sounds, and the places they come from.
#include <span>

#include "engine/assets.h"

namespace engine {

// Plays one clip of its own, and any number of others over it. All sound is flat: where its object stands makes no
// difference. Without a sound device all goes on as if there were one.
class AudioSource : public Component {
 public:
  AssetRef clip;
  float volume = 1;
  bool mute = false, loop = false;

  void Play();                                        // its clip, from the start
  void PlayOneShot(AssetRef other, float pitch = 1);  // 2 is an octave higher, and half as long
  void Stop();                                        // all of it
  bool playing() const;

  void OnHidden() override { Stop(); }
};

class Audio {
 public:
  static inline float volume = 1;  // of everything

  struct Sound {
    Ref<AudioSource> source;
    AssetRef clip;
    bool loops = false, one_shot = false;
    double begins = 0, ends = 0;  // on the clock's real time
    int channel = 0;              // of the device
    float share = 1;              // of its volume: one clip that begins many times at once doesn't add up to a bang
    float pitch = 1;

    float Volume() const;  // as it is set now, 0 ... 1
  };
  static const List<Sound>& Playing();        // the oldest first
  static void Prepare(const AssetRef& clip);  // decodes a long one that will play soon, so that no frame waits for it
  static inline Event<Sound>& started = *new Event<Sound>;
  static inline Event<>& passing = *new Event<>;  // each frame, before those that have ended are forgotten

  // As the content's sounds have it, so that none is converted when it is first heard.
  static constexpr int Rate = 32000;
  // Left and right in turn, at half their loudness: so many that play together have room.
  static std::span<const std::int16_t> Samples(const Sound& sound);
  // Makes of their sum what is heard: twice as loud, and what would be too loud pressed together instead of cut off.
  static void Limit(std::span<std::int16_t> mixed);
};

}  // namespace engine
