#pragma once
#include <map>

#include "battle/battle_character.h"
#include "battle_view/character_effect_data.h"
#include "engine/animator.h"

class EffectUnit;
class HUD;
enum class HUDTextStyle;
enum class PlatformCharacterAnimation;
namespace engine {
class AudioSource;
class Figure;
class Motion;
}  // namespace engine

// A unit as players see it: the figure with its animations, the health bar, and the effects of attacks and buffs.
class BattleFigure : public BattleCharacter {
 public:
  using CH_EFFECT_TYPE = CharacterEffect::CH_EFFECT_TYPE;
  using EFFECT_ACTIVE_TYPE = CharacterEffectData::EFFECT_ACTIVE_TYPE;
  using DAMAGE_EFFECT_POS = CharacterEffectData::DAMAGE_EFFECT_POS;
  using PARTICLE_TARGET_POS = CharacterEffectData::PARTICLE_TARGET_POS;

  // ---- set by the template; all may be empty ----
  List<CharacterEffect> CharacterEffects;
  List<CharacterAnimationEffect> CharacterAnimationEffects;
  List<Ref<SceneObject>> EffectDummyTransform;  // anchors; animation events name them by index
  std::string SummonEffectPath, SummonEffectName;
  std::string DeathEffect_EffectPath, DeathEffect_Name, DeathEffect_Enemy_EffectPath, DeathEffect_Enemy_Name;
  Ref<Animator> CharacterAnimator;
  Ref<engine::Figure> renderer;
  Ref<engine::AudioSource> audio;
  Ref<SceneObject> Shadow, Stand;
  Ref<SceneObject> HUD_Transform, Center, FX_Hit, FX_Bottom, FX_Head;
  Ref<SceneObject> FX_Area_01, FX_Area_02, FX_Area_03, FX_Area_04;

  // ---- derived from the template ----
  std::map<CH_EFFECT_TYPE, std::string> DicEffectName;      // names of pooled effects
  std::map<EFFECT_ACTIVE_TYPE, std::string> DicActiveName;  // the same, for effects of animations
  Ref<SceneObject> Bullet_1_Transform, Bullet_2_Transform, SpecialBullet_Transform, SkillBullet_Transform;
  DAMAGE_EFFECT_POS AttackDamageHitPos_1{}, AttackDamageHitPos_2{}, SpecialDamageHitPos{}, SkillDamageHitPos{},
      SkillHitPos{};                   // where hits appear on the target
  bool AttackSelectParameter = false;  // there are two attack animations, which take turns

  // ---- during a fight ----
  Ref<HUD> CharacterHUD;                              // empty where no bars are shown
  std::map<int, Ref<EffectUnit>> DicApplyBuffEffect;  // by BUFFDATA id
  bool PlaySkill = false, onSkill = false;
  Ref<ManagedPrefab> SkillEffect, CellSkillEffect;

  void OnCreated() override;
  void OnHidden() override;
  void PreLoad() override;

  void InitializeBattleData() override;
  void SetShadow(bool on) override;
  Ref<SceneObject> GetParticleTargetPos(PARTICLE_TARGET_POS TargetPos) const;

  // ---- animations ----
  void ChangeCharacterState(CharacterState CharState) override;
  void AnimationReset() override;
  void CorrectionAnimation();
  void ChangePlatformBossMonsterAnimation(PlatformCharacterAnimation ChangeAnimation);
  void SetOnSkill(bool on);
  void SetPlaySkill(bool bPlaySkill);
  void FlashEffect();
  void ResetFlashEffect();
  void AppearanceEffect();

  // ---- effects (battle_figure_effects.cpp) ----
  void PlayCellSkillEffect(int iCellIndex, int iSkillID) override;
  void StopCellSkillEffect();
  void SetDamageEffectTransform(DAMAGE_EFFECT_POS type, Ref<ManagedPrefab> obj, Ref<BattleCharacter> attacker) const;
  void LoadSummonEffect();
  void ShowSummonEffect();  // shows SummonEffectName, or else the effect of type Summons
  void AddBuffIconHUD(const std::string& IconPath) override;
  void ReleaseAllApplyBuff() override;

 protected:
  void Face(const Vector3& point) override;
  void TurnTo(const Vector3& point) override;

  void ShowHP(bool other_rule) override;
  void ShowSP() override;
  void ShowAttackSpeed(float factor) override;
  void ShowAttackBuff(int damage) override;
  void ShowBuffEffect(const Shared<const TBL::BUFFDATA>& buff) override;
  void ReturnBuffEffect(int iBuffID) override;
  void ShowDamage(int damage, Ref<BattleCharacter> from, bool critical, CharacterDamageType type) override;
  void ShowSkillDamage(int damage, Ref<BattleCharacter> from, bool of_cell, CharacterDamageType type) override;
  void ShowHeal(int hp, Ref<BattleCharacter> from, CharacterHealType type) override;
  void ShowShot(CharacterState blow, float speed, float time) override;
  void ShowChain(Ref<BattleCharacter> to, float speed, float time) override;

 private:
  void Register(const CharacterEffectData& effect);
  Routine Turn();
  void EndSkillEffect(Ref<ManagedPrefab> effect);
  void Print(const std::string& text, HUDTextStyle style, float scale = 1) const;
  void ShowHit(const BattleFigure& from, EFFECT_ACTIVE_TYPE type, CH_EFFECT_TYPE otherwise, DAMAGE_EFFECT_POS at);

  Ref<Running> turning_;
  Ref<engine::Motion> flash_, appearance_;
};
