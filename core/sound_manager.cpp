#include "core/sound_manager.h"

#include "core/resource_manager.h"

using engine::AssetRef, engine::AudioSource;

COMPONENT(SoundManager, Component) {
  FIELDS(MuteBGMSound, MuteEffectSound, MuteUISound)
  FIELDS(DefaultBGMSoundVolume, DefaultUISoundVolume, DefaultEffectSoundVolume)
}

void SoundManager::InitSoundManager() {
  auto create_source = [&](Ref<AudioSource>& source, float volume, bool loop, bool mute) {
    if (source) return;
    source = &object().Add<AudioSource>();
    source->volume = volume;
    source->loop = loop;
    source->mute = mute;
  };
  create_source(BGMAudioSource, DefaultBGMSoundVolume, true, MuteBGMSound);
  create_source(UIAudioSource, DefaultUISoundVolume, false, MuteUISound);
  create_source(EffectAudioSource, DefaultEffectSoundVolume, false, MuteEffectSound);
  engine::Audio::volume = 1;
}

SoundInfo& SoundManager::Load(const Shared<const TBL::SOUNDDATA>& row) {
  const auto [entry, is_new] = dicSound.try_emplace(row->SoundID);
  SoundInfo& sound = entry->second;
  if (is_new && row->SoundType == E_SOUNDTYPE::SFX) EffectSoundList.push_back(row->SoundID);
  if (!sound.SoundData) sound.SoundData = row;
  if (!sound.audioClip || sound.audioClip->unloaded())
    sound.audioClip = ResourceManager::Instance().LoadAsset(row->Path, engine::AssetKind::Audio);
  return sound;
}

void SoundManager::PrepareSounds() {
  for (const Shared<const TBL::SOUNDDATA>& row : TBL::SOUNDDATA_TABLE::RowsRef())
    if (row->SoundType != E_SOUNDTYPE::BGM) engine::Audio::Prepare(Load(row).audioClip);
}

// Returns the pitch for an effect that starts now, and records its start. If an effect such as the sound of a blow is
// repeated quickly, its pitch varies, so that it doesn't sound mechanical.
static float RecordEffectAndChoosePitch(SoundInfo& sound) {
  constexpr double QuickRepetitionTime = 0.8;  // seconds
  constexpr std::array<float, 4> Pitches{1, 0.97f, 1.03f, 0.985f};
  const double previous = std::exchange(sound.last_effect_time, engine::Clock::real);
  sound.quick_repetition_count =
      engine::Clock::real < previous + QuickRepetitionTime ? sound.quick_repetition_count + 1 : 0;
  return Pitches[static_cast<size_t>(sound.quick_repetition_count) % Pitches.size()];
}

void SoundManager::PlaySound(int sound_id) {
  const Shared<const TBL::SOUNDDATA> row = TBL::SOUNDDATA_TABLE::FindById(sound_id);
  if (!row) return;
  SoundInfo& sound = Load(row);
  if (!sound.audioClip) return;
  switch (sound.SoundData->SoundType) {
    case E_SOUNDTYPE::GUI: UIAudioSource->PlayOneShot(sound.audioClip); break;
    case E_SOUNDTYPE::BGM: PlayBGMSound(sound.audioClip); break;
    case E_SOUNDTYPE::SFX: EffectAudioSource->PlayOneShot(sound.audioClip, RecordEffectAndChoosePitch(sound)); break;
  }
}

void SoundManager::PlayBGMSound(AssetRef clip) {
  if (fade_) fade_->Stop();
  requested_music_ = clip;
  engine::Audio::Prepare(clip);
  fade_ = StartRoutine(FadeBGM(BGMAudioSource, clip, 1));
}

bool SoundManager::IsLastRequestedMusic(int sound_id) const {
  const auto found = dicSound.find(sound_id);
  return found != dicSound.end() && requested_music_ && found->second.audioClip == requested_music_;
}

// Fades out the current music, and then fades in the clip. Reads OriginBGMSoundVolume in each frame, since the player
// may change the music's volume during the fade.
Routine SoundManager::FadeBGM(Ref<AudioSource> source, AssetRef clip, float fade_time) {
  // After an interrupted fade, the music is quieter than usual. The fade-out then starts at this lower volume, and
  // takes less time.
  const float volume_fraction = OriginBGMSoundVolume > 0 ? source->volume / OriginBGMSoundVolume : 1;
  for (float elapsed = fade_time * (1 - volume_fraction); elapsed < fade_time; elapsed += engine::Clock::delta) {
    source->volume = engine::Lerp(OriginBGMSoundVolume, 0.f, elapsed / fade_time);
    co_await NextFrame{};
  }
  source->Stop();
  source->clip = clip;
  source->volume = 0;
  source->Play();
  for (float elapsed = 0; elapsed < fade_time; elapsed += engine::Clock::delta) {
    source->volume = engine::Lerp(0.f, OriginBGMSoundVolume, elapsed / fade_time);
    co_await NextFrame{};
  }
  source->volume = OriginBGMSoundVolume;
}

void SoundManager::PlayLoginBGMSound(AssetRef clip) {
  if (clip) PlayBGMSound(clip);
}

void SoundManager::PlayUISound(AssetRef clip) {
  if (clip) SoundOneShot(clip);
}

void SoundManager::SoundOneShot(AssetRef clip) { UIAudioSource->PlayOneShot(clip); }

static void SetVolume(const Ref<AudioSource>& source, int percent, float full_volume) {
  if (!source) return;
  source->volume = std::clamp(static_cast<float>(percent) * 0.01f * full_volume, 0.f, 1.f);
  source->mute = source->volume <= 0;
}

void SoundManager::SetBGMSoundVolume(int percent) {
  SetVolume(BGMAudioSource, percent, DefaultBGMSoundVolume);
  if (BGMAudioSource) OriginBGMSoundVolume = BGMAudioSource->volume;
}

void SoundManager::SetEffectSoundVolume(int percent) {
  SetVolume(UIAudioSource, percent, DefaultUISoundVolume);
  SetVolume(EffectAudioSource, percent, DefaultEffectSoundVolume);
}

void SoundManager::StopSound() {
  EffectAudioSource->Stop();
  UIAudioSource->Stop();
}

void SoundManager::Clear() {
  for (const int id : std::exchange(EffectSoundList, {})) dicSound.erase(id);
}
