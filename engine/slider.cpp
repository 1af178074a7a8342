#include "engine/slider.h"

COMPONENT(engine::Slider, engine::Control) {
  FIELDS(min, max, whole, calls)
  description.Field("value", self.value_);
  OPTIONAL(handle, gauge)
}
COMPONENT(engine::Scrollbar, engine::Control) {
  FIELDS(vertical, calls)
  description.Field("value", self.value_);
  OPTIONAL(handle)
}

namespace engine {

float Slider::NearestAllowed(float value) const {
  value = std::clamp(value, min, std::max(min, max));
  return whole ? std::round(value) : value;
}

void Slider::Set(float value) {
  const float previous = value_;
  SetQuietly(value);
  if (value_ == previous) return;
  Guarded([&] { calls.Call(object(), {.number = static_cast<int>(value_), .value = value_}); });
  Changed(value_);
}

void Slider::SetQuietly(float value) {
  if (!std::isfinite(value)) return;
  value_ = NearestAllowed(value);
  ShowValue();
}

void Slider::ShowValue() {
  const float fraction = max > min ? (value_ - min) / (max - min) : 0;
  if (gauge) gauge->fill = fraction;
  if (!handle) return;
  handle->anchorMin = Vector2{fraction, handle->anchorMin->y};
  handle->anchorMax = Vector2{fraction, handle->anchorMax->y};
}

void Slider::MoveTo(const PointerEvent& event) {
  const Rect area = object().rectangle()->rect();
  if (interactable && area.width > 0)
    Set(min + (max - min) * std::clamp((Local(event).x - area.x) / area.width, 0.f, 1.f));
}

void Slider::OnPress(const PointerEvent& event) {
  Control::OnPress(event);
  MoveTo(event);
}

void Slider::OnDrag(const PointerEvent& event) { MoveTo(event); }

void Slider::ApplyDefaultLook(const std::string&) {
  SceneObject& line = AddPart(object(), "Line", {0, 0.35f}, {1, 0.65f});
  AddPicture(line, {0.12f, 0.14f, 0.18f, 1});
  gauge = &AddPicture(AddPart(line, "Gauge"), {0.25f, 0.4f, 0.62f, 1});
  SceneObject& knob = AddPart(object(), "Handle", {0, 0.1f}, {0, 0.9f});
  AddPicture(knob, {0.9f, 0.92f, 0.95f, 1});
  handle = knob.rectangle();
  handle->sizeDelta = Vector2{30, 0};
  ShowValue();
}

// ---- scrollbars ----

void Scrollbar::Set(float value) {
  if (!std::isfinite(value)) return;
  const float previous = std::exchange(value_, std::clamp(value, 0.f, 1.f));
  if (value_ == previous) return;
  ShowValue();
  Guarded([&] { calls.Call(object(), {.value = value_}); });
  Changed(value_);
}

void Scrollbar::SetVisibleShare(float visible_share) {
  constexpr float MinSize = 0.05f;
  const float previous = std::exchange(handle_length_, std::clamp(visible_share, MinSize, 1.f));
  if (handle_length_ != previous) ShowValue();
}

void Scrollbar::ShowValue() {
  if (!handle) return;
  const float start = value_ * (1 - handle_length_), end = start + handle_length_;
  handle->anchorMin = vertical ? Vector2{0, start} : Vector2{start, 0};
  handle->anchorMax = vertical ? Vector2{1, end} : Vector2{end, 1};
}

float Scrollbar::PositionOnBar(const PointerEvent& event) const {
  const Rect area = object().rectangle()->rect();
  const Vector2 position = Local(event);
  return vertical ? (position.y - area.y) / std::max(area.height, 1.f)
                  : (position.x - area.x) / std::max(area.width, 1.f);
}

void Scrollbar::OnPress(const PointerEvent& event) {
  Control::OnPress(event);
  grab_offset_ = PositionOnBar(event) - value_ * (1 - handle_length_);
  if (grab_offset_ >= 0 && grab_offset_ <= handle_length_) return;
  grab_offset_ = handle_length_ / 2;  // a press beside the handle moves the handle's centre to the pointer
  OnDrag(event);
}

void Scrollbar::OnDrag(const PointerEvent& event) {
  if (interactable && handle_length_ < 1) Set((PositionOnBar(event) - grab_offset_) / (1 - handle_length_));
}

void Scrollbar::ApplyDefaultLook(const std::string&) {
  AddPicture(object(), {0.12f, 0.14f, 0.18f, 1});
  SceneObject& knob = AddPart(object(), "Handle");
  AddPicture(knob, {0.4f, 0.46f, 0.55f, 1});
  handle = knob.rectangle();
  ShowValue();
}

}  // namespace engine
