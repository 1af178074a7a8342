#pragma once
#include "battle/managed_prefab.h"
#include "engine/particles.h"

// An effect from the pool. It goes back by itself when its particles are through.
class EffectUnit : public ManagedPrefab {
 public:
  bool NonDuration = false;  // it stays until somebody returns it
  Ref<engine::Particles> PS;
  Ref<BattleCharacter> battleCharacter;
  Ref<SceneObject> Target;  // that it follows
  int SoundID = 0;          // 0: none
  List<Ref<SceneObject>>
      EffectObjList;  // of these it shows one, by the distance between its unit and that one's target

  void OnCreated() override;
  void OnFrame() override;
  void OnHidden() override;

  void PreLoad() override {}
  void SetActive(float t) override;  // one that is late begins so many seconds in
  void SetActiveChecker(Ref<BattleCharacter> bc, bool liveCheck) override { SetCharacter(bc, liveCheck); }
  void SetCharacter(Ref<BattleCharacter> character, bool liveCheck);  // checked: it ends when the unit can't go on
  void SetPosUpdate(Ref<SceneObject> target);

 private:
  Routine ReturnAfter(float seconds);
  Routine CheckLive();

  Ref<Running> return_, LiveChacker;
};
