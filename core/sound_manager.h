#pragma once
#include <unordered_map>

#include "core/singleton_mono.h"
#include "engine/audio.h"
#include "tables/text_tables.h"

struct SoundInfo {
  engine::AssetRef audioClip;  // null until it has been loaded
  Shared<const TBL::SOUNDDATA> SoundData;
  double last_effect_time = -1;    // Clock::real when the sound was last played as an effect; -1: never
  int quick_repetition_count = 0;  // number of quick repetitions in a row, which determines the effect's pitch
};

// Plays the sounds of the sound table. Music plays one piece at a time; interface sounds and effects may overlap.
class SoundManager : public CSingletonMono<SoundManager> {
 public:
  Ref<engine::AudioSource> BGMAudioSource, UIAudioSource, EffectAudioSource;
  std::unordered_map<int, SoundInfo> dicSound;
  List<int> EffectSoundList;  // IDs of the effects in dicSound
  bool MuteBGMSound = false, MuteEffectSound = false, MuteUISound = false;
  // The volumes at the setting 100%. They also apply until the player's settings are loaded.
  float DefaultBGMSoundVolume = 1, DefaultUISoundVolume = 1, DefaultEffectSoundVolume = 1;
  float OriginBGMSoundVolume = 0;  // volume of the music while it is not being faded

  void InitSoundManager();
  void PrepareSounds();  // loads all sounds but the music, so that their first playing is not delayed
  void PlaySound(int sound_id);
  void PlayFanfare() { PlaySound(100060); }  // for windows that celebrate a success
  void PlayBGMSound(engine::AssetRef clip);  // fades from the current music to this clip
  bool IsLastRequestedMusic(int sound_id) const;
  void PlayLoginBGMSound(engine::AssetRef clip);
  void PlayUISound(engine::AssetRef clip);
  void SoundOneShot(engine::AssetRef clip);
  void SetBGMSoundVolume(int percent);
  void SetEffectSoundVolume(int percent);  // of effects and interface sounds
  void StopSound();                        // stops all sounds but the music
  void Clear() override;                   // removes the effects from dicSound

 private:
  SoundInfo& Load(const Shared<const TBL::SOUNDDATA>& row);
  Routine FadeBGM(Ref<engine::AudioSource> source, engine::AssetRef clip, float fade_time);

  engine::AssetRef requested_music_;
  Ref<engine::RunningRoutine> fade_;
};

inline SoundManager& Sounds() { return SoundManager::Instance(); }
