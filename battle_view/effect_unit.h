#pragma once
#include "battle/managed_prefab.h"
#include "engine/particles.h"

// An effect from a pool. It returns to the pool after PS->duration, unless NonDuration is set.
class EffectUnit : public ManagedPrefab {
 public:
  bool NonDuration = false;  // the effect stays until ReturnObj() is called
  Ref<engine::Particles> PS;
  Ref<BattleCharacter> battleCharacter;  // the unit to which the effect belongs
  Ref<SceneObject> Target;               // the object that the effect follows
  int SoundID = 0;                       // 0: none
  // Variants of the effect for different distances between the unit and its target, from the shortest distance to the
  // longest. Only one of them is shown.
  List<Ref<SceneObject>> EffectObjList;

  void OnCreated() override;
  void OnFrame() override;
  void OnHidden() override;

  void PreLoad() override {}
  // Starts the effect. If t is above 0, the effect skips its first t seconds, and returns to the pool after
  // PS->duration * t. If NonDuration is set, t is ignored.
  void SetActive(float t) override;
  void SetActiveChecker(Ref<BattleCharacter> unit, bool stops_with_unit) override {
    SetCharacter(unit, stops_with_unit);
  }
  // Sets the unit to which the effect belongs, and shows the variant that reaches the unit's target. stops_with_unit:
  // the effect emits no more particles once the unit is dead or stunned, or has won.
  void SetCharacter(Ref<BattleCharacter> unit, bool stops_with_unit);
  void SetPosUpdate(Ref<SceneObject> target);  // the effect follows this object

 private:
  void ShowVariantFor(const BattleCharacter& unit);
  Routine ReturnAfter(float seconds);
  Routine StopWhenUnitCannotAct();

  Ref<RunningRoutine> return_routine_, unit_check_;
};
