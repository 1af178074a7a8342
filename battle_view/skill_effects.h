#pragma once
// Small components for marks on cells, and for the sounds and visual effects of skills.
#include "battle/managed_prefab.h"
#include "engine/particles.h"

namespace engine {
class AudioSource;
}

// Marks a cell that a skill or card affects.
class SkillChecker : public Component {
 public:
  Ref<engine::Picture> image;

  // Shows the mark. If `is_brief` is true, hides it again after half a second. Ignores the alpha of `color`.
  void SetChecker(bool is_brief) { SetChecker(is_brief, Color{1, 0, 0, 1}); }
  void SetChecker(bool is_brief, const Color& color);

 private:
  Ref<RunningRoutine> hide_;
};

// Marks a cell within a unit's attack range.
class AttackRangeChecker : public Component {
 public:
  Ref<engine::Picture> AttackRangeSlotImage;

  void SetAttackRangeChecker(bool is_shown);
};

// Receives the events of a skill's animation. Only SkillSound does something: it plays a sound. No template uses this
// component at present.
class SkillEvent : public Component {
 public:
  Ref<BattleCharacter> Character;
  Ref<engine::AudioSource> audioSource;
  std::string SkillAttack;  // path of the sound that SkillSound plays

  void OnStart() override;

  void SkillSound(const std::string& /*soundName*/);
  void TaviSkill() {}
  void DresaSkill() {}
  void KavoSkill() {}
  void UlmeSkill() {}
  void SkillEffect(float /*t*/ = 0) {}
  void TargetEffect() {}
  void OurTeamEffect() {}
  void EnemyTeamEffect() {}
  void SkillEffectCheck(float /*time*/) {}
};

// An effect that ends after the duration of its particles, or when its unit dies or leaves the field. No template uses
// this component at present.
class SkillLaser : public ManagedPrefab {
 public:
  Ref<BattleCharacter> Character;
  Ref<engine::Particles> PS;  // particles of the first child object

  void PreLoad() override;
  void SetActive(float t) override;
  float GetEffectTime() override;
  void OnFixedStep() override;
};

// An effect that ends when its animation calls DestroyTornado. No template uses this component at present.
class SkillTornado : public ManagedPrefab {
 public:
  Ref<BattleCharacter> Character;

  void PreLoad() override;
  void TornadoActive();  // ends the effect if its unit has died or left the field
  void DestroyTornado() { ReturnObj(); }
};
