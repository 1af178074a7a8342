#include "ui/ui_tween_complete_check.h"

#include <algorithm>

COMPONENT(UITweenCompleteCheck, Component) {
  FIELDS(CloseDelayTime)
  OPTIONAL(CheckObject)
}

template <class T>
static void Collect(const SceneObject& object, List<Ref<T>>& found) {
  object.EachInChildren<T>([&](T& tween) {
    if (tween.object().Shown()) found.push_back(&tween);
  });
}

template <class T>
static bool AnyPlays(const List<Ref<T>>& tweens) {
  return std::ranges::any_of(tweens, [](const Ref<T>& tween) { return tween && tween->tw && tween->tw->IsPlaying(); });
}

bool UITweenCompleteCheck::CheckTweenComplete() {
  if (CurrentWaitDelayTime) return false;  // an earlier call has already returned true
  if (CheckObject && !std::exchange(tweens_collected_, true)) {
    Collect(*CheckObject, TweenPositions);
    Collect(*CheckObject, TweenImageColors);
    Collect(*CheckObject, TweenScales);
  }
  if (AnyPlays(TweenPositions) || AnyPlays(TweenImageColors) || AnyPlays(TweenScales)) return false;
  CurrentWaitDelayTime = true;
  return true;
}
