#pragma once
#include "core/tween.h"

// Tells when the animations (tweens) of CheckObject and its children have finished.
class UITweenCompleteCheck : public Component {
 public:
  Ref<SceneObject> CheckObject;
  float CloseDelayTime = 0;           // seconds that the caller must wait after the animations before hiding the object
  bool CurrentWaitDelayTime = false;  // whether CheckTweenComplete has already returned true
  List<Ref<TweenPosition>> TweenPositions;
  List<Ref<TweenImageColor>> TweenImageColors;
  List<Ref<TweenScale>> TweenScales;

  bool CheckTweenComplete();  // call this in each frame; returns true once, when all tweens have finished
  void ResetInfo() { CurrentWaitDelayTime = false; }

  void OnStart() override { ResetInfo(); }
  void OnHidden() override { ResetInfo(); }

 private:
  bool tweens_collected_ = false;
};
