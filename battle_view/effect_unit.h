#pragma once
#include "battle/managed_prefab.h"
#include "engine/particles.h"

// An effect from a pool. It returns to the pool by itself when its particles have ended, unless NonDuration is set.
class EffectUnit : public ManagedPrefab {
 public:
  bool NonDuration = false;  // stays until ReturnObj() is called
  Ref<engine::Particles> PS;
  Ref<BattleCharacter> battleCharacter;
  Ref<SceneObject> Target;               // the object that the effect follows
  int SoundID = 0;                       // 0: none
  List<Ref<SceneObject>> EffectObjList;  // variants; the distance from the unit to its target decides which is shown

  void OnCreated() override;
  void OnFrame() override;
  void OnHidden() override;

  void PreLoad() override {}
  void SetActive(float t) override;  // t: the effect is late by this many seconds, and skips them
  void SetActiveChecker(Ref<BattleCharacter> bc, bool liveCheck) override { SetCharacter(bc, liveCheck); }
  // Shows the effect for a unit. liveCheck: the effect ends if the unit dies, wins or is stunned.
  void SetCharacter(Ref<BattleCharacter> character, bool liveCheck);
  void SetPosUpdate(Ref<SceneObject> target);  // the effect follows this object

 private:
  void ShowVariantFor(const BattleCharacter& unit);
  Routine ReturnAfter(float seconds);
  Routine StopWhenUnitCannotAct();

  Ref<Running> return_, live_check_;
};
