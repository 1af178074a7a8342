#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

// Fades a shadow in and out in an endless loop.
class UIEffectShadowController : public Component {
 public:
  Ref<engine::Shadow> UIEffectShadow;
  float EffectTime = 1;   // seconds for one fade in and one fade out together
  bool BackPlay = false;  // true while the shadow fades out

  void ResetEffect();

  void OnShown() override { ResetEffect(); }
  void OnFrame() override;
};

// Fades an image out and in again, `Count` times.
class UIImageAlphaSwitch : public Component {
 public:
  Ref<Picture> DestImage;
  float StartTime = 0;     // seconds before the first fade
  float DurationTime = 0;  // seconds for each fade, out or in
  float IntervalTime = 0;  // seconds from the end of a fade to the start of the next
  int Count = 0;
  Ref<Motion> SwitchSequence;

  void PlaySwitchAction();

  void OnShown() override;
  void OnHidden() override;
};
