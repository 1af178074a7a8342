#pragma once
#include "engine/engine.h"
#include "engine/particles.h"

class BattleFigure;
class ManagedPrefab;
namespace engine {
class AudioSource;
}

// Shows the shots of a gun.
class GunEffect : public Component {
 public:
  Ref<engine::Particles> ProjectilePs;  // bullets that fly to the target
  Ref<engine::Particles> MuzzleFlashPs;
  Ref<engine::Particles> SleevesPs;  // cartridge cases that the gun ejects

  void GunShot(Ref<SceneObject> target);
  void HitEffect(const Vector3& /*pos*/) {}
};

// A figure's animations call these functions to show effects and play sounds. None of the functions deals damage, not
// even those with "Damage" in their names. At present, the animations only call PlayLocalEffect and DeathEffect.
// The argument `event` contains:
// - text: the name of the effect
// - number: the place where the effect appears, as an index into the figure's EffectDummyTransform.
//   TargettingEffect and AttackDamage show the effect on the figure's target. For them, it is a DAMAGE_EFFECT_POS.
// - value: if this is above 0, the effect ends when the figure dies, wins or is stunned
class AttackEvent : public Component {
 public:
  Ref<BattleFigure> character;
  Ref<engine::AudioSource> audioSource;
  std::string NormalAttack;  // sound asset
  Ref<GunEffect> gunEffect;

  void OnCreated() override;

  void AttackGunEffect();
  void AttackSound();
  void Attack01Event() {}
  void Attack02Event() {}
  void OnEffect() {}
  void OffEffect() {}
  void Sound(const CallArgument& event);            // event.number: the id of the sound
  void PlayWorldEffect(const CallArgument& event);  // the effect stays where it started
  void PlayLocalEffect(const CallArgument& event);  // the effect moves with the figure
  void TargettingEffect(const CallArgument& event);
  void BulletEffect(const CallArgument& event);
  void SpecialBullet(const CallArgument& event) { BulletEffect(event); }
  void AttackDamage(const CallArgument& event);
  void SpecialDamage(const CallArgument& event) { AttackDamage(event); }
  void SkillDamage(const CallArgument& event) { AttackDamage(event); }
  void SkillHit(const CallArgument& event) { AttackDamage(event); }
  void DeathEffect(const CallArgument& event);
  void Death(const CallArgument& event);

 private:
  // Returns the object in EffectDummyTransform with the index event.number, or empty if there is none.
  Ref<SceneObject> Anchor(const CallArgument& event) const;
};
