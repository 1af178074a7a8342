#pragma once
// The data in a battle figure's template file that describes the figure's visual effects and sounds.
#include "engine/object.h"

// An effect that belongs to an animation.
struct CharacterEffectData {
  enum class EFFECT_ACTIVE_TYPE {
    None,
    Bullet_1,
    Bullet_2,
    SpecialBullet,
    SkillBullet,
    AttackDamageHit_1,
    AttackDamageHit_2,
    SpecialDamageHit,
    SkillDamageHit,
    SkillHit,
    Death,
    TargettingEffect,
    Sound
  };
  // Where the effect of a hit appears on the target. With the LOOKAT_ATTACKER values, the effect also gets the
  // attacker's rotation.
  enum class DAMAGE_EFFECT_POS { FX_Hit, FX_Bottom, FX_HIT_LOOKAT_ATTACKER_FOWARD, FX_Bottom_LOOKAT_ATTACKER_FOWARD };
  // A place on a character to which the particles of an effect fly.
  enum class PARTICLE_TARGET_POS { None, FX_AREA_01, FX_AREA_02, FX_AREA_03, FX_AREA_04 };

  EFFECT_ACTIVE_TYPE effectActiveType{};
  DAMAGE_EFFECT_POS damageEffectPos{};
  std::string parentObjName;  // name of the object pool that provides the effect
  std::string prefabPath;     // path of the template file from which the pool's objects are created
  std::string dummyPath;      // for shots: path of the figure's child object at which the shot starts
};

// The effects of one animation.
struct CharacterAnimationEffect {
  enum class ANIMATON_TYPE { IDLE, FOLLOW, ATTACK_1, ATTACK_2, SKILL, JUMP, DIE, WIN };

  std::string animationClipName;
  ANIMATON_TYPE effectType{};
  engine::List<CharacterEffectData> EffectList;
};

// An effect that belongs to the figure, but to none of its animations.
struct CharacterEffect {
  enum class CH_EFFECT_TYPE {
    NomalAttack,
    SkillHit,
    SkillEffect,
    SkillDamageHit,
    DamageHit,
    Aura,
    Bullet,
    Summons,
    Death,
    Death_Enemy,
    SpecialBullet,
    SpecialAttack,
    None
  };

  CH_EFFECT_TYPE effectType{};
  std::string obj;  // path of the effect's template file
};
