#pragma once
#include "battle/managed_prefab.h"
#include "engine/particles.h"

// A visual effect from a pool. It returns to the pool by itself when its time is over.
class EffectUnit : public ManagedPrefab {
 public:
  bool NonDuration = false;  // the effect has no time limit; it stays until ReturnObj() is called
  Ref<engine::Particles> PS;
  Ref<BattleCharacter> battleCharacter;  // the character to which the effect belongs
  Ref<SceneObject> Target;               // the object that the effect follows
  int SoundID = 0;                       // 0: none
  // Variants of the effect for different distances between the character and its target, the shortest distance first.
  // Only one variant is shown.
  List<Ref<SceneObject>> EffectObjList;

  void OnCreated() override;
  void OnFrame() override;
  void OnHidden() override;

  void PreLoad() override {}
  // Starts the effect, and skips its first `t` seconds.
  void SetActive(float t) override;
  void SetActiveChecker(Ref<BattleCharacter> character, bool stops_with_character) override {
    SetCharacter(character, stops_with_character);
  }
  // Sets the character to which the effect belongs.
  // stops_with_character: the effect ends if the character dies, wins or is stunned.
  void SetCharacter(Ref<BattleCharacter> character, bool stops_with_character);
  void SetPosUpdate(Ref<SceneObject> target);  // the effect follows this object

 private:
  void ShowVariantFor(const BattleCharacter& character);
  Routine ReturnAfter(float seconds);
  Routine StopWhenCharacterCannotAct();

  Ref<RunningRoutine> return_routine_, character_check_;
};
