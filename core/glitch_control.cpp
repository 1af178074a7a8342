#include "core/glitch_control.h"

#include "engine/random.h"

using engine::Random;

COMPONENT(GlitchControl, Component) { FIELDS(glitchChance) }

void GlitchControl::OnShown() {
  if (!flicker_) flicker_ = StartRoutine(Flicker());
}

Routine GlitchControl::Flicker() {
  while (true) {
    if (glitchChance > 0 && Random::Range(0.f, 1.f) <= glitchChance) co_await Glitch();
    co_await glitchLoopWait;
  }
}

Routine GlitchControl::Glitch() {
  const float glow = hologramMaterial->Material("_GlowIntensity");
  const engine::Finally restore{{this, [this, glow] {
    hologramMaterial->SetMaterial("_GlitchIntensity", 0);
    hologramMaterial->SetMaterial("_GlowIntensity", glow);
  }}};
  hologramMaterial->SetMaterial("_GlitchIntensity", Random::Range(0.07f, 0.1f));
  hologramMaterial->SetMaterial("_GlowIntensity", glow * Random::Range(0.14f, 0.44f));
  co_await Seconds{Random::Range(0.05f, 0.1f)};
}
