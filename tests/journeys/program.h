#pragma once
#include <unordered_set>

#include "engine/sound_recording.h"
#include "tests/content.h"
#include "tests/support.h"

namespace tests {

// The complete game client on a simulated device. Tests run it frame by frame, and press what a player would press.
class Program {
 public:
  explicit Program(std::string version_file_address);
  ~Program();  // If the test failed, saves a picture of the last screen.

  void Start();
  void End();  // Quits as if the player had closed the program. The device keeps its files.
  void WriteInvalidFile(const std::string& path) { device_folder_.Write("data/" + path, "damaged"); }

  // Called about once per second of game time. Tests use it to wait for the game server. Otherwise, a slow server could
  // use up the time limit of WaitUntil, or the client could disconnect because it gets no answer.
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
  // Finds an object by a path such as "GameOption/Card/Close". The first name can be that of any object in the scenes.
  // If several objects have this name, a visible one is preferred.
  Ref<SceneObject> Find(const std::string& path) const;
  // Touches the screen at the object's centre. If another object covers this point, that object receives the touch.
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
  // Records the sounds if the environment variable SOUNDS names a folder for the recordings.
  std::optional<engine::SoundRecording> recording_;
};

// Adds the names of `object` and of all its visible descendants.
void AddShownNames(const SceneObject& object, std::unordered_set<std::string>& names);

}  // namespace tests
