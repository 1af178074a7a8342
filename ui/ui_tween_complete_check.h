#pragma once
#include "core/tween.h"

// For polling: CheckTweenComplete returns true once, when all tweens of an object have finished.
class UITweenCompleteCheck : public Component {
 public:
  Ref<SceneObject> CheckObject;
  float CloseDelayTime = 0;           // seconds for which the caller waits after that
  bool CurrentWaitDelayTime = false;  // CheckTweenComplete has returned true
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
