#include "core/tween.h"

COMPONENT(Tween, Component) { FIELDS(duration, delay, loop, type, AutoKill, ResetToValue) }
COMPONENT(TweenGroup, Component) {}
COMPONENT(CurvedTween, Tween) {
  FIELDS(animationCurve, isDisableReverse)
  OPTIONAL(group)
}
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

void CurvedTween::Begin(Motion& motion, bool loops) {
  tw = &motion.Delay(delay).Eased(animationCurve).AutoKill(AutoKill);
  if (loops) tw->Loops(loop, type);
  if (group) group->Join(*tw);
}

// ---- tweens that play in both directions ----

void ReversibleTween::DeActive() {
  // Without a motion, which may have ended and been released, there is nothing to play backwards.
  if (isDisableReverse && tw)
    Reverse({this, [this] { SetObjectActive(false); }});
  else
    SetObjectActive(false);
}

void ReversibleTween::Reverse(Action<> action) {
  if (!tw) return;
  if (action) tw->OnStepComplete = action;
  tw->PlayBackwards();
}

void ReversibleTween::Forward(Action<> action) {
  if (!tw) return;
  if (action) tw->OnStepComplete = action;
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
  if (image) Begin(Motion::To(*image, &Picture::color, colorFrom, duration), Loops());
}

void TweenRotation::SetTween() {
  // Widgets may turn by more than a full circle, while all other objects take the shortest way.
  const auto nearest = [](float from, float to) { return from + std::remainder(to - from, 360.f); };
  const Vector3 end =
      rectTransform ? From : Vector3{nearest(To.x, From.x), nearest(To.y, From.y), nearest(To.z, From.z)};
  Begin(Motion::To(object(), &SceneObject::rotation, end, duration), Loops());
  object().rotation = To;
}

void TweenScale::SetTween() { Begin(Motion::To(object(), &SceneObject::scale, From, duration), Loops()); }

// ---- tweens that move ----

void MovingTween::Reverse(Action<> action) {
  if (!tw || !isDisableReverse) return;
  tw->OnRewound = action;
  tw->PlayBackwards();
}

void MovingTween::SetXY(const Vector3& target) { object().position = {target.x, target.y, object().position->z}; }

void MovingTween::MoveTo(const Vector3& target) {
  Begin(Motion::To(object(), &SceneObject::position, {target.x, target.y, object().position->z}, duration), loop != 0);
}

void TweenPosition::ResetTo() {
  if (rectTransform)
    SetXY(To);
  else
    engine::SetWorldPosition(object(), To);
}

void TweenPosition::SetTween() {
  if (rectTransform) {
    MoveTo(From);
    return;
  }
  Begin(Motion::To(object(), engine::WorldPosition, engine::SetWorldPosition, From, duration), loop != 0);
}

void TweenTargetMove::ResetTo() {
  if (rectTransform) SetXY(engine::LocalPosition(*To));
}

void TweenTargetMove::SetTween() {
  if (rectTransform) MoveTo(engine::LocalPosition(*From));
}

void TweenArrival::ResetTo() {
  normal_position_ = object().position;
  object().position = normal_position_ + StartOffset;
}

void TweenArrival::SetTween() {
  Begin(Motion::To(object(), &SceneObject::position, normal_position_, duration), false);
}

void TweenArrival::OnHidden() {
  if (tw) object().position = normal_position_;
  Tween::OnHidden();
}

// ---- groups ----

// Created when needed, since a scene change ends all motions, even those of objects that stay.
Motion& TweenGroup::Sequence() {
  if (!sequence) sequence = &Motion::Sequence(this).AutoKill(false);
  return *sequence;
}

void TweenGroup::OnShown() {
  Sequence().Restart();
  sequence->OnRewound = nullptr;
}

void TweenGroup::Play() { Sequence().Play(); }

void TweenGroup::Reverse(Action<>) {
  Sequence().PlayBackwards();
  sequence->OnRewound = {this, [this] { SetObjectActive(false); }};
}

// A member may be shown before its group is, or after the other members have finished.
void TweenGroup::Join(Motion& member) {
  Sequence().Join(member);
  if (!sequence->IsPlaying()) sequence->Play();
}
