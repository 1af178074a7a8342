#pragma once
#include <coroutine>

#include "backend/game/schedule.h"
#include "backend/game/zone_player.h"

namespace backend {

// What a battle waits for: a time, or a step that the clients of all players must report.
enum class Awaited {
  Time,
  BattleLoaded,
  DrawnCardsShown,
  CardsPlaced,
  FightBannerShown,
  FightFinished,  // only in mazes, where the client runs the fight
  ResultShown,
  BoardCleared,
};

// Lets a battle wait until its players are ready. It doesn't wait for players who are absent. But if all players are
// absent, the battle is paused: it gives them time to return, and the countdown for placing cards stands still.
class ZoneWait : public engine::Object {
 public:
  ZoneWait(Schedule& schedule, List<ZonePlayer>& players) : schedule_(schedule), players_(players) {}

  // ---- for the coroutine that runs the battle: `co_await wait.Seconds(2)` ----
  [[nodiscard]] ZoneWait& Seconds(double seconds) { return Begin(Awaited::Time, seconds); }
  // Waits until all players are ready, but at most `max_seconds`.
  [[nodiscard]] ZoneWait& AllReady(Awaited awaited, double max_seconds = Never) { return Begin(awaited, max_seconds); }
  // Called after AllReady for the same step: waits for the players who are not ready yet, but at most `seconds`.
  [[nodiscard]] ZoneWait& Extend(Awaited awaited, double seconds);
  bool await_ready() const { return IsOver(); }
  void await_suspend(std::coroutine_handle<> coroutine) { coroutine_ = coroutine; }
  void await_resume() const {}

  bool IsFor(Awaited awaited) const { return awaited_ == awaited; }
  double seconds_left() const { return ends_at_ == Never ? placing_seconds_left_ : ends_at_ - schedule_.now; }
  void Cancel();           // the battle is over, so its coroutine doesn't continue
  void PauseIfDeserted();  // pauses the battle if no player is there

  // ---- what players do: each of these functions continues the battle if it needn't wait any longer ----
  // Called when the player's client has reported a step. Does nothing if the battle doesn't wait for this step.
  void SetReady(ZonePlayer& player, Awaited reported, bool is_ready = true);
  void Leave();  // a player has left the battle, or has given up
  // The client has loaded the battle, for the first time or after an absence, or the device has only slept.
  void Return(ZonePlayer& player, bool has_slept);
  void ExtendPause();  // if the battle is paused, the players get the full time again

  // ---- mazes have other values ----
  bool waits_for_absent = false;  // whether the battle waits for absent players even if it is not paused
  double max_pause = 60;          // seconds
  // Called if no player has returned in time.
  engine::Action<> on_pause_end = {this, [this] {
    EndPause();
    ContinueIfOver();
  }};

 private:
  ZoneWait& Begin(Awaited awaited, double seconds);
  bool WaitsFor(const ZonePlayer& player) const;
  bool IsOver() const;
  void ContinueIfOver();
  bool IsPaused() const { return pause_ends_at_ != Never; }
  void Pause();
  void EndPause();

  Schedule& schedule_;
  List<ZonePlayer>& players_;
  std::coroutine_handle<> coroutine_;  // null while the battle doesn't wait
  Awaited awaited_{};
  double ends_at_ = Never, pause_ends_at_ = Never;  // Unix seconds; infinite if there is no limit or no pause
  double placing_seconds_left_ = 0;                 // while the countdown for placing cards stands still
};

}  // namespace backend
