#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"

// The life of a maze's boss: bars behind each other, each for so many points.
class StepGauge : public Component {
 public:
  Ref<Picture> GaugeBack, Gauge;
  Ref<Label> GaugeText, GaugeValueText;  // how many bars, or on the last one the points
  Ref<Picture> GaugeEffect, BreakImage;
  int OneStepValue = 0;  // points of a bar
  List<Color> GaugeStepColors;
  int CurrentStepIndex = 0;  // 0: the last bar
  int PrevValue = 0, MaxValue = 0, HalfValue = 0, PrevTextUpdateValue = 0;
  bool IsPlayBattle = false;   // the boss fights
  bool IsBreakeState = false;  // it can't be hurt from afar any more
  bool EnableProcess = true;
  Ref<Motion> GaugeUpdateSequence, GaugeEffectSequence;

  int GaugeHalfValue() const { return HalfValue; }
  bool BreakeState() const { return IsBreakeState; }
  void PlayBattle(bool plays) { IsPlayBattle = plays; }

  void InitializeGauge(int max);
  void RefreshGauge(int change);
  void PlayGaugeEffect();
  void SetCharacterDieProcess();
  void RefreshBreakEffect(bool visible);
  void ChangeGaugeStep(bool down);
  void ProcessRefreshComplete();
  Routine RefreshGaugeText(int value);

 private:
  Color GetGaugeStepColor(int index) const;
  int StepOf(int value) const;
  void ShowBar(float fill);
  void ShowValue();
  void CountTo(int value);

  Ref<Running> counting_;
};
