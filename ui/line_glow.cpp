#include "ui/line_glow.h"

#include "ui/ui_manager.h"

COMPONENT(LineGlow, Component) {}

static constexpr float Faintest = 0.2f, Brightest = 1.2f, Step = 0.05f;
static constexpr float StepTime = 0.05f;  // seconds

void LineGlow::OnCreated() {
  material = object().Get<Graphic>();
  UI().lineGlow = this;
}

void LineGlow::OnDestroyed() {
  if (UIManager::IsInstancing()) UI().lineGlow = nullptr;
}

// Makes the line brighter and darker. `material` is the picture of the line.
Routine LineGlow::Pulse() {
  bool rises = true;
  for (float glow = Faintest;;) {
    material->SetMaterial("_Emission", glow);
    co_await Seconds{StepTime};
    glow += rises ? Step : -Step;
    const bool must_turn = rises ? glow >= Brightest : glow <= Faintest;
    if (must_turn) rises = !rises;
  }
}
