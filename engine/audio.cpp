#include "engine/audio.h"

#include <dlfcn.h>

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>
#include <fmt/format.h>

#include "engine/engine.h"
#include "engine/phases.h"
#include "engine/workers.h"

COMPONENT(engine::AudioSource, Component) { FIELDS(clip, volume, mute, loop) }

namespace engine {
namespace {

List<Audio::Sound>& playing_sounds = *new List<Audio::Sound>;

// The value of Clock::real at which the engine tries again to open a sound device. Only set if the device was lost and
// no other device is available.
std::optional<double> next_attempt;

// The mixer's stereo sound consists of frames, which contain a sample for each channel.
constexpr int Channels = 2;

std::span<std::int16_t> Samples(const Mix_Chunk& chunk) {
  return {reinterpret_cast<std::int16_t*>(chunk.abuf), chunk.alen / sizeof(std::int16_t)};
}

// An entry in the cache of decoded clips. The static functions manage the cache and the sound device.
class DecodedClip {
 public:
  static Mix_Chunk* Get(const AssetRef& clip, float pitch) {
    DecodedClip& decoded = FindOrAdd(clip);
    if (decoded.decoding.valid()) decoded.chunk = decoded.decoding.get();
    if (!decoded.chunk && !decoded.failed) {
      decoded.chunk = Decode(*clip);
      decoded.failed = !decoded.chunk;
      if (decoded.failed) LogError(fmt::format("{} can't be played: {}", clip->path, Mix_GetError()));
    }
    if (pitch == 1 || !decoded.chunk) return decoded.chunk.get();
    Chunk& converted = decoded.by_pitch[pitch];
    if (!converted) converted = ChangePitch(*decoded.chunk, pitch);
    return converted.get();
  }
  static void Prepare(const AssetRef& clip) {
    DecodedClip& decoded = FindOrAdd(clip);
    decoded.keep_until = Clock::real + 10;
    if (!decoded.chunk && !decoded.failed && !decoded.decoding.valid())
      decoded.decoding = RunInBackground([clip] { return Decode(*clip); });
  }
  static void ReopenMixer() {
    // Waits for unfinished clips, since they can't be decoded while the mixer is closed.
    for (auto& [_, decoded] : all)
      if (decoded.decoding.valid()) decoded.chunk = decoded.decoding.get();
    const int channel_count = Mix_AllocateChannels(-1);  // -1: only returns the number
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    OpenRealOrDummyDevice();
    Mix_AllocateChannels(channel_count);
  }

 private:
  using Chunk = std::unique_ptr<Mix_Chunk, decltype([](Mix_Chunk* chunk) { Mix_FreeChunk(chunk); })>;
  std::weak_ptr<const Asset> clip;
  Chunk chunk;
  std::map<float, Chunk> by_pitch;  // copies with another pitch
  std::future<Chunk> decoding;      // valid from Prepare until the result is moved to `chunk`
  double keep_until = 0;  // until Clock::real reaches this, a long clip stays in the cache even if it isn't playing
  bool failed = false;

