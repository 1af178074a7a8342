#pragma once
#include "core/tween.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// Shows the progress of one quest after a battle. The panel slides in, and out again before the next quest is shown.
class QuestCompleteInfo : public Component {
 public:
  Ref<Label> QuestDesc, QuestCount;
  Ref<Picture> QuestGauge, QuestClear;
  Ref<TweenPosition> TweenPositionEffect_In, TweenPositionEffect_Out;
  bool IsLastInfo = false;  // no other quest follows, so the panel doesn't slide out

  bool IsComplete() const;  // whether the panel has finished sliding, not whether the quest is complete

  void OnStart() override;
};
