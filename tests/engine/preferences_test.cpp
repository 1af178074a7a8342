#include "engine/preferences.h"

#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include <fmt/format.h>

#include "backend/program.h"
#include "engine/device.h"
#include "engine/files.h"
#include "tests/support.h"

using engine::Device, engine::Preferences, engine::ReadFile, engine::ReplaceFile;

// Keeps the settings of these tests in a folder of their own.
struct PreferencesTest : testing::Test {
  const std::string original_folder = Device::data_folder, folder = original_folder + "/settings_test";
  const std::string file = folder + "/settings";
  void SetUp() override { Device::data_folder = folder; }
  void TearDown() override {
    Restart();
    std::filesystem::remove_all(folder);
    Device::data_folder = original_folder;
  }
  // Makes the game save its settings and load them again, as in a restart. `meanwhile` is called after the saving and
  // before the loading, and can change the settings file.
  void Restart(engine::Callback<> meanwhile = [] {}) {
    // After a change of data_folder, the next call of any Preferences function saves the settings to the old folder,
    // and loads those of the new folder.
    Device::data_folder = original_folder;
    Preferences::Has("");  // saves the settings
    meanwhile();
    Device::data_folder = folder;  // the test's next call of a Preferences function loads the settings again
  }
};

TEST_F(PreferencesTest, ValuesOfEachTypeAreKeptForTheNextRun) {
  EXPECT_EQ(Preferences::GetInt("FPS", 60), 60);
  Preferences::SetInt("FPS", -30);
  Preferences::SetFloat("scale", 0.1f);
  Preferences::SetString("a key\twith\\all", "{\n\t\"tab\": \"\\n\"\r\n}\xff");
  Preferences::SetInt("", 5);
  Preferences::SetInt("gone", 1);
  Preferences::Delete("gone");
  Preferences::Save();
  Restart();
  EXPECT_EQ(Preferences::GetInt("FPS", 60), -30);
  EXPECT_EQ(Preferences::GetInt(""), 5);
  EXPECT_EQ(Preferences::GetFloat("scale"), 0.1f);
  EXPECT_EQ(Preferences::GetString("a key\twith\\all"), "{\n\t\"tab\": \"\\n\"\r\n}\xff");
  EXPECT_EQ(Preferences::GetString("FPS", "of another type"), "of another type");
  EXPECT_FALSE(Preferences::Has("gone"));
  Preferences::DeleteAll();
  Restart();
  EXPECT_FALSE(Preferences::Has("FPS"));
}

TEST_F(PreferencesTest, ChangesAreSavedAutomaticallyAfterASecond) {
  Preferences::SetInt("FPS", 30);
  tests::RunFrames(1);
  EXPECT_FALSE(ReadFile(file));
  tests::RunFrames(11);
  EXPECT_NE(ReadFile(file).value_or("").find("FPS"), std::string::npos);
}

TEST_F(PreferencesTest, CredentialsAreEncryptedOnTheDisk) {
  for (const char* key : {"GuestToken", "SubToken"}) {
    Preferences::SetString(key, "guest-4711");
    Preferences::Save();
    EXPECT_EQ(ReadFile(file)->find("4711"), std::string::npos);
  }
  Preferences::SetString("FCM_TOKEN", "push");
  for (const std::string& path : {file, folder + "/settings.key"}) {
    struct stat info{};
    ASSERT_EQ(stat(path.c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0600u);
  }
  Restart();
  EXPECT_EQ(Preferences::GetString("GuestToken"), "guest-4711");

  // With another encryption key the credentials are lost, but no other settings.
  ReplaceFile(folder + "/settings.key", std::string(32, 'x'));
  Restart();
  EXPECT_FALSE(Preferences::Has("GuestToken"));
  EXPECT_EQ(Preferences::GetString("FCM_TOKEN"), "push");
  EXPECT_TRUE(ReadFile(file + ".damaged"));
}

TEST_F(PreferencesTest, IntactSettingsOfADamagedFileAreReadAndTheFileIsBackedUp) {
  for (int i = 0; i < 10; ++i) Preferences::SetInt("key" + std::to_string(i), i);
  Preferences::Save();
  const std::string intact = *ReadFile(file);
  const size_t key3_position = intact.find("key3");
  std::string one_bit_changed = intact, zeros_at_start = intact;
  one_bit_changed[key3_position] ^= 1;
  zeros_at_start.replace(0, key3_position, key3_position, '\0');
  // Each line of the file contains a checksum, then the key, then the value.
  const struct {
    std::string content;
    int intact_count;
  } cases[] = {
      {one_bit_changed, 9},                                         // the key "key3" has a wrong letter
      {intact.substr(0, key3_position), 3},                         // the file ends in the line of key3
      {intact.substr(0, intact.find('\n', key3_position) + 1), 4},  // the file ends after the line of key3
      {zeros_at_start, 6},                                          // the zeros also cover the checksum of key3
      {"", 0},
      {intact + "more", 10},
  };
  for (const auto& [content, intact_count] : cases) {
    Restart([&] { ReplaceFile(file, content); });
    int read_count = 0;
    for (int i = 0; i < 10; ++i) read_count += Preferences::GetInt("key" + std::to_string(i), -1) == i;
    EXPECT_EQ(read_count, intact_count);
    EXPECT_EQ(ReadFile(file + ".damaged"), content);
  }
}

TEST_F(PreferencesTest, ADamagedFileIsReplacedEvenIfTheGameEndsAtOnce) {
  Preferences::SetString("GuestToken", "guest-4711");
  Preferences::Save();
  const std::string intact = *ReadFile(file);
  Restart([&] {
    ReplaceFile(file, intact + "more");  // a damaged file, which the game must replace before it ends
    const std::string game = backend::BesideProgram("game");
    const std::string command = fmt::format("'{}' --headless --frames 1 --data '{}'", game, folder);
    EXPECT_EQ(std::system(command.c_str()), 0);
    EXPECT_FALSE(ReadFile(file)->ends_with("more"));
  });
  EXPECT_EQ(Preferences::GetString("GuestToken"), "guest-4711");
}

TEST_F(PreferencesTest, AKillAtAnyMomentLeavesACompleteFile) {
  int reported = 0;
  for (int round = 0; round < 8; ++round) {
    int pipe_ends[2];
    ASSERT_EQ(pipe(pipe_ends), 0);
    const pid_t child = fork();
    if (child == 0) {
      // The child process saves higher and higher numbers until it is killed, and reports each number after saving it.
      for (int i = reported + 1;; ++i) {
        Preferences::SetInt("first", i);
        Preferences::SetString("GuestToken", std::string(5000, 'g') + std::to_string(i));
        Preferences::Save();
        if (write(pipe_ends[1], &i, sizeof i) != sizeof i) _exit(1);
      }
    }
    close(pipe_ends[1]);
    for (int i = 0; i < 3; ++i) ASSERT_EQ(read(pipe_ends[0], &reported, sizeof reported), ssize_t{sizeof reported});
    usleep(static_cast<useconds_t>(round * 211));  // so that the child is killed at another moment in each round
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    for (int more; read(pipe_ends[0], &more, sizeof more) == sizeof more;) reported = more;
    close(pipe_ends[0]);

    Restart();
    const int saved = Preferences::GetInt("first");
    EXPECT_GE(saved, reported);
    EXPECT_LE(saved, reported + 1);
    EXPECT_TRUE(Preferences::GetString("GuestToken") == std::string(5000, 'g') + std::to_string(saved));
    EXPECT_FALSE(ReadFile(file + ".damaged"));
    reported = saved;
  }
}
