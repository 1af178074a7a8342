#pragma once
#include "core/tween.h"

// Tells when all tweens of CheckObject have finished: CheckTweenComplete, which is called in each frame, then returns
// true once.
class UITweenCompleteCheck : public Component {
 public:
  Ref<SceneObject> CheckObject;
  float CloseDelayTime = 0;           // seconds for which the caller must wait after that
  bool CurrentWaitDelayTime = false;  // true after CheckTweenComplete has returned true
  List<Ref<TweenPosition>> TweenPositions;
  List<Ref<TweenImageColor>> TweenImageColors;
  List<Ref<TweenScale>> TweenScales;

  bool CheckTweenComplete();
  void ResetInfo() { CurrentWaitDelayTime = false; }

  void OnStart() override { ResetInfo(); }
  void OnHidden() override { ResetInfo(); }

 private:
  bool tweens_collected_ = false;
};
