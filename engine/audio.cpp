#include "engine/audio.h"

#include <dlfcn.h>

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>
#include <fmt/format.h>

#include "engine/answers.h"
#include "engine/engine.h"
#include "engine/phases.h"
#include "engine/workers.h"

COMPONENT(engine::AudioSource, Component) { FIELDS(clip, volume, mute, loop) }

namespace engine {
namespace {

List<Audio::Sound>& playing = *new List<Audio::Sound>;

// Clips in the device's own form, as long as somebody holds them. Of long ones only those that play stay.
class Decoded {
 public:
  static Mix_Chunk* Get(const AssetRef& clip) {
    Decoded& decoded = Find(clip);
    if (decoded.coming.valid()) decoded.chunk = decoded.coming.get();
    if (!decoded.chunk && !decoded.failed) {
      decoded.chunk = Load(*clip);
      decoded.failed = !decoded.chunk;
      if (decoded.failed) LogError(fmt::format("{} can't be played: {}", clip->path, Mix_GetError()));
    }
    return decoded.chunk.get();
  }
  static void Prepare(const AssetRef& clip) {
    Decoded& decoded = Find(clip);
    decoded.wanted_until = Clock::real + 10;
    if (!decoded.chunk && !decoded.failed && !decoded.coming.valid())
      decoded.coming = InBackground([clip] { return Load(*clip); });
  }
  static double Seconds(const Mix_Chunk& chunk) {
    int rate = 0, channels = 0;
    Uint16 format = 0;
    Mix_QuerySpec(&rate, &format, &channels);
    return static_cast<double>(chunk.alen) / (rate * channels * SDL_AUDIO_BITSIZE(format) / 8);
  }

 private:
  using Chunk = std::unique_ptr<Mix_Chunk, decltype([](Mix_Chunk* chunk) { Mix_FreeChunk(chunk); })>;
  std::weak_ptr<const Asset> clip;
  Chunk chunk;
  std::future<Chunk> coming;  // which holds the clip
  double wanted_until = 0;    // by who prepared it, and may have thought better of it
  bool failed = false;

  static Decoded& Find(const AssetRef& clip) {
    Open();
    if (const auto found = all.find(clip.get()); found != all.end() && !found->second.clip.expired())
      return found->second;
    Forget();
    Decoded& decoded = all[clip.get()];
    decoded.clip = clip;
    return decoded;
  }
  static void Forget() {
    for (auto& [_, decoded] : all)
      if (decoded.coming.valid() && decoded.coming.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        decoded.chunk = decoded.coming.get();
    std::erase_if(all, [](const auto& one) {
      const Decoded& decoded = one.second;
      const AssetRef clip = decoded.clip.lock();
      constexpr unsigned Long = 2'000'000;  // bytes
      return !clip || (decoded.chunk && decoded.chunk->alen > Long && Clock::real > decoded.wanted_until &&
                          !std::ranges::count(playing, clip, &Audio::Sound::clip));
    });
  }
  static Chunk Load(const Asset& clip) {
    SDL_RWops* bytes = SDL_RWFromConstMem(clip.bytes.data(), static_cast<int>(clip.bytes.size()));
    Chunk chunk(bytes ? Mix_LoadWAV_RW(bytes, 0) : nullptr);
    if (bytes) SDL_RWclose(bytes);  // which the mixer forgets when it doesn't know the format
    return chunk;
  }

  static inline std::map<const Asset*, Decoded>& all = *new std::map<const Asset*, Decoded>;

  // It fills the terminal where there is no sound card. SDL loads it by this name, too.
  static void QuietAlsa() {
    void* alsa = dlopen("libasound.so.2", RTLD_LAZY);
    if (void* set = alsa ? dlsym(alsa, "snd_lib_error_set_handler") : nullptr)
      reinterpret_cast<int (*)(decltype(&SayNothing))>(set)(SayNothing);
  }
  static void SayNothing(const char*, int, const char*, int, const char*, ...) {}

  static void Open() {
    static const bool opened = [] {
      Resources::unloading_unused.Add({Forget});
      Mix_Init(MIX_INIT_OGG);  // here, since clips are decoded on several threads
      auto open = [] { return Mix_OpenAudio(Audio::Rate, MIX_DEFAULT_FORMAT, 2, 512) == 0; };
      if (!Answers::stepped) {
        QuietAlsa();
        if (open()) return true;
        Log(fmt::format("no sound will be heard: {}", Mix_GetError()));
      }
      SDL_QuitSubSystem(SDL_INIT_AUDIO);
      SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");  // decodes all the same, and is heard by nobody
      return open();
    }();
    if (!opened) throw std::runtime_error(fmt::format("no sound: {}", Mix_GetError()));
  }
};

void SetVolume(const Audio::Sound& sound) {
  Mix_Volume(sound.channel, static_cast<int>(sound.Volume() * sound.share * MIX_MAX_VOLUME));
}

void Start(AudioSource& source, const AssetRef& clip, bool loops, bool one_shot) {
  if (!clip || !source.shown()) return;
  Mix_Chunk* chunk = Decoded::Get(clip);
  if (!chunk) return;
  int channel = 0;
  while (std::ranges::count(playing, channel, &Audio::Sound::channel)) ++channel;
  if (channel >= Mix_AllocateChannels(-1)) Mix_AllocateChannels(channel + 1);
  const double ends = Clock::real + Decoded::Seconds(*chunk);
  int same = 1, all = 1;
  for (const Audio::Sound& one : playing)
    if (one.source == &source && one.begins > Clock::real - 0.05) ++all, same += one.clip == clip;
  const float share = 1 / (static_cast<float>(same * same) * std::sqrt(static_cast<float>(all)));
  playing.push_back({&source, clip, loops, one_shot, Clock::real, ends, channel, share});
  SetVolume(playing.back());
  Mix_PlayChannel(channel, chunk, loops ? -1 : 0);
  Audio::started(Audio::Sound(playing.back()));
}

template <class F>
void StopWhere(F condition) {
  for (const Audio::Sound& sound : playing)
    if (condition(sound)) Mix_HaltChannel(sound.channel);
  std::erase_if(playing, condition);
}

}  // namespace

void AudioSource::Play() {
  StopWhere([&](const Audio::Sound& sound) { return sound.source == this && !sound.one_shot; });
  Start(*this, clip, loop, false);
}

void AudioSource::PlayOneShot(AssetRef other) { Start(*this, other, false, true); }

void AudioSource::Stop() {
  StopWhere([&](const Audio::Sound& sound) { return sound.source == this; });
}

bool AudioSource::playing() const {
  return std::ranges::count(engine::playing, this, [](const Audio::Sound& sound) { return sound.source.get(); });
}

float Audio::Sound::Volume() const {
  return source && !source->mute ? std::clamp(source->volume, 0.f, 1.f) * std::clamp(volume, 0.f, 1.f) : 0;
}

const List<Audio::Sound>& Audio::Playing() { return playing; }

std::span<const std::int16_t> Audio::Samples(const AssetRef& clip) {
  const Mix_Chunk* chunk = Decoded::Get(clip);
  if (!chunk) return {};
  return {reinterpret_cast<const std::int16_t*>(chunk->abuf), chunk->alen / sizeof(std::int16_t)};
}

void Audio::Prepare(const AssetRef& clip) {
  if (clip) Decoded::Prepare(clip);
}

void RunSounds() {
  Audio::passing();
  StopWhere([](const Audio::Sound& sound) { return !sound.source || (!sound.loops && Clock::real >= sound.ends); });
  for (const Audio::Sound& sound : playing) SetVolume(sound);
}

}  // namespace engine
