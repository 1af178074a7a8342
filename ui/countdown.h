#pragma once
#include "core/date_time.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// Counts down to a given time on the server's clock. Runs no callbacks while its object is hidden.
class Countdown : public Component {
 public:
  // Calls `tick` each second with the time that is left until `end`, and calls `finished` once when no time is left.
  // Replaces the countdown that `owner` already has, if any.
  static void Start(SceneObject& owner, DateTime end, Action<TimeSpan> tick, Action<> finished = nullptr);
  static void Stop(SceneObject& owner);
  static void ShowSeasonTimeLeft(Label& label);
  // Returns the time in its two largest units, for example in days and hours, or in hours and minutes.
  static std::string Text(TimeSpan left);
  // Returns the hours and minutes, or the seconds if less than a minute is left. `left` must be less than a day,
  // because whole days are ignored.
  static std::string TimeSTR(TimeSpan left);

  void OnShown() override;

 private:
  Routine Run();

  DateTime end_;
  Action<TimeSpan> tick_;
  Action<> finished_;
};
