#pragma once
#include "core/tween.h"

// Tells once that all tweens of an object have finished, for who asks again and again.
class UITweenCompleteCheck : public Component {
 public:
  Ref<SceneObject> CheckObject;
  float CloseDelayTime = 0;           // seconds that its caller waits after that
  bool CurrentWaitDelayTime = false;  // it was told
  List<Ref<TweenPosition>> TweenPositions;
  List<Ref<TweenImageColor>> TweenImageColors;
  List<Ref<TweenScale>> TweenScales;

  bool CheckTweenComplete();
  void ResetInfo() { CurrentWaitDelayTime = false; }

  void OnStart() override { ResetInfo(); }
  void OnHidden() override { ResetInfo(); }

 private:
  bool looked_ = false;
};
