#pragma once
#include "engine/engine.h"
#include "engine/particles.h"

class BattleFigure;
class ManagedPrefab;
namespace engine {
class AudioSource;
}

// Shows the shots of a gun: particles that fly to the target (ProjectilePs), the flash at the muzzle, and the ejected
// cartridge cases (SleevesPs).
class GunEffect : public Component {
 public:
  Ref<engine::Particles> ProjectilePs, MuzzleFlashPs, SleevesPs;

  void GunShot(Ref<SceneObject> target);
  void HitEffect(const Vector3& /*pos*/) {}
};

// Its functions are called by the events of a figure's animations. They only show effects and play sounds: the rules in
// battle/ deal the damage. Most functions get the event as an argument. The event contains:
// - text: the name of the effect's template
// - number: an index into BattleFigure::EffectDummyTransform or, for effects on the target, a DAMAGE_EFFECT_POS
// - value: above 0 if the effect ends when the unit dies, wins or is stunned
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
  void Sound(const CallArgument& event);  // event.number: the id of the sound
  void PlayWorldEffect(const CallArgument& event);
  void PlayLocalEffect(const CallArgument& event);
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
  // The object in EffectDummyTransform with the index event.number. Empty if there is no such object.
  Ref<SceneObject> Anchor(const CallArgument& event) const;
};
