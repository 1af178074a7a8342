#include "core/sound_manager.h"

#include "core/resource_manager.h"

using engine::AssetRef, engine::AudioSource;

COMPONENT(SoundManager, Component) {
  FIELDS(MuteBGMSound, MuteEffectSound, MuteUISound)
  FIELDS(DefaultBGMSoundVolume, DefaultUISoundVolume, DefaultEffectSoundVolume)
}

void SoundManager::InitSoundManager() {
  auto make = [&](Ref<AudioSource>& source, float volume, bool loop, bool mute) {
    if (source) return;
    source = &object().Add<AudioSource>();
    source->volume = volume;
    source->loop = loop;
    source->mute = mute;
  };
  make(BGMAudioSource, DefaultBGMSoundVolume, true, MuteBGMSound);
  make(UIAudioSource, DefaultUISoundVolume, false, MuteUISound);
  make(EffectAudioSource, DefaultEffectSoundVolume, false, MuteEffectSound);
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

// The pitch for playing an effect now. It varies if the effect is repeated quickly, as blows are, since these would
// sound mechanical. Other effects, such as a fanfare or the ticks of a clock, always sound the same.
static float NextPitch(SoundInfo& sound) {
  constexpr double QuickRepetition = 0.8;  // seconds
  constexpr std::array<float, 4> Pitches{1, 0.97f, 1.03f, 0.985f};
  const double previous = std::exchange(sound.last_played, engine::Clock::real);
  sound.quick_repetitions = engine::Clock::real < previous + QuickRepetition ? sound.quick_repetitions + 1 : 0;
  return Pitches[static_cast<size_t>(sound.quick_repetitions) % Pitches.size()];
}

void SoundManager::PlaySound(int soundID) {
  const Shared<const TBL::SOUNDDATA> row = TBL::SOUNDDATA_TABLE::FindById(soundID);
  if (!row) return;
  SoundInfo& sound = Load(row);
  if (!sound.audioClip) return;
  switch (sound.SoundData->SoundType) {
    case E_SOUNDTYPE::GUI: UIAudioSource->PlayOneShot(sound.audioClip); break;
    case E_SOUNDTYPE::BGM: PlayBGMSound(sound.audioClip); break;
    case E_SOUNDTYPE::SFX: EffectAudioSource->PlayOneShot(sound.audioClip, NextPitch(sound)); break;
  }
}

void SoundManager::PlayBGMSound(AssetRef clip) {
  if (fade_) fade_->Stop();
  music_ = clip;
  engine::Audio::Prepare(clip);
  fade_ = StartRoutine(FadeBGM(BGMAudioSource, clip, 1));
}

bool SoundManager::IsBGMSound(int soundID) const {
  const auto found = dicSound.find(soundID);
  return found != dicSound.end() && music_ && found->second.audioClip == music_;
}

// Continues from the volume at which an interrupted fade stopped. OriginBGMSoundVolume may change during the fade.
Routine SoundManager::FadeBGM(Ref<AudioSource> source, AssetRef clip, float fade_time) {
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

void SoundManager::PlayLoginBGMSound(AssetRef LoginBGMAudioClip) {
  if (LoginBGMAudioClip) PlayBGMSound(LoginBGMAudioClip);
}

void SoundManager::PlayUISound(AssetRef clip) {
  if (clip) SoundOneShot(clip);
}

void SoundManager::SoundOneShot(AssetRef clip) { UIAudioSource->PlayOneShot(clip); }

static void SetVolume(const Ref<AudioSource>& source, int percent, float full) {
  if (!source) return;
  source->volume = std::clamp(static_cast<float>(percent) * 0.01f * full, 0.f, 1.f);
  source->mute = source->volume <= 0;
}

void SoundManager::SetBGMSoundVolume(int iVolume) {
  SetVolume(BGMAudioSource, iVolume, DefaultBGMSoundVolume);
  if (BGMAudioSource) OriginBGMSoundVolume = BGMAudioSource->volume;
}

void SoundManager::SetEffectSoundVolume(int iVolume) {
  SetVolume(UIAudioSource, iVolume, DefaultUISoundVolume);
  SetVolume(EffectAudioSource, iVolume, DefaultEffectSoundVolume);
}

void SoundManager::StopSound() {
  EffectAudioSource->Stop();
  UIAudioSource->Stop();
}

void SoundManager::Clear() {
  for (const int id : std::exchange(EffectSoundList, {})) dicSound.erase(id);
}
