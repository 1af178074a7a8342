#pragma once
#include <unordered_set>

#include "engine/sound_recording.h"
#include "tests/content.h"
#include "tests/support.h"

namespace tests {

// The whole program on a simulated device. Tests run it frame by frame, and press what a player would press.
class Program {
 public:
  explicit Program(std::string version_file_address);
  ~Program();  // If the test failed, saves a picture of the last screen.

  void Start();
  void End();  // Quits as if the player had closed the program. The device keeps its files.
  void WriteDamagedFile(const std::string& path) { device_folder_.Write("data/" + path, "damaged"); }

  // WaitUntil calls this before each second of game time, so that tests can wait for slow servers.
  std::function<void()> at_each_second = [] {};

  // Runs frames until `condition` holds. Returns false if it does not hold within `seconds` of game time.
  template <class F>
  bool WaitUntil(F condition, float seconds = 60) {
    for (int frame = 0; static_cast<float>(frame) < seconds * FrameRate; ++frame) {
      if (condition()) return true;
      if (frame % FrameRate == 0) at_each_second();
      AwaitDownloads();
      engine::RunFrame(FrameTime);
    }
    return condition();
  }
  bool Shows(const std::string& path) const { return Find(path) && Find(path)->Shown(); }
  // Finds an object by a path such as "GameOption/Card/Close". The path may begin with any object in the scenes. If
  // several of them have the same name, the path begins with a visible one.
  Ref<SceneObject> Find(const std::string& path) const;
  // Touches the screen at the object's centre. If another object covers it there, that one receives the touch.
  void Tap(const std::string& path);
  std::string Text(const std::string& path) const;

  static int ObjectCount();  // in all scenes

 private:
  static constexpr int FrameRate = 30;
  static constexpr float FrameTime = 1.f / FrameRate;  // seconds

  static void AwaitDownloads();

  const std::string version_file_address_;
  TemporaryFolder device_folder_;
  std::string previous_data_folder_;
  std::optional<engine::SoundRecording> recording_;  // set if the environment variable SOUNDS names a folder for it
};

// Adds the names of `object` and of all shown objects below it.
void AddShownNames(const SceneObject& object, std::unordered_set<std::string>& names);

}  // namespace tests
