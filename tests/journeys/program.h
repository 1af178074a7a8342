#pragma once
#include <unordered_set>

#include "engine/sound_recording.h"
#include "tests/content.h"
#include "tests/support.h"

namespace tests {

// The whole program on a device of its own, run in steps and pressed where a player would press.
class Program {
 public:
  explicit Program(std::string version_file);
  ~Program();  // of a test that failed, it leaves its last screen

  void Start();
  void End();  // as when the player quits; the device keeps what it has
  void Damage(const std::string& file) { device_.Write("data/" + file, "damaged"); }  // on the device

  // Before a second of the game passes, servers may have to answer: a loaded machine gives them little time.
  std::function<void()> at_each_second = [] {};

  // Runs until it holds. False when it does not within that much game time.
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
  // The object that has the path's first name, wherever it is, rather a shown one; the rest leads on from there.
  Ref<SceneObject> Find(const std::string& path) const;
  void Tap(const std::string& path);  // through the input, at its place on the screen
  std::string Text(const std::string& path) const;

  static int Objects();  // in all scenes

 private:
  static constexpr int Rate = 30;
  static constexpr float Step = 1.f / Rate;

  static void AwaitDownloads();

  const std::string version_file_;
  Folder device_;
  std::string usual_folder_;
  std::optional<engine::SoundRecording> recording_;  // in the folder that SOUNDS names
};

// Adds the names of all that is shown below it.
void Recognize(const SceneObject& object, std::unordered_set<std::string>& names);

}  // namespace tests
