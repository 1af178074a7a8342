#include "battle_view/move_effect.h"

#include "battle/battle_character.h"
#include "core/sound_manager.h"

COMPONENT(MoveEffect, ManagedPrefab) { FIELDS(SoundID) }

void MoveEffect::SetActive(float /*t*/) {
  if (SoundID) Sounds().PlaySound(SoundID);
}

void MoveEffect::SetJump(Vector3 end, float duration, Action<> on_arrival) {
  StartRoutine(Jump(end, duration > 0 ? duration : 1, on_arrival));
}

void MoveEffect::SetMoveAndJump(
    Vector3 control, float /*MoveDuration*/, Vector3 end, float duration, Action<> on_arrival) {
  StartRoutine(MoveAndJump(control, end, duration > 0 ? duration : 1, on_arrival));
}

// How many seconds shorter a flight becomes for each second that passes in its accelerated half. In Jump, this is the
// second half. In MoveAndJump, it is the first half.
static constexpr float DurationLossPerSecond = 1.5f;

Routine MoveEffect::Jump(Vector3 end, float duration, Action<> on_arrival) {
  const Vector3 start = WorldPosition(object());
  const Vector3 start_control = start + Vector3{0, 0.4f * engine::Distance(start, end), 0},
                end_control = end + Vector3{0, 2, 2};
  const float half_time = duration / 2;
  engine::LookAt(object(), end);
  for (float elapsed = 0;;) {
    co_await NextFrame{};
    elapsed += engine::Clock::delta;
    if (elapsed > half_time) duration -= DurationLossPerSecond * engine::Clock::delta;
    if (elapsed >= duration) break;
    SetWorldPosition(
        object(), BattleCharacter::GetPointOnBezierCurve(start, start_control, end_control, end, elapsed / duration));
  }
  SetWorldPosition(object(), end);
  on_arrival();
}

Routine MoveEffect::MoveAndJump(Vector3 control, Vector3 end, float duration, Action<> on_arrival) {
  const Vector3 start = WorldPosition(object());
  const float half_time = duration / 2;
  engine::LookAt(object(), end);
  for (float elapsed = 0;;) {
    co_await NextFrame{};
    elapsed += engine::Clock::delta;
    if (elapsed < half_time) duration -= DurationLossPerSecond * engine::Clock::delta;
    if (elapsed >= duration) break;
    const float t = elapsed / duration, u = 1 - t;
    const Vector3 next_position = start * (u * u) + control * (2 * u * t) + end * (t * t);
    engine::LookAt(object(), next_position);
    SetWorldPosition(object(), next_position);
  }
  SetWorldPosition(object(), end);
  on_arrival();
}
