#pragma once
#include "core/tween.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// Shows the progress of a quest after a battle. Slides in and, unless IsLastInfo is set, out again.
class QuestCompleteInfo : public Component {
 public:
  Ref<Label> QuestDesc, QuestCount;
  Ref<Picture> QuestGauge, QuestClear;
  Ref<TweenPosition> TweenPositionEffect_In, TweenPositionEffect_Out;
  bool IsLastInfo = false;

  bool IsComplete() const;  // true unless one of the two motions is playing

  void OnStart() override;
};
