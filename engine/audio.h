#pragma once
// Sounds, and the places they come from.
#include "engine/assets.h"

namespace engine {

// Plays one clip of its own, and any number of others over it. All sound is flat: where its object stands makes no
// difference. Without a sound device all goes on as if there were one.
class AudioSource : public Component {
 public:
  AssetRef clip;  // in templates, by its path
  float volume = 1;
  bool mute = false, loop = false;

  void Play();  // its clip, from the start
  void Stop();  // the others too
  void PlayOneShot(AssetRef other);
  bool playing() const;

  void OnHidden() override { Stop(); }
};

class Audio {
 public:
  static inline float volume = 1;  // of everything

  struct Sound {
    Ref<AudioSource> source;
    std::string path;  // of the clip
    bool loops = false;
    double ends = 0;       // on the clock's real time
    float Volume() const;  // that is heard: 0 ... 1
  };
  static const List<Sound>& Playing();  // the oldest first
  static inline int played = 0;         // sounds since the start
};

}  // namespace engine
