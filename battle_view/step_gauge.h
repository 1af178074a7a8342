#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"

// The life of a maze's boss, shown as several bars that lie on top of each other. Each bar stands for OneStepValue
// points, and only the top one and the one below are visible.
class StepGauge : public Component {
 public:
  Ref<Picture> GaugeBack, Gauge;         // the next bar; the current bar
  Ref<Label> GaugeText, GaugeValueText;  // number of bars that are left; number of points, shown with the last bar
  Ref<Picture> GaugeEffect, BreakImage;  // shown while IsBreakeState is set
  int OneStepValue = 0;                  // points per bar
  List<Color> GaugeStepColors;
  int CurrentStepIndex = 0;                        // index of the current bar; 0: the last bar
  int PrevValue = 0, MaxValue = 0, HalfValue = 0;  // PrevValue: the boss's present life
  int PrevTextUpdateValue = 0;                     // number from which GaugeValueText starts to count
  bool IsPlayBattle = false;                       // the boss is fighting
  bool IsBreakeState = false;                      // attacks on the soul stone no longer hurt the boss
  bool EnableProcess = true;                       // false after the boss's death
  Ref<Motion> GaugeUpdateSequence, GaugeEffectSequence;

  int GaugeHalfValue() const { return HalfValue; }
  bool BreakeState() const { return IsBreakeState; }
  void PlayBattle(bool plays) { IsPlayBattle = plays; }

  void InitializeGauge(int max);
  void RefreshGauge(int change);  // adds a change to the boss's life, and animates the bars
  void PlayGaugeEffect();         // flashes when an attack on the soul stone doesn't hurt the boss
  void SetCharacterDieProcess();
  void RefreshBreakEffect(bool visible);
  void ChangeGaugeStep(bool down);  // goes to the next bar below or above
  void ProcessRefreshComplete();
  Routine RefreshGaugeText(int value);

 private:
  Color GetGaugeStepColor(int index) const;
  int BarIndexOf(int value) const;
  void ShowBar(float fill);
  void ShowValue();
  void AnimateBars(int change);
  void AnimateValueTo(int value);

  Ref<RunningRoutine> number_animation_;
};
