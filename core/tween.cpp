#include "core/tween.h"

COMPONENT(Tween, Component) { FIELDS(duration, delay, loop, type, AutoKill, ResetToValue) }
COMPONENT(TweenGroup, Component) {}
COMPONENT(CurvedTween, Tween) {
  FIELDS(animationCurve, isDisableReverse)
  OPTIONAL(group)
}
// Despite their names, `To` and `colorTo` are the values at the start, and `From` and `colorFrom` those at the end.
COMPONENT(TweenImageColor, CurvedTween) { FIELDS(colorTo, colorFrom) }
COMPONENT(TweenRotation, CurvedTween) { FIELDS(To, From) }
COMPONENT(TweenScale, CurvedTween) { FIELDS(To, From) }
COMPONENT(TweenPosition, CurvedTween) { FIELDS(To, From) }
COMPONENT(TweenTargetMove, CurvedTween) { FIELDS(To, From) }
COMPONENT(TweenArrival, CurvedTween) { FIELDS(StartOffset) }

// ---- the base classes ----

void Tween::OnCreated() { rectTransform = object().rectangle(); }

void Tween::OnShown() {
  if (tw) return;
  if (ResetToValue) ResetTo();
  SetTween();
}

void Tween::OnHidden() {
  if (tw) tw->Kill();
  tw = nullptr;
}

void CurvedTween::SetUpMotion(Motion& motion, bool uses_loop) {
  tw = &motion.Delay(delay).Eased(animationCurve).AutoKill(AutoKill);
  if (uses_loop) tw->Loops(loop, type);
  if (group) group->Join(*tw);
}

// ---- tweens that play in both directions ----

void ReversibleTween::DeActive() {
  // Despite its name, `isDisableReverse` means that the animation plays backwards before the object is hidden. If the
  // motion no longer exists, `tw` is null, and the object is hidden at once.
  if (isDisableReverse && tw)
    Reverse({this, [this] { SetObjectActive(false); }});
  else
    SetObjectActive(false);
}

void ReversibleTween::Reverse(Action<> action) {
  if (!tw) return;
  if (action) tw->OnLoopComplete = action;
  tw->PlayBackwards();
}

void ReversibleTween::Forward(Action<> action) {
  if (!tw) return;
  if (action) tw->OnLoopComplete = action;
  tw->Restart();
}

void TweenImageColor::OnCreated() {
  image = object().Get<Picture>();
  Tween::OnCreated();
}

void TweenImageColor::ResetTo() {
  if (image) image->color = colorTo;
}

void TweenImageColor::SetTween() {
  if (image) SetUpMotion(Motion::To(*image, &Picture::color, colorFrom, duration), UsesLoop());
}

void TweenRotation::SetTween() {
  // Widgets turn by the difference between the angles, and other objects turn the shorter way. From 0 to 350 degrees, a
  // widget turns by 350 degrees, and another object by -10 degrees.
  const auto nearest = [](float from, float to) { return from + std::remainder(to - from, 360.f); };
  const Vector3 end =
      rectTransform ? From : Vector3{nearest(To.x, From.x), nearest(To.y, From.y), nearest(To.z, From.z)};
  SetUpMotion(Motion::To(object(), &SceneObject::rotation, end, duration), UsesLoop());
  object().rotation = To;  // the motion has not begun yet, and will start from here
}

void TweenScale::SetTween() { SetUpMotion(Motion::To(object(), &SceneObject::scale, From, duration), UsesLoop()); }

// ---- tweens that move ----

void MovingTween::Reverse(Action<> action) {
  if (!tw || !isDisableReverse) return;
  tw->OnRewound = action;
  tw->PlayBackwards();
}

void MovingTween::SetXY(const Vector3& target) { object().position = {target.x, target.y, object().position->z}; }

void MovingTween::StartMovingTo(const Vector3& target) {
  SetUpMotion(
      Motion::To(object(), &SceneObject::position, {target.x, target.y, object().position->z}, duration), loop != 0);
}

void TweenPosition::ResetTo() {
  if (rectTransform)
    SetXY(To);
  else
    engine::SetWorldPosition(object(), To);
}

void TweenPosition::SetTween() {
  if (rectTransform) {
    StartMovingTo(From);
    return;
  }
  SetUpMotion(Motion::To(object(), engine::WorldPosition, engine::SetWorldPosition, From, duration), loop != 0);
}

void TweenTargetMove::ResetTo() {
  if (rectTransform) SetXY(engine::LocalPosition(*To));
}

void TweenTargetMove::SetTween() {
  if (rectTransform) StartMovingTo(engine::LocalPosition(*From));
}

void TweenArrival::ResetTo() {
  normal_position_ = object().position;
  object().position = normal_position_ + StartOffset;
}

void TweenArrival::SetTween() {
  SetUpMotion(Motion::To(object(), &SceneObject::position, normal_position_, duration), /*uses_loop=*/false);
}

void TweenArrival::OnHidden() {
  if (tw) object().position = normal_position_;
  Tween::OnHidden();
}

// ---- groups ----

// A scene change frees all motions, even those of objects that stay in the next scene. So the sequence may have to
// be created again.
Motion& TweenGroup::GetOrCreateSequence() {
  if (!sequence) sequence = &Motion::Sequence(this).AutoKill(false);
  return *sequence;
}

void TweenGroup::OnShown() {
  GetOrCreateSequence().Restart();
  sequence->OnRewound = nullptr;
}

void TweenGroup::Play() { GetOrCreateSequence().Play(); }

void TweenGroup::Reverse(Action<>) {
  GetOrCreateSequence().PlayBackwards();
  sequence->OnRewound = {this, [this] { SetObjectActive(false); }};
}

void TweenGroup::Join(Motion& member) {
  GetOrCreateSequence().Join(member);
  // If all other members have ended, the sequence has stopped, and must be started again for the new member.
  if (!sequence->IsPlaying()) sequence->Play();
}
