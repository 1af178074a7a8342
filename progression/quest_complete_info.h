#pragma once
#include "core/tween.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// Tells how far a quest has come. It slides in and, unless it is the last one, out again.
class QuestCompleteInfo : public Component {
 public:
  Ref<Label> QuestDesc, QuestCount;
  Ref<Picture> QuestGauge, QuestClear;
  Ref<TweenPosition> TweenPositionEffect_In, TweenPositionEffect_Out;
  bool IsLastInfo = false;

  bool IsComplete() const;  // it has slid in, and out

  void OnStart() override;
};
