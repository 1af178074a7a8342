#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"

// The life of a maze's boss, shown as several bars that lie on top of each other like cards in a pile. Each bar stands
// for OneStepValue points. Only the top bar and the one below it are visible.
class StepGauge : public Component {
 public:
  Ref<Picture> Gauge;                    // the top bar
  Ref<Picture> GaugeBack;                // the bar below it
  Ref<Label> GaugeText;                  // the number of bars that are left
  Ref<Label> GaugeValueText;             // the number of points; replaces GaugeText when only one bar is left
  Ref<Picture> GaugeEffect, BreakImage;  // shown while the boss can't be hurt (IsBreakeState)
  int OneStepValue = 0;                  // points per bar
  List<Color> GaugeStepColors;
  int CurrentStepIndex = 0;  // index of the top bar; 0: only one bar is left
  int PrevValue = 0;         // the boss's current life, not a previous one
  int MaxValue = 0, HalfValue = 0;
  int PrevTextUpdateValue = 0;  // the number from which GaugeValueText counts to the boss's new life
  bool IsPlayBattle = false;    // true in the last round, in which the boss fights as a unit on the field
  bool IsBreakeState = false;   // the boss has lost half of its life, and can't be hurt again until the last round
  bool EnableProcess = true;    // false after the boss's death
  Ref<Motion> GaugeUpdateSequence, GaugeEffectSequence;

  int GaugeHalfValue() const { return HalfValue; }
  bool BreakeState() const { return IsBreakeState; }
  void PlayBattle(bool plays) { IsPlayBattle = plays; }

  void InitializeGauge(int max);
  void RefreshGauge(int change);  // adds `change` to the boss's life, and animates the bars
  void PlayGaugeEffect();         // makes GaugeEffect flash, to show that an attack didn't hurt the boss
  void SetCharacterDieProcess();
  void RefreshBreakEffect(bool visible);
  void ChangeGaugeStep(bool down);  // if `down` is true, removes the empty top bar; otherwise, adds a bar on top
  void ProcessRefreshComplete();
  // To be called when only one bar is left. Shows GaugeValueText, which counts from PrevTextUpdateValue to `value`.
  Routine RefreshGaugeText(int value);

 private:
  Color GetGaugeStepColor(int index) const;
  int BarIndexOf(int value) const;
  void ShowBar(float fill);
  void ShowValue();
  void AnimateBars(int change);
  void FinishAnimation();
  void AnimateValueTo(int value);

  Ref<RunningRoutine> number_animation_;
};
