#include "ui/countdown.h"

#include "account/user_info_manager.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "tables/text_tables.h"

COMPONENT(Countdown, Component) {}

void Countdown::Start(SceneObject& owner, DateTime end, Action<TimeSpan> tick, Action<> finished) {
  const Ref existing = owner.Get<Countdown>();
  Countdown& countdown = existing ? *existing : owner.Add<Countdown>();
  countdown.end_ = end;
  countdown.tick_ = tick;
  countdown.finished_ = finished;
  if (countdown.shown()) countdown.OnShown();
}

void Countdown::Stop(SceneObject& owner) {
  if (owner.Get<Countdown>()) Start(owner, {}, nullptr);  // replaces the countdown with one that never runs
}

void Countdown::ShowSeasonTimeLeft(Label& label) {
  const auto show = [text = Ref<Label>(&label)](const char* key, const std::string& time) {
    text->text = engine::Format(TBL::Text(key), time);
  };
  Start(label.object(), User().SeasonEndTime,
      {&label, [=](TimeSpan left) { show("Ranking_Season_RemainTime", Text(left)); }},
      {&label, [=] { show("Season_EndTime", ""); }});
}

std::string Countdown::Text(TimeSpan left) {
  if (left.Days() > 0) return TBL::TimeText({{"Time_Day", left.Days()}, {"Time_Hour", left.Hours()}});
  if (left.Hours() > 0) return TBL::TimeText({{"Time_Hour", left.Hours()}, {"Time_Min", left.Minutes()}});
  return TBL::TimeText({{"Time_Min", left.Minutes()}, {"Time_Sec", left.Seconds()}});
}

std::string Countdown::TimeSTR(TimeSpan left) {
  if (left.TotalSeconds() < 60) return engine::Format(TBL::Text("Time_Sec"), left.Seconds());
  return TBL::TimeText({{"Time_Hour", left.Hours()}, {"Time_Min", left.Minutes()}});
}

void Countdown::OnShown() {
  StopRoutines();
  if (tick_) StartRoutine(Run());
}

Routine Countdown::Run() {
  for (;;) {
    const TimeSpan left = end_ - Network().ServerClock();
    if (left <= TimeSpan()) break;
    tick_(left);
    co_await Seconds{1};
  }
  // Both callbacks are removed before the last call, since `finished_` may start a new countdown on the same object.
  tick_ = nullptr;
  std::exchange(finished_, nullptr)();
}
