#pragma once
// What a figure's animations call at their moments. All of it is only seen and heard: nothing here hits or kills.
#include "engine/engine.h"
#include "engine/particles.h"

class BattleFigure;
class ManagedPrefab;
namespace engine {
class AudioSource;
}

class GunEffect : public Component {
 public:
  Ref<engine::Particles> ProjectilePs, MuzzleFlashPs, SleevesPs;

  void GunShot(Ref<SceneObject> target);
  void HitEffect(const Vector3& /*pos*/) {}
};

// Events give a template's name as their text, an anchor or a manner as their number, and 1 as their value for an
// effect that ends with its unit.
class AttackEvent : public Component {
 public:
  Ref<BattleFigure> character;
  Ref<engine::AudioSource> audioSource;
  std::string NormalAttack;  // asset of its sound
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
  Ref<SceneObject> Anchor(const CallArgument& ev) const;
};
