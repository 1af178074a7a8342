#pragma once
#include <unordered_set>

#include "engine/sound_recording.h"
#include "tests/content.h"
#include "tests/support.h"

namespace tests {

// The whole program on a simulated device of its own. Tests run it frame by frame, and press what a player would press.
class Program {
 public:
  explicit Program(std::string version_file);
  ~Program();  // If the test failed, saves a picture of the last screen.

  void Start();
  void End();  // As when the player quits. The device keeps its files.
  void Damage(const std::string& file) { device_.Write("data/" + file, "damaged"); }  // Damages a file on the device.

  // Called before each second of game time. Tests wait here for their servers, which may be slow on a busy machine.
  std::function<void()> at_each_second = [] {};

  // Runs frames until `condition` holds. False when it does not within that many seconds of game time.
  template <class F>
  bool Until(F condition, float seconds = 60) {
    for (int frame = 0; static_cast<float>(frame) < seconds * Rate; ++frame) {
      if (condition()) return true;
      if (frame % Rate == 0) at_each_second();
      AwaitDownloads();
      engine::RunFrame(Step);
    }
    return condition();
  }
  bool Shows(const std::string& path) const { return Find(path) && Find(path)->Shown(); }
  // Looks for the path's first name in all scenes, first among shown objects. The rest of the path leads on from there.
  Ref<SceneObject> Find(const std::string& path) const;
  void Tap(const std::string& path);  // Presses the widget's place on the screen.
  std::string Text(const std::string& path) const;

  static int Objects();  // The number of objects in all scenes.

 private:
  static constexpr int Rate = 30;
  static constexpr float Step = 1.f / Rate;

  static void AwaitDownloads();

  const std::string version_file_;
  Folder device_;
  std::string usual_folder_;
  std::optional<engine::SoundRecording> recording_;  // In the folder that the environment variable SOUNDS names.
};

// Adds the names of `object` and of all shown objects below it.
void Recognize(const SceneObject& object, std::unordered_set<std::string>& names);

}  // namespace tests
