#include "core/sound_manager.h"

#include "engine/format.h"
#include "tests/content.h"
#include "tests/silence.h"
#include "tests/support.h"

using engine::Audio, TBL::SOUNDDATA_TABLE, tests::Silence;

struct SoundManagerTest : testing::Test {
  tests::BuiltInAssets content{{{"Sound/Click.wav", Silence(0.3f)}, {"Sound/Hit.wav", Silence(0.3f)},
      {"Sound/Lobby.wav", Silence(1)}, {"Sound/Battle.wav", Silence(1)}}};

  void SetUp() override {
    // The type 1 is a sound of the user interface, 2 is music, and 3 is an effect.
    SOUNDDATA_TABLE::LoadFromJson(R"([{"SoundID": 1, "SoundType": 1, "Path": "Sound/Click"},
                                      {"SoundID": 2, "SoundType": 3, "Path": "Sound/Hit"},
                                      {"SoundID": 3, "SoundType": 2, "Path": "Sound/Lobby"},
                                      {"SoundID": 4, "SoundType": 2, "Path": "Sound/Battle"},
                                      {"SoundID": 5, "SoundType": 3, "Path": "Sound/Late"}])");
    Sounds().InitSoundManager();
  }
  void TearDown() override {
    SoundManager::Reset();
    SOUNDDATA_TABLE::Clear();
    tests::RunFrames(1);
  }
  // The names and volumes of the sounds that are playing.
  static std::string PlayingSounds() {
    std::string sounds;
    for (const Audio::Sound& sound : Audio::Playing())
      sounds += engine::Format("{0} {1:0.##}; ", sound.clip->name(), sound.Volume());
    return sounds;
  }
};

TEST_F(SoundManagerTest, SoundsOverlapAndMissingSoundsAreIgnored) {
  Sounds().SetBGMSoundVolume(50);
  Sounds().PlaySound(3);
  tests::RunFrames(25);  // until the music has faded in

  // There is no sound 99, and no file for sound 5 yet.
  for (const int id : {1, 1, 2, 99, 5}) Sounds().PlaySound(id);
  EXPECT_EQ(PlayingSounds(), "Lobby 0.5; Click 1; Click 1; Hit 1; ");

  // Add the missing file of sound 5.
  const tests::BuiltInAssets more({{"Sound/Late.wav", Silence(0.3f)}});
  Sounds().PlaySound(5);
  EXPECT_EQ(PlayingSounds(), "Lobby 0.5; Click 1; Click 1; Hit 1; Late 1; ");
}

TEST_F(SoundManagerTest, StopSoundKeepsTheMusicAndClearRemovesEffects) {
  Sounds().SetBGMSoundVolume(50);
  Sounds().PlaySound(3);
  tests::RunFrames(25);  // until the music has faded in
  for (const int id : {1, 2}) Sounds().PlaySound(id);
  Sounds().StopSound();
  EXPECT_EQ(PlayingSounds(), "Lobby 0.5; ");
  Sounds().Clear();
  EXPECT_EQ(Sounds().dicSound.size(), 2u);  // the music and the interface sound; the effects were removed
}

TEST_F(SoundManagerTest, QuicklyRepeatedEffectsVaryInPitch) {
  // Plays a sound three times, and returns the number of different pitches.
  const auto count_pitches = [](int id, float pause) {
    std::set<float> pitches;
    for (int i = 0; i < 3; ++i, tests::RunFrames(1, pause)) {
      Sounds().PlaySound(id);
      pitches.insert(Audio::Playing().back().pitch);
    }
    return pitches.size();
  };
  EXPECT_EQ(count_pitches(2, 1), 1u) << "an effect that is repeated slowly";
  EXPECT_EQ(count_pitches(2, 0.1f), 3u);
  EXPECT_EQ(count_pitches(1, 0.1f), 1u) << "an interface sound";
}

TEST_F(SoundManagerTest, VolumesAreLimitedToTheirRange) {
  struct Case {
    int percent;
    float volume;
    bool mute;
  };
  for (const auto& [percent, volume, mute] :
      {Case{50, 0.5f, false}, Case{0, 0, true}, Case{150, 1, false}, Case{-5, 0, true}}) {
    Sounds().SetBGMSoundVolume(percent);
    Sounds().SetEffectSoundVolume(percent);
    EXPECT_EQ(Sounds().OriginBGMSoundVolume, volume);
    for (const auto& source : {Sounds().BGMAudioSource, Sounds().UIAudioSource, Sounds().EffectAudioSource}) {
      EXPECT_EQ(source->volume, volume);
      EXPECT_EQ(source->mute, mute);
    }
  }
}

TEST_F(SoundManagerTest, MusicFadesOutBeforeTheNextFadesIn) {
  Sounds().SetBGMSoundVolume(80);
  Sounds().PlaySound(3);
  tests::RunFrames(21);
  EXPECT_EQ(PlayingSounds(), "Lobby 0.8; ");
  Sounds().PlaySound(4);
  tests::RunFrames(5);
  EXPECT_EQ(PlayingSounds(), "Lobby 0.4; ");
  tests::RunFrames(10);
  EXPECT_EQ(PlayingSounds(), "Battle 0.4; ");

  // Request the lobby music. While the battle music fades out, request the battle music again. The battle music must
  // first fade out completely, and then fade in again.
  tests::RunFrames(5);
  Sounds().PlaySound(3);
  tests::RunFrames(5);
  EXPECT_EQ(PlayingSounds(), "Battle 0.4; ");
  Sounds().PlaySound(4);
  EXPECT_EQ(PlayingSounds(), "Battle 0.4; ");
  tests::RunFrames(10);
  EXPECT_EQ(PlayingSounds(), "Battle 0.4; ");
  tests::RunFrames(6);
  EXPECT_EQ(PlayingSounds(), "Battle 0.8; ");
}
