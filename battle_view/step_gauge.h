#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"

// The life of a maze's boss: several bars behind each other, each for OneStepValue points.
class StepGauge : public Component {
 public:
  Ref<Picture> GaugeBack, Gauge;
  Ref<Label> GaugeText, GaugeValueText;  // number of bars; points, on the last bar
  Ref<Picture> GaugeEffect, BreakImage;
  int OneStepValue = 0;  // points per bar
  List<Color> GaugeStepColors;
  int CurrentStepIndex = 0;  // 0: the last bar
  int PrevValue = 0, MaxValue = 0, HalfValue = 0, PrevTextUpdateValue = 0;
  bool IsPlayBattle = false;   // the boss is fighting
  bool IsBreakeState = false;  // attacks on the soul stone no longer hurt the boss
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
