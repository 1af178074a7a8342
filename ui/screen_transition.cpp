#include "ui/screen_transition.h"

COMPONENT(ScreenTransition, Component) { FIELDS(duration) }

void ScreenTransition::OnShown() {
  if (!dissolve_) dissolve_ = object().Get<Dissolve>();
  if (!dissolve_) dissolve_ = &object().Add<Dissolve>();
  if (motion_) motion_->Kill();
  dissolve_->factor = 1;
}

void ScreenTransition::Play(float factor) {
  if (motion_) motion_->Kill();
  motion_ = &Motion::To(*dissolve_, &Dissolve::factor, factor, duration).Eased(Ease::Linear);
  motion_->OnComplete = {this, [this, factor] {
    Completed();
    if (factor == 1) SetObjectActive(false);
  }};
}
