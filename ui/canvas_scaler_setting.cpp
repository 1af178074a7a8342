#include "ui/canvas_scaler_setting.h"

#include "engine/device.h"

COMPONENT(CanvasScalerSetting, Component) {}
COMPONENT(UIPanelWidthChecker, Component) { OPTIONAL(canvas) }

void CanvasScalerSetting::OnCreated() { scaler = object().Get<Canvas>(); }

// Fits the canvas to the screen at once instead of at the end of the frame: a page may scroll a list while it opens,
// and the list must already have its final size.
void CanvasScalerSetting::OnShown() {
  SetScale();
  if (scaler) scaler->Place();
}

void CanvasScalerSetting::OnFixedStep() {
  if (safeRect == engine::Device::safe_area) return;
  safeRect = engine::Device::safe_area;
  resolution();  // raises this event, since the safe area has changed
  SetScale();
}

void CanvasScalerSetting::SetScale() {
  constexpr float FitWidth = 0, FitHeight = 1;  // values of Canvas::match
  const engine::Rect& safe = engine::Device::safe_area;
  const bool is_tall = safe.height > 1.6f * safe.width;
  if (scaler) scaler->match = is_tall ? FitWidth : FitHeight;
}

void UIPanelWidthChecker::OnStart() {
  Panel = object().rectangle();
  if (!Panel) {
    object().Destroy();
    return;
  }
  parent = object().parent()->rectangle();
  if (!canvas) canvas = object().parent()->GetInParent<Canvas>();
  Refresh();
}

void UIPanelWidthChecker::OnFrame() {
  if (Panel->rect() != safeRect) Refresh();
}

void UIPanelWidthChecker::Refresh() {
  safeRect = Panel->rect();
  const float max_width = canvas ? canvas->object().rectangle()->rect().width : safeRect.width;
  // The height in sizeDelta is relative to the parent's height: with 0, the panel is as high as the parent.
  Panel->sizeDelta = Vector2{std::min(safeRect.height * 9 / 16, max_width), 0};
}
