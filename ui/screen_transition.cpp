#include "ui/screen_transition.h"

COMPONENT(ScreenTransition, Component) { FIELDS(duration) }

void ScreenTransition::OnShown() {
  if (!dissolve_) dissolve_ = object().Get<Dissolve>();
  if (!dissolve_) dissolve_ = &object().Add<Dissolve>();
  if (motion_) motion_->Kill();
  dissolve_->factor = 1;
}

void ScreenTransition::Cover() {
  SetObjectActive(true);
  Play(0);
}

void ScreenTransition::Play(float end_dissolve_factor) {
  if (motion_) motion_->Kill();
  motion_ = &Motion::To(*dissolve_, &Dissolve::factor, end_dissolve_factor, duration).Eased(Ease::Linear);
  motion_->OnComplete = {this, [this, end_dissolve_factor] {
    Completed();
    if (end_dissolve_factor == 1) SetObjectActive(false);  // the picture has dissolved completely
  }};
}
