#pragma once
#include "core/date_time.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// Tells each second how long it is until a time of the server's, and at last that it has come. It rests while its
// object is hidden, and goes on when that is shown again.
class Countdown : public Component {
 public:
  // An object has one: the next takes its place.
  static void Start(SceneObject& on, DateTime end, Action<TimeSpan> left, Action<> over = nullptr);
  static void Stop(SceneObject& on);
  static void TellSeason(Label& label);       // how long the player's season goes on
  static std::string Text(TimeSpan left);     // in the two largest units that go together
  static std::string TimeSTR(TimeSpan left);  // in hours and minutes, or what is left of the last minute in seconds

  void OnShown() override;

 private:
  Routine Run();

  DateTime end_;
  Action<TimeSpan> left_;
  Action<> over_;
};
