#pragma once
#include "battle/managed_prefab.h"
#include "engine/particles.h"

// An effect from a pool. It returns to the pool by itself when its time is over.
class EffectUnit : public ManagedPrefab {
 public:
  bool NonDuration = false;  // the effect has no time limit; it stays until ReturnObj() is called
  Ref<engine::Particles> PS;
  Ref<BattleCharacter> battleCharacter;  // the unit to which the effect belongs
  Ref<SceneObject> Target;               // the object that the effect follows
  int SoundID = 0;                       // 0: none
  // Variants of the effect, from the one for near targets to the one for far targets. Only one of them is shown.
  List<Ref<SceneObject>> EffectObjList;

  void OnCreated() override;
  void OnFrame() override;
  void OnHidden() override;

  void PreLoad() override {}
  void SetActive(float t) override;  // starts the effect; t: seconds to skip, always 0 at present
  void SetActiveChecker(Ref<BattleCharacter> unit, bool stops_with_unit) override {
    SetCharacter(unit, stops_with_unit);
  }
  // Sets the unit to which the effect belongs. stops_with_unit: the effect ends if the unit dies, wins or is stunned.
  void SetCharacter(Ref<BattleCharacter> unit, bool stops_with_unit);
  void SetPosUpdate(Ref<SceneObject> target);  // the effect follows this object

 private:
  void ShowVariantFor(const BattleCharacter& unit);
  Routine ReturnAfter(float seconds);
  Routine StopWhenUnitCannotAct();

  Ref<RunningRoutine> return_routine_, unit_check_;
};
