#pragma once
// The effects of a battle figure, as its template lists them.
#include "engine/object.h"

// One that belongs to an animation.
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
  // Where on a unit the hits of another one appear. The latter two turn as the attacker does.
  enum class DAMAGE_EFFECT_POS { FX_Hit, FX_Bottom, FX_HIT_LOOKAT_ATTACKER_FOWARD, FX_Bottom_LOOKAT_ATTACKER_FOWARD };
  // Where on a character its particles fly to.
  enum class PARTICLE_TARGET_POS { None, FX_AREA_01, FX_AREA_02, FX_AREA_03, FX_AREA_04 };

  EFFECT_ACTIVE_TYPE effectActiveType{};
  DAMAGE_EFFECT_POS damageEffectPos{};
  std::string parentObjName;  // of its pool
  std::string prefabPath;     // its template, for the pool
  std::string dummyPath;      // of the muzzle, for shots
};

// Those of one animation.
struct CharacterAnimationEffect {
  enum class ANIMATON_TYPE { IDLE, FOLLOW, ATTACK_1, ATTACK_2, SKILL, JUMP, DIE, WIN };

  std::string animationClipName;
  ANIMATON_TYPE effectType{};
  engine::List<CharacterEffectData> EffectList;
};

// One that belongs to the figure as a whole.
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
  std::string obj;  // its template
};
