#pragma once
#include "battle/managed_prefab.h"
#include "engine/particles.h"

// An effect from a pool. It returns to the pool by itself when its particles have ended.
class EffectUnit : public ManagedPrefab {
 public:
  bool NonDuration = false;  // stays until ReturnObj() is called
  Ref<engine::Particles> PS;
  Ref<BattleCharacter> battleCharacter;
  Ref<SceneObject> Target;               // the object that the effect follows
  int SoundID = 0;                       // 0: none
  List<Ref<SceneObject>> EffectObjList;  // shows one of these, depending on the distance from the unit to its target

  void OnCreated() override;
  void OnFrame() override;
  void OnHidden() override;

  void PreLoad() override {}
  void SetActive(float t) override;  // t: seconds by which the effect is late, and which it skips
  void SetActiveChecker(Ref<BattleCharacter> bc, bool liveCheck) override { SetCharacter(bc, liveCheck); }
  // liveCheck: the effect ends if the unit dies, wins or is stunned.
  void SetCharacter(Ref<BattleCharacter> character, bool liveCheck);
  void SetPosUpdate(Ref<SceneObject> target);

 private:
  Routine ReturnAfter(float seconds);
  Routine CheckLive();

  Ref<Running> return_, LiveChacker;
};
