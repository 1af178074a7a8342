#pragma once
#include "core/date_time.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// Calls `tick` each second with the time that is left until `end`, which is server time, and calls `finished` once when
// no time is left. Makes no calls while its object is hidden.
class Countdown : public Component {
 public:
  // Replaces the countdown that the object already has, if any.
  static void Start(SceneObject& owner, DateTime end, Action<TimeSpan> tick, Action<> finished = nullptr);
  static void Stop(SceneObject& owner);
  static void ShowSeasonTimeLeft(Label& label);  // shows the time that is left in the current season
  static std::string Text(TimeSpan left);        // days and hours, hours and minutes, or minutes and seconds
  static std::string TimeSTR(TimeSpan left);     // hours and minutes; seconds in the last minute

  void OnShown() override;

 private:
  Routine Run();

  DateTime end_;
  Action<TimeSpan> tick_;
  Action<> finished_;
};
