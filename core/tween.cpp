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
COMPONENT(TweenArrival, CurvedTween) { FIELDS(Way) }

// ---- what all share ----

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

// ---- both ways ----

void ReversibleTween::DeActive() {
  // One whose motion has ended has no way back to wait for.
  if (isDisableReverse && tw)
    Reverse({this, [this] { SetShown(false); }});
  else
    SetShown(false);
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
  // Widgets may turn more than once, everything else goes the short way round.
  const auto nearest = [](float from, float to) { return from + std::remainder(to - from, 360.f); };
  const Vector3 end =
      rectTransform ? From : Vector3{nearest(To.x, From.x), nearest(To.y, From.y), nearest(To.z, From.z)};
  Begin(Motion::To(object(), &SceneObject::rotation, end, duration), Loops());
  object().rotation = To;
}

void TweenScale::SetTween() { Begin(Motion::To(object(), &SceneObject::scale, From, duration), Loops()); }

// ---- places ----

void MovingTween::Reverse(Action<> action) {
  if (!tw || !isDisableReverse) return;
  tw->OnRewound = action;
  tw->PlayBackwards();
}

void MovingTween::Place(const Vector3& at) { object().position = {at.x, at.y, object().position->z}; }

void MovingTween::MoveTo(const Vector3& at) {
  Begin(Motion::To(object(), &SceneObject::position, {at.x, at.y, object().position->z}, duration), loop != 0);
}

void TweenPosition::ResetTo() {
  if (rectTransform)
    Place(To);
  else
    engine::SetWorldPosition(object(), To);
}

void TweenPosition::SetTween() {
  if (rectTransform) return MoveTo(From);
  Begin(Motion::To(object(), engine::WorldPosition, engine::SetWorldPosition, From, duration), loop != 0);
}

void TweenTargetMove::ResetTo() {
  if (rectTransform) Place(engine::LocalPosition(*To));
}

void TweenTargetMove::SetTween() {
  if (rectTransform) MoveTo(engine::LocalPosition(*From));
}

void TweenArrival::ResetTo() {
  rest_ = object().position;
  object().position = rest_ + Way;
}

void TweenArrival::SetTween() { Begin(Motion::To(object(), &SceneObject::position, rest_, duration), false); }

void TweenArrival::OnHidden() {
  if (tw) object().position = rest_;
  Tween::OnHidden();
}

// ---- groups ----

// A scene change ends all motions, also those of what survives it.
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
  sequence->OnRewound = {this, [this] { SetShown(false); }};
}

// A member may be shown before its group, and when the others have long finished.
void TweenGroup::Join(Motion& member) {
  Sequence().Join(member);
  if (!sequence->IsPlaying()) sequence->Play();
}
