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

  // ---- set by the unit's template, which may leave any of these members empty ----
  List<CharacterEffect> CharacterEffects;
  List<CharacterAnimationEffect> CharacterAnimationEffects;
  List<Ref<SceneObject>> EffectDummyTransform;  // places for effects; animation events refer to them by index
  // The effects that appear when the unit enters the battle, and when it dies. Each effect has two members: the path of
  // its template, and the name of the pool that provides it. Enemies have their own effect for death.
  std::string SummonEffectPath;
  std::string SummonEffectName;
  std::string DeathEffect_EffectPath, DeathEffect_Name, DeathEffect_Enemy_EffectPath, DeathEffect_Enemy_Name;
  Ref<Animator> CharacterAnimator;
  Ref<engine::Figure> renderer;
  Ref<SceneObject> Shadow, Stand;
  Ref<SceneObject> HUD_Transform, Center, FX_Hit, FX_Bottom, FX_Head;  // places for the health bar and for effects
  Ref<SceneObject> FX_Area_01, FX_Area_02, FX_Area_03, FX_Area_04;

  // ---- derived from the template ----
  // The names of the pools that provide the effects, by the type of the effect.
  std::map<CH_EFFECT_TYPE, std::string> DicEffectName;      // for CharacterEffects
  std::map<EFFECT_ACTIVE_TYPE, std::string> DicActiveName;  // for CharacterAnimationEffects
  // The places where shots start.
  Ref<SceneObject> Bullet_1_Transform, Bullet_2_Transform, SpecialBullet_Transform, SkillBullet_Transform;
  // The places on a target where the effects of this unit's attacks, skills and healing appear.
  DAMAGE_EFFECT_POS AttackDamageHitPos_1{}, AttackDamageHitPos_2{}, SpecialDamageHitPos{}, SkillDamageHitPos{},
      SkillHitPos{};
  bool AttackSelectParameter = false;  // the figure has two attack animations, which alternate

  // ---- during a fight ----
  Ref<HUD> CharacterHUD;                              // the health bar; empty if the scene shows no health bars
  std::map<int, Ref<EffectUnit>> DicApplyBuffEffect;  // the visible effects of buffs, by BUFFDATA id
  bool PlaySkill = false, onSkill = false;            // not needed at present: set, but never read
  Ref<engine::AudioSource> audio;                     // not needed at present: set, but never read
  Ref<ManagedPrefab> SkillEffect;                     // not needed at present: never set
  Ref<ManagedPrefab> CellSkillEffect;                 // the visible effect on the cell at which the unit's skill aims

  void OnCreated() override;
  void OnHidden() override;
  void PreLoad() override;

  void InitializeBattleData() override;
  void SetShadow(bool on) override;
  Ref<SceneObject> GetParticleTargetPos(PARTICLE_TARGET_POS target_position) const;  // the object that marks this place

  // ---- animations ----
  void ChangeCharacterState(CharacterState character_state) override;
  void AnimationReset() override;
  // Skips the start of an attack's animation if BattleCharacter::correctionAnimation is true. At present, this flag is
  // always false.
  void CorrectionAnimation();
  void ChangePlatformBossMonsterAnimation(PlatformCharacterAnimation change_animation);  // only Hit has an effect
  void SetPlaySkill(bool play_skill);  // false: cancels a skill animation that is due to start; true: no effect
  void FlashEffect();
  void ResetFlashEffect();
  void AppearanceEffect();

  // ---- effects (battle_figure_effects.cpp) ----
  void PlayCellSkillEffect(int cell_index, int skill_id) override;
  void StopCellSkillEffect();
  void SetDamageEffectTransform(
      DAMAGE_EFFECT_POS position, Ref<ManagedPrefab> obj, Ref<BattleCharacter> attacker) const;
  void LoadSummonEffect();  // shows the effect of type Summons from CharacterEffects
  void ShowSummonEffect();  // shows the effect SummonEffectName or, if this is empty, calls LoadSummonEffect
  void AddBuffIconHUD(const std::string& icon_path) override;
  void ReleaseAllApplyBuff() override;

 protected:
  void Face(const Vector3& point) override;
  void TurnTo(const Vector3& point) override;

  void ShowHP(bool update_tick_marks) override;
  void ShowSP() override;
  void SetAttackAnimationSpeed(float factor) override;
  void ShowAttackBuff(int damage) override;
  void ShowBuffEffect(const Shared<const TBL::BUFFDATA>& buff) override;
  void ReturnBuffEffect(int buff_id) override;
  void ShowDamage(int damage, Ref<BattleCharacter> attacker, bool critical, CharacterDamageType type) override;
  void ShowSkillDamage(
      int damage, Ref<BattleCharacter> attacker, bool is_cell_skill, CharacterDamageType type) override;
  void ShowHeal(int hp, Ref<BattleCharacter> healer, CharacterHealType type) override;
  void ShowShot(CharacterState attack, float speed, float lag) override;
  void ShowChain(Ref<BattleCharacter> target, float speed, float lag) override;

 private:
  void RegisterEffect(const CharacterEffectData& effect);
  Routine TurnGradually();  // turns the figure towards RotationPosition over several frames
  void EndUnfinishedSkillEffect(Ref<ManagedPrefab> effect);
  void ShowNumber(const std::string& text, HUDTextStyle style, float scale = 1) const;
  void ShowHit(
      BattleFigure& effect_owner, EFFECT_ACTIVE_TYPE type, CH_EFFECT_TYPE fallback, DAMAGE_EFFECT_POS position);

  Ref<RunningRoutine> turning_;
  Ref<engine::Motion> flash_, appearance_;
};
