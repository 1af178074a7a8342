#pragma once
#include "core/tween.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// Shows a quest's progress. It slides in and, unless IsLastInfo is set, out again.
class QuestCompleteInfo : public Component {
 public:
  Ref<Label> QuestDesc, QuestCount;
  Ref<Picture> QuestGauge, QuestClear;
  Ref<TweenPosition> TweenPositionEffect_In, TweenPositionEffect_Out;
  bool IsLastInfo = false;

  bool IsComplete() const;  // true unless it is sliding

  void OnStart() override;
};
