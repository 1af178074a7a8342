#pragma once
#include "core/tween.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// Shows the progress of a quest after a battle. If several quests have progressed, they are shown one after the other:
// each slides in and then out again, except for the last one, which stays (IsLastInfo).
class QuestCompleteInfo : public Component {
 public:
  Ref<Label> QuestDesc, QuestCount;
  Ref<Picture> QuestGauge, QuestClear;
  Ref<TweenPosition> TweenPositionEffect_In, TweenPositionEffect_Out;
  bool IsLastInfo = false;

  bool IsComplete() const;  // whether the panel has finished sliding, not whether the quest is complete

  void OnStart() override;
};
