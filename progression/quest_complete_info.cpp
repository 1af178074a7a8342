#include "progression/quest_complete_info.h"

COMPONENT(QuestCompleteInfo, Component) {
  FIELDS(QuestDesc, QuestCount, QuestGauge, QuestClear, TweenPositionEffect_In, TweenPositionEffect_Out)
}

static bool Plays(const Ref<TweenPosition>& tween) { return tween && tween->tw && tween->tw->IsPlaying(); }

bool QuestCompleteInfo::IsComplete() const { return !Plays(TweenPositionEffect_In) && !Plays(TweenPositionEffect_Out); }

void QuestCompleteInfo::OnStart() {
  if (IsLastInfo && TweenPositionEffect_Out && TweenPositionEffect_Out->tw) TweenPositionEffect_Out->tw->Kill();
}
