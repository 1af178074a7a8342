#include "backend/game/zone_wait.h"

#include <algorithm>

namespace backend {

ZoneWait& ZoneWait::Begin(Awaited awaited, double seconds) {
  awaited_ = awaited;
  for (ZonePlayer& player : players_) player.is_ready = !WaitsFor(player);
  return Extend(awaited, seconds);
}

ZoneWait& ZoneWait::Extend(Awaited awaited, double seconds) {
  awaited_ = awaited;
  if (awaited_ == Awaited::CardsPlaced && IsPaused()) {
    placing_seconds_left_ = seconds;
    ends_at_ = Never;
    return *this;
  }
  ends_at_ = schedule_.now + seconds;
  if (seconds > 0) schedule_.After(seconds, {this, [this] { ContinueIfOver(); }});
  return *this;
}

bool ZoneWait::IsOver() const {
  const bool are_all_ready = awaited_ != Awaited::Time && std::ranges::all_of(players_, &ZonePlayer::is_ready);
  return are_all_ready || schedule_.now >= ends_at_;
}

void ZoneWait::ContinueIfOver() {
  for (ZonePlayer& player : players_)
    if (!WaitsFor(player)) player.is_ready = true;  // for example because the player has left the battle just now
  if (!coroutine_ || !IsOver()) return;
  awaited_ = Awaited::Time;
  std::exchange(coroutine_, nullptr).resume();
}

void ZoneWait::Cancel() {
  coroutine_ = nullptr;
  awaited_ = Awaited::Time;
  pause_ends_at_ = Never;
}

// ---- players ----

bool ZoneWait::WaitsFor(const ZonePlayer& player) const {
  if (player.IsRunByServer()) return false;
  if (awaited_ == Awaited::BattleLoaded) return player.place != ZonePlayer::Place::Away;
  if (awaited_ == Awaited::BoardCleared && player.has_cleared_board) return false;
  // A silent player keeps the full time for placing cards, but doesn't hold up the other player in the other steps.
  const auto is_responding = [](const ZonePlayer& other) { return other.IsPlaying() && !other.is_silent; };
  if (player.is_silent && awaited_ != Awaited::CardsPlaced && std::ranges::any_of(players_, is_responding))
    return false;
  return player.place == ZonePlayer::Place::Battle || IsPaused() || waits_for_absent;
}

void ZoneWait::SetReady(ZonePlayer& player, Awaited reported, bool is_ready) {
  if (reported != awaited_) return;
  player.is_ready = is_ready;
  ContinueIfOver();
}

void ZoneWait::Leave() {
  PauseIfDeserted();
  ContinueIfOver();
}

void ZoneWait::Return(ZonePlayer& player, bool has_slept) {
  if (IsPaused()) EndPause();
  // The client won't report the banner or the result, since the player has missed it.
  const bool has_missed_step = awaited_ == Awaited::FightBannerShown || awaited_ == Awaited::ResultShown;
  if (awaited_ == Awaited::BattleLoaded || has_missed_step) player.is_ready = true;
  // A player who was absent may want to place more cards.
  if (awaited_ == Awaited::CardsPlaced && !has_slept) player.is_ready = false;
  ContinueIfOver();
}

// ---- pauses ----

void ZoneWait::PauseIfDeserted() {
  if (std::ranges::none_of(players_, &ZonePlayer::IsPlaying)) Pause();
}

void ZoneWait::Pause() {
  const bool was_paused = IsPaused();
  pause_ends_at_ = schedule_.now + max_pause;
  schedule_.After(max_pause, {this, [this] {
    if (schedule_.now >= pause_ends_at_) on_pause_end();
  }});
  if (awaited_ == Awaited::CardsPlaced && !was_paused) Begin(awaited_, seconds_left());  // stops the countdown
}

void ZoneWait::ExtendPause() {
  if (IsPaused()) Pause();
}

void ZoneWait::EndPause() {
  pause_ends_at_ = Never;
  if (awaited_ == Awaited::CardsPlaced) Begin(awaited_, placing_seconds_left_);  // continues the countdown
}

}  // namespace backend
