#pragma once
// Components whose functions are called by the events of a figure's animations. They only show effects and play sounds:
// the rules in battle/ deal the damage.
#include "engine/engine.h"
#include "engine/particles.h"

class BattleFigure;
class ManagedPrefab;
namespace engine {
class AudioSource;
}

// The muzzle of a gun. Its particles fly to the target.
class GunEffect : public Component {
 public:
  Ref<engine::Particles> ProjectilePs, MuzzleFlashPs, SleevesPs;

  void GunShot(Ref<SceneObject> target);
  void HitEffect(const Vector3& /*pos*/) {}
};

// Most functions get the event as an argument. Its `text` is the name of the effect's template. Its `number` is an
// index into BattleFigure::EffectDummyTransform or, for effects on the target, a number for the place on the target.
// Its `value` is 1 if the effect ends when the unit dies, wins or is stunned.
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
  void Sound(const CallArgument& ev);
  void PlayWorldEffect(const CallArgument& ev);
  void PlayLocalEffect(const CallArgument& ev);
  void TargettingEffect(const CallArgument& ev);
  void BulletEffect(const CallArgument& ev);
  void SpecialBullet(const CallArgument& ev) { BulletEffect(ev); }
  void AttackDamage(const CallArgument& ev);
  void SpecialDamage(const CallArgument& ev) { AttackDamage(ev); }
  void SkillDamage(const CallArgument& ev) { AttackDamage(ev); }
  void SkillHit(const CallArgument& ev) { AttackDamage(ev); }
  void DeathEffect(const CallArgument& ev);
  void Death(const CallArgument& ev);

 private:
  Ref<SceneObject> Anchor(const CallArgument& ev) const;  // empty if the event's number is no valid index
};
