#pragma once
#include "core/singleton_mono.h"

// The one tooltip that is open.
class TooltipManager : public CSingletonMono<TooltipManager> {
 public:
  Ref<SceneObject> ActiveTooltip;
  bool CheckTooltip = false;  // it closes in the next frame

  bool IsShown() const { return ActiveTooltip && ActiveTooltip->active(); }
};
