#include "engine/audio.h"

#include <fmt/format.h>

#include "tests/support.h"

using engine::Asset, engine::AssetRef, engine::Audio, engine::AudioSource;

static AssetRef Silence(const std::string& path, float seconds) {
  struct Clip {
    std::string bytes;
    Asset asset;
  };
  const auto size = static_cast<std::uint32_t>(seconds * 8000);
  auto number = [](std::uint32_t value, size_t bytes) { return std::string(reinterpret_cast<char*>(&value), bytes); };
  const auto clip = std::make_shared<Clip>();
  clip->bytes = "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) +
                number(8000, 4) + number(8000, 4) + number(1, 2) + number(8, 2) + "data" + number(size, 4) +
                std::string(size, '\x80');
  clip->asset.path = path, clip->asset.bytes = clip->bytes;
  return {clip, &clip->asset};
}

static std::string Heard() {
  std::string all;
  for (const Audio::Sound& sound : Audio::Playing())
    all += fmt::format("{} {:.2f}; ", sound.clip->path, sound.Volume());
  return all;
}

TEST(Audio, SoundsPlayToTheirEndOnTheEnginesClock) {
  const tests::Scene scene;
  auto& music = scene->Add<AudioSource>();
  auto& effects = scene->Add<AudioSource>();
  music.clip = Silence("music", 0.35f), music.loop = true;
  music.Play();
  effects.PlayOneShot(Silence("hit", 0.25f));
  tests::Frames(1);
  effects.PlayOneShot(Silence("hit", 0.25f));
  effects.PlayOneShot(nullptr);
  music.volume = 0.5f;
  EXPECT_EQ(Heard(), "music 0.50; hit 1.00; hit 1.00; ");
  tests::Frames(2);
  effects.mute = true, Audio::volume = 0.5f;
  EXPECT_EQ(Heard(), "music 0.25; hit 0.00; ");
  Audio::volume = 1;
  tests::Frames(2);
  EXPECT_FALSE(effects.playing());
  EXPECT_TRUE(music.playing());

  music.Play();  // from the start, not twice
  EXPECT_EQ(Heard(), "music 0.50; ");
  scene->SetActive(false);
  music.Play();
  EXPECT_EQ(Heard(), "");
}
