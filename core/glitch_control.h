#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Makes a hologram flicker at random moments.
class GlitchControl : public Component {
 public:
  float glitchChance = 0.1f;
  Ref<Graphic> hologramMaterial;  // the graphic whose material flickers
  const Seconds glitchLoopWait{0.1f};

  void OnCreated() override { hologramMaterial = object().Get<Graphic>(); }
  void OnShown() override;

 private:
  Routine Flicker();
  Routine Glitch();

  Ref<RunningRoutine> flicker_;
};
