#include "engine/audio.h"

#include <fmt/format.h>

#include "engine/files.h"
#include "engine/sound_recording.h"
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

TEST(Audio, ManyThatBeginTogetherDontAddUp) {
  const tests::BuiltIn content({{"hit.wav", Silence(0.25f)}, {"cut.wav", Silence(0.25f)}});
  const tests::Scene scene(R"({"name": "any", "components": {"AudioSource": {}}})");
  const auto loudness = [&](std::initializer_list<const char*> clips) {
    scene->Get<AudioSource>()->Stop();
    for (const char* clip : clips) scene->Get<AudioSource>()->PlayOneShot(engine::FindAsset(clip, AssetKind::Audio));
    float all = 0;
    for (const Audio::Sound& sound : Audio::Playing()) all += sound.share;
    return all;
  };
  EXPECT_EQ(loudness({"hit"}), 1);
  EXPECT_NEAR(loudness({"hit", "cut"}), 1.7, 0.01);
  EXPECT_NEAR(loudness({"hit", "hit", "hit", "hit"}), 1.27, 0.01);
}

TEST(Audio, ARecordingHoldsWhatWasHeardAndTellsWhatWasCutOff) {
  const tests::BuiltIn content({{"hit.wav", Silence(0.25f)}, {"music.wav", Silence(1)}});
  const tests::Folder folder;
  const tests::Scene scene(R"({"name": "any", "components": {"AudioSource": {}}})");
  {
    const engine::SoundRecording recording(folder.At("heard.wav"));
    tests::Frames(5);
    for (const char* clip : {"hit", "music"})
      scene->Get<AudioSource>()->PlayOneShot(engine::FindAsset(clip, AssetKind::Audio));
    tests::Frames(4);
    scene->Get<AudioSource>()->Stop();
    tests::Frames(1);
  }
  EXPECT_EQ(std::filesystem::file_size(folder.At("heard.wav")), 44u + Audio::Rate * 4);
  EXPECT_EQ(engine::ReadFile(folder.At("heard.wav.txt")),
      "    0.500 hit 1.00\n    0.500 music 0.71\n    1.000 cut off: music 0.71\n");
}
