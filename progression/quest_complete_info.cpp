#include "progression/quest_complete_info.h"

COMPONENT(QuestCompleteInfo, Component) {
  FIELDS(QuestDesc, QuestCount, QuestGauge, QuestClear, TweenPositionEffect_In, TweenPositionEffect_Out)
}

static bool IsPlaying(const Ref<TweenPosition>& tween) { return tween && tween->tw && tween->tw->IsPlaying(); }

bool QuestCompleteInfo::IsComplete() const {
  return !IsPlaying(TweenPositionEffect_In) && !IsPlaying(TweenPositionEffect_Out);
}

void QuestCompleteInfo::OnStart() {
  // The last panel stays on the screen instead of sliding out.
  if (IsLastInfo && TweenPositionEffect_Out && TweenPositionEffect_Out->tw) TweenPositionEffect_Out->tw->Kill();
}
