#include "engine/audio.h"

#include <fmt/format.h>

#include "tests/content.h"
#include "tests/silence.h"
#include "tests/support.h"

using engine::AssetKind, engine::AssetRef, engine::Audio, engine::AudioSource, tests::Silence;

static std::string Heard() {
  std::string all;
  for (const Audio::Sound& sound : Audio::Playing())
    all += fmt::format("{} {:.2f}; ", sound.clip->path, sound.Volume());
  return all;
}

TEST(Audio, SoundsPlayToTheirEndOnTheEnginesClock) {
  const tests::BuiltIn content({{"music.wav", Silence(0.35f)}, {"hit.wav", Silence(0.25f)}, {"text.wav", "no sound"}});
  const AssetRef hit = engine::FindAsset("hit", AssetKind::Audio);
  const tests::Scene scene(R"({"name": "any", "components": {"AudioSource": {"clip": "music", "loop": true}}})");
  auto& music = *scene->Get<AudioSource>();
  auto& effects = scene->Add<AudioSource>();
  music.Play();
  effects.PlayOneShot(hit);
  tests::Frames(1);
  effects.PlayOneShot(hit);
  effects.PlayOneShot(nullptr);
  effects.PlayOneShot(engine::FindAsset("text", AssetKind::Audio));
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

TEST(Audio, ManyOfAKindThatBeginTogetherDontAddUp) {
  const tests::BuiltIn content({{"hit.wav", Silence(0.25f)}});
  const tests::Scene scene(R"({"name": "any", "components": {"AudioSource": {}}})");
  for (int i = 0; i < 3; ++i) scene->Get<AudioSource>()->PlayOneShot(engine::FindAsset("hit", AssetKind::Audio));
  float all = 0;
  for (const Audio::Sound& sound : Audio::Playing()) all += sound.share;
  EXPECT_NEAR(all, 1 + 1. / 4 + 1. / 9, 0.001);
}
