#pragma once
#include <unordered_map>

#include "core/singleton_mono.h"
#include "engine/audio.h"
#include "tables/text_tables.h"

struct SoundInfo {
  engine::AssetRef audioClip;  // none until it could be loaded
  Shared<const TBL::SOUNDDATA> SoundData;
  double begun = -1;  // last, on the clock's real time
  int again = 0;      // how often it has followed soon on itself
};

// Plays the sounds of the table, each on the channel of its kind: music, of which there is one, and interface sounds
// and effects, which may overlap.
class SoundManager : public CSingletonMono<SoundManager> {
 public:
  Ref<engine::AudioSource> BGMAudioSource, UIAudioSource, EffectAudioSource;
  std::unordered_map<int, SoundInfo> dicSound;
  List<int> EffectSoundList;
  bool MuteBGMSound = false, MuteEffectSound = false, MuteUISound = false;
  float DefaultBGMSoundVolume = 1, DefaultUISoundVolume = 1, DefaultEffectSoundVolume = 1;
  float OriginBGMSoundVolume = 0;  // as it was set, while a fade moves the source's own

  void InitSoundManager();
  void PrepareSounds();  // all but the music, so that no frame waits for one that is heard for the first time
  void PlaySound(int soundID);
  void PlayBGMSound(engine::AssetRef clip);  // fades the music over to it
  bool IsBGMSound(int soundID) const;        // whether it plays, or begins to
  void PlayLoginBGMSound(engine::AssetRef LoginBGMAudioClip);
  void PlayUISound(engine::AssetRef clip);
  void SoundOneShot(engine::AssetRef clip);
  void SetBGMSoundVolume(int iVolume);  // 0 ... 100
  void SetEffectSoundVolume(int iVolume);
  void StopSound();  // the music goes on
  void Clear() override;

 private:
  SoundInfo& Load(const Shared<const TBL::SOUNDDATA>& row);
  Routine FadeBGM(Ref<engine::AudioSource> source, engine::AssetRef clip, float fade_time);

  engine::AssetRef music_;  // asked for last
  Ref<engine::Running> fade_;
};

inline SoundManager& Sounds() { return SoundManager::Instance(); }
