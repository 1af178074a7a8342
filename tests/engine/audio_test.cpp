#include "engine/audio.h"

#include <fmt/format.h>

#include "engine/files.h"
#include "engine/sound_recording.h"
#include "tests/content.h"
#include "tests/silence.h"
#include "tests/support.h"
#include "tests/wait_until.h"

using engine::AssetKind, engine::AssetRef, engine::Audio, engine::AudioSource, tests::Silence;

static std::string PlayingSounds() {
  std::string list;
  for (const Audio::Sound& sound : Audio::Playing())
    list += fmt::format("{} {:.2f}; ", sound.clip->path, sound.Volume());
  return list;
}

TEST(Audio, PlayingListsEachSoundWithItsVolumeUntilItEnds) {
  const tests::BuiltInAssets content(
      {{"music.wav", Silence(0.35f)}, {"hit.wav", Silence(0.25f)}, {"text.wav", "no sound"}});
  const AssetRef hit = engine::FindAsset("hit", AssetKind::Audio);
  const tests::Scene scene(R"({"name": "any", "components": {"AudioSource": {"clip": "music", "loop": true}}})");
  auto& music = *scene->Get<AudioSource>();
  auto& effects = scene->Add<AudioSource>();
  music.Play();
  effects.PlayOneShot(hit);
  tests::RunFrames(1);
  effects.PlayOneShot(hit);
  effects.PlayOneShot(nullptr);
  effects.PlayOneShot(engine::FindAsset("text", AssetKind::Audio));
  music.volume = 0.5f;
  EXPECT_EQ(PlayingSounds(), "music 0.50; hit 1.00; hit 1.00; ");
  tests::RunFrames(2, 0.1f);  // the first hit has ended, because 0.3 seconds have passed since it began
  effects.mute = true;
  Audio::volume = 0.5f;
  EXPECT_EQ(PlayingSounds(), "music 0.25; hit 0.00; ");
  Audio::volume = 1;
  tests::RunFrames(2);
  EXPECT_FALSE(effects.playing());
  EXPECT_TRUE(music.playing());

  music.Play();  // restarts the clip instead of playing it twice at once
  EXPECT_EQ(PlayingSounds(), "music 0.50; ");
  scene->SetActive(false);
  music.Play();
  EXPECT_EQ(PlayingSounds(), "");
}

TEST(Audio, AClipThatStartsSeveralTimesAtOnceIsNotMuchLouder) {
  const tests::BuiltInAssets content({{"hit.wav", Silence(0.25f)}, {"cut.wav", Silence(0.25f)}});
  const tests::Scene scene(R"({"name": "any", "components": {"AudioSource": {}}})");
  const auto loudness = [&](std::initializer_list<const char*> clips) {
    scene->Get<AudioSource>()->Stop();
    for (const char* clip : clips) scene->Get<AudioSource>()->PlayOneShot(engine::FindAsset(clip, AssetKind::Audio));
    float sum = 0;
    for (const Audio::Sound& sound : Audio::Playing()) sum += sound.volume_factor;
    return sum;
  };
  EXPECT_EQ(loudness({"hit"}), 1);
  EXPECT_EQ(loudness({"hit", "cut"}), 2) << "different clips do not make each other quieter";
  EXPECT_NEAR(loudness({"hit", "hit", "hit", "hit"}), 1.27, 0.01);
}

TEST(Audio, APreparedClipIsFreedIfNobodyPlaysIt) {
  const tests::BuiltInAssets content({{"music.wav", Silence(1)}});
  std::weak_ptr<const engine::Asset> prepared;
  {
    const AssetRef music = engine::FindAsset("music", AssetKind::Audio);
    Audio::Prepare(music);
    prepared = music;
  }
  EXPECT_TRUE(tests::WaitUntil([&] { return prepared.expired(); }, engine::Resources::UnloadUnused));
}

TEST(Audio, ARecordingListsWhenSoundsBeginAndAreCutOff) {
  const tests::BuiltInAssets content({{"hit.wav", Silence(0.25f)}, {"music.wav", Silence(1)}});
  const tests::TemporaryFolder folder;
  const tests::Scene scene(R"({"name": "any", "components": {"AudioSource": {}}})");
  {
    const engine::SoundRecording recording(folder.At("heard.wav"));
    tests::RunFrames(5);
    for (const char* clip : {"hit", "music"})
      scene->Get<AudioSource>()->PlayOneShot(engine::FindAsset(clip, AssetKind::Audio));
    tests::RunFrames(4);
    scene->Get<AudioSource>()->Stop();  // the recording notices this in the next frame
    tests::RunFrames(1);
  }
  // A header of 44 bytes, and one second of 16-bit stereo sound.
  EXPECT_EQ(std::filesystem::file_size(folder.At("heard.wav")), 44u + Audio::Rate * 4);
  EXPECT_EQ(engine::ReadFile(folder.At("heard.wav.txt")),
      "    0.500 hit 1.00\n    0.500 music 1.00\n    1.000 cut off: music 1.00\n");
}

TEST(Audio, LoudSamplesAreCompressedInsteadOfClipped) {
  std::vector<std::int16_t> mixed{0, 1000, -10000, 13000, -17000, 20000, 32767, -32768};
  Audio::AmplifyAndLimit(mixed);
  EXPECT_EQ((std::vector(mixed.begin(), mixed.begin() + 3)), (std::vector<std::int16_t>{0, 2000, -20000}))
      << "quiet samples are only doubled";
  EXPECT_LT(mixed[3], 26000);
  EXPECT_LT(-mixed[4], mixed[5]) << "a louder sample stays louder";
  EXPECT_NEAR(mixed[6], 32767, 1);
  EXPECT_NEAR(mixed[7], -32767, 1);
}
