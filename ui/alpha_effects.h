#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

// Fades a shadow in and out without end.
class UIEffectShadowController : public Component {
 public:
  Ref<engine::Shadow> UIEffectShadow;
  float EffectTime = 1;   // seconds from 0 to 1 and back
  bool BackPlay = false;  // on the way back

  void ResetEffect();

  void OnShown() override { ResetEffect(); }
  void OnFrame() override;
};

// Blinks an image, after which it is opaque white.
class UIImageAlphaSwitch : public Component {
 public:
  Ref<Picture> DestImage;
  float StartTime = 0, DurationTime = 0, IntervalTime = 0;  // seconds: before it begins, of a fade, between two
  int Count = 0;
  Ref<Motion> SwitchSequence;

  void PlaySwitchAction();

  void OnShown() override;
  void OnHidden() override;
};
