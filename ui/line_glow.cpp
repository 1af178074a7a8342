#include "ui/line_glow.h"

#include "ui/ui_manager.h"

COMPONENT(LineGlow, Component) {}

static constexpr float Faint = 0.2f, Bright = 1.2f, Step = 0.05f, StepTime = 0.05f;

void LineGlow::OnCreated() {
  material = object().Get<Graphic>();
  UI().lineGlow = this;
}

void LineGlow::OnDestroyed() {
  if (UIManager::IsInstancing()) UI().lineGlow = nullptr;
}

Routine LineGlow::Pulse() {
  bool rises = true;
  for (float glow = Faint;;) {
    material->SetMaterial("_Emission", glow);
    co_await Seconds{StepTime};
    glow += rises ? Step : -Step;
    if (rises ? glow >= Bright : glow <= Faint) rises = !rises;
  }
}
