#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

// Fades a shadow in and out without end.
class UIEffectShadowController : public Component {
 public:
  Ref<engine::Shadow> UIEffectShadow;
  float EffectTime = 1;   // seconds to fade in and out again
  bool BackPlay = false;  // true while it fades out

  void ResetEffect();

  void OnShown() override { ResetEffect(); }
  void OnFrame() override;
};

// Blinks an image `Count` times, and leaves it opaque white.
class UIImageAlphaSwitch : public Component {
 public:
  Ref<Picture> DestImage;
  float StartTime = 0, DurationTime = 0, IntervalTime = 0;  // seconds before the first fade, per fade, between fades
  int Count = 0;
  Ref<Motion> SwitchSequence;

  void PlaySwitchAction();

  void OnShown() override;
  void OnHidden() override;
};