  static DecodedClip& FindOrAdd(const AssetRef& clip) {
    OpenMixerOnce();
    if (const auto found = all.find(clip.get()); found != all.end() && !found->second.clip.expired())
      return found->second;
    // The cache may still contain a freed clip that had the same address as `clip`. DropUnused removes the freed clip.
    DropUnused();
    DecodedClip& decoded = all[clip.get()];
    decoded.clip = clip;
    return decoded;
  }
  // Removes the clips to which no AssetRef is left. Also removes long clips, unless they are playing or were
  // prepared recently.
  static void DropUnused() {
    for (auto& [_, decoded] : all)
      if (decoded.decoding.valid() && decoded.decoding.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        decoded.chunk = decoded.decoding.get();
    std::erase_if(all, [](const auto& entry) {
      const DecodedClip& decoded = entry.second;
      const AssetRef clip = decoded.clip.lock();
      constexpr unsigned LongClip = 2'000'000;  // bytes
      return !clip || (decoded.chunk && decoded.chunk->alen > LongClip && Clock::real > decoded.keep_until &&
                          !std::ranges::count(playing_sounds, clip, &Audio::Sound::clip));
    });
  }
  static Chunk Decode(const Asset& clip) {
    SDL_RWops* bytes = SDL_RWFromConstMem(clip.bytes.data(), static_cast<int>(clip.bytes.size()));
    Chunk chunk(bytes ? Mix_LoadWAV_RW(bytes, 0) : nullptr);
    if (bytes) SDL_RWclose(bytes);  // closed here, since Mix_LoadWAV_RW wouldn't close it if the format is unknown
    // Halves the volume, to leave room for the sum of several sounds. AmplifyAndLimit doubles it again.
    if (chunk)
      for (std::int16_t& sample : Samples(*chunk)) sample /= 2;
    return chunk;
  }
  // Only suits short clips, since a float can't hold exact positions in a long one.
  static Chunk ChangePitch(const Mix_Chunk& chunk, float pitch) {
    const std::span<const std::int16_t> from = Samples(chunk);
    // The last frame isn't counted, since each new frame is calculated from an old frame and the one after it.
    const size_t old_frame_count = std::max<size_t>(from.size() / Channels, 1) - 1;
    const auto new_frame_count = static_cast<size_t>(static_cast<float>(old_frame_count) / pitch);
    const auto bytes = static_cast<Uint32>(new_frame_count * Channels * sizeof(std::int16_t));
    Chunk converted(Mix_QuickLoad_RAW(static_cast<Uint8*>(SDL_malloc(bytes)), bytes));
    converted->allocated = 1;  // lets Mix_FreeChunk free the samples, too
    const std::span<std::int16_t> to = Samples(*converted);
    for (size_t i = 0; i < to.size(); ++i) {
      const size_t new_frame = i / Channels, channel = i % Channels;
      const float position = static_cast<float>(new_frame) * pitch;  // in frames of `from`
      const size_t index = static_cast<size_t>(position) * Channels + channel;
      to[i] =
          static_cast<std::int16_t>(Lerp<float>(from[index], from[index + Channels], position - std::floor(position)));
    }
    return converted;
  }

  static inline std::map<const Asset*, DecodedClip>& all = *new std::map<const Asset*, DecodedClip>;

  // SDL plays sound through the library ALSA. On a machine without a sound card, ALSA would fill the terminal with
  // errors.
  static void SilenceAlsa() {
    using SetErrorHandler = int (*)(decltype(&IgnoreMessage));
    void* const alsa = dlopen("libasound.so.2", RTLD_LAZY);
    const auto set_error_handler =
        reinterpret_cast<SetErrorHandler>(alsa ? dlsym(alsa, "snd_lib_error_set_handler") : nullptr);
    if (set_error_handler) set_error_handler(IgnoreMessage);
  }
  static void IgnoreMessage(const char*, int, const char*, int, const char*, ...) {}

  static void LimitStream(void*, Uint8* stream, int bytes) {
    Audio::AmplifyAndLimit(
        {reinterpret_cast<std::int16_t*>(stream), static_cast<size_t>(bytes) / sizeof(std::int16_t)});
  }

  static bool OpenDevice() {
    constexpr int BufferedSamples = 512;
    constexpr int AllowedChanges = 0;  // none: if the device needs another format, SDL converts the sound
    if (Mix_OpenAudioDevice(Audio::Rate, AUDIO_S16SYS, Channels, BufferedSamples, nullptr, AllowedChanges) != 0)
      return false;
    Mix_SetPostMix(LimitStream, nullptr);
    return true;
  }
  static bool OpenRealOrDummyDevice() {
    if (!Clock::simulated) {  // the clock is simulated in tests and headless runs, which stay silent
      SilenceAlsa();
      if (OpenDevice()) return true;
      if (!next_attempt) Log(fmt::format("no sound will be heard: {}", Mix_GetError()));  // not logged at each retry
    }
    // Without this check, SDL_QuitSubSystem would lower SDL's count of subsystems that need events, even if audio isn't
    // initialised. At 0, the window would get no more events.
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);  // a driver that discards the sound
    return OpenDevice();
  }
  static void OpenMixerOnce() {
    static const bool opened = [] {
      Resources::unloading_unused.Add({DropUnused});
      Mix_Init(MIX_INIT_OGG);  // must be done before several threads decode clips
      return OpenRealOrDummyDevice();
    }();
    if (!opened) throw std::runtime_error(fmt::format("no sound: {}", Mix_GetError()));
  }
};

void SetVolume(const Audio::Sound& sound) {
  Mix_Volume(sound.channel, static_cast<int>(sound.Volume() * sound.volume_factor * MIX_MAX_VOLUME));
}

int FindFreeChannel() {
  int channel = 0;
  while (std::ranges::count(playing_sounds, channel, &Audio::Sound::channel)) ++channel;
  const int channel_count = Mix_AllocateChannels(-1);  // -1: only returns the number
  if (channel >= channel_count) Mix_AllocateChannels(channel + 1);
  return channel;
}

struct PlayOptions {
  bool loops = false, one_shot = false;
  float pitch = 1;
};
void Start(AudioSource& source, const AssetRef& clip, const PlayOptions& options) {
  if (!clip || !source.shown()) return;
  Mix_Chunk* chunk = DecodedClip::Get(clip, options.pitch);
  if (!chunk) return;
  const int channel = FindFreeChannel();
  const double ends = Clock::real + static_cast<double>(Samples(*chunk).size() / Channels) / Audio::Rate;
  const auto simultaneous_count = std::ranges::count_if(playing_sounds, [&](const Audio::Sound& sound) {
    return sound.source == &source && sound.clip == clip && sound.begins > Clock::real - 0.05;
  });
  // Playing the same clip several times at once shall not be much louder than playing it once.
  const float volume_factor = std::pow(static_cast<float>(1 + simultaneous_count), -2.5f);
  playing_sounds.push_back({.source = &source,
      .clip = clip,
      .loops = options.loops,
      .one_shot = options.one_shot,
      .begins = Clock::real,
      .ends = ends,
      .channel = channel,
      .volume_factor = volume_factor,
      .pitch = options.pitch});
  SetVolume(playing_sounds.back());
  Mix_PlayChannel(channel, chunk, options.loops ? -1 : 0);
  // Passes a copy, since `playing_sounds` changes if a listener starts a sound.
  Audio::started(Audio::Sound(playing_sounds.back()));
}

template <class F>
void StopWhere(F condition) {
  for (const Audio::Sound& sound : playing_sounds)
    if (condition(sound)) Mix_HaltChannel(sound.channel);
  std::erase_if(playing_sounds, condition);
}

}  // namespace

void AudioSource::Play() {
  StopWhere([&](const Audio::Sound& sound) { return sound.source == this && !sound.one_shot; });
  Start(*this, clip, {.loops = loop});
}

void AudioSource::PlayOneShot(AssetRef one_shot_clip, float pitch) {
  Start(*this, one_shot_clip, {.one_shot = true, .pitch = pitch});
}

void AudioSource::Stop() {
  StopWhere([&](const Audio::Sound& sound) { return sound.source == this; });
}

bool AudioSource::playing() const {
  return std::ranges::count(playing_sounds, this, [](const Audio::Sound& sound) { return sound.source.get(); });
}

float Audio::Sound::Volume() const {
  return source && !source->mute ? std::clamp(source->volume, 0.f, 1.f) * std::clamp(Audio::volume, 0.f, 1.f) : 0;
}

const List<Audio::Sound>& Audio::Playing() { return playing_sounds; }

std::span<const std::int16_t> Audio::Samples(const Sound& sound) {
  const Mix_Chunk* chunk = DecodedClip::Get(sound.clip, sound.pitch);
  return chunk ? engine::Samples(*chunk) : std::span<std::int16_t>();
}

// Doubles each sample. Compresses results above `Knee`, so that none exceeds `Max`: there, the curve is a parabola,
// which reaches `Max` at Knee + 2 * Range.
void Audio::AmplifyAndLimit(std::span<std::int16_t> mixed) {
  constexpr float Max = 32767, Knee = 0.7f * Max, Range = Max - Knee;
  for (std::int16_t& sample : mixed) {
    const float doubled = 2 * std::abs(static_cast<float>(sample));
    const float excess = std::clamp(doubled - Knee, 0.f, 2 * Range);
    const float limited = std::min(doubled, Knee + excess) - excess * excess / (4 * Range);
    sample = static_cast<std::int16_t>(std::copysign(limited, static_cast<float>(sample)));
  }
}

void Audio::Prepare(const AssetRef& clip) {
  if (clip) DecodedClip::Prepare(clip);
}

void Audio::ReplaceDevice() {
  DecodedClip::ReopenMixer();
  constexpr double RetryInterval = 5;  // seconds
  const bool has_device = SDL_GetCurrentAudioDriver() != std::string_view("dummy");
  next_attempt = has_device || Clock::simulated ? std::nullopt : std::optional(Clock::real + RetryInterval);
  for (const Sound& sound : playing_sounds) {
    if (!sound.loops) continue;
    SetVolume(sound);
    Mix_PlayChannel(sound.channel, DecodedClip::Get(sound.clip, sound.pitch), -1);
  }
}

void RunSounds() {
  if (next_attempt && Clock::real >= *next_attempt) Audio::ReplaceDevice();
  Audio::sounds_updating();
  StopWhere([](const Audio::Sound& sound) { return !sound.source || (!sound.loops && Clock::real >= sound.ends); });
  for (const Audio::Sound& sound : playing_sounds) SetVolume(sound);
}

}  // namespace engine
