// The figure of a unit, and its animations.
#include "battle_view/battle_figure.h"

#include "battle/object_pool_manager.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud.h"
#include "battle_view/platform_character.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "engine/audio.h"
#include "engine/figure.h"
#include "engine/motion.h"
#include "tables/character_tables.h"

RECORD(CharacterEffect, effectType, obj)
RECORD(CharacterEffectData, effectActiveType, damageEffectPos, parentObjName, prefabPath, dummyPath)
RECORD(CharacterAnimationEffect, animationClipName, effectType, EffectList)
COMPONENT(BattleFigure, BattleCharacter) {
  FIELDS(CharacterEffects, CharacterAnimationEffects, SummonEffectPath, SummonEffectName, DeathEffect_EffectPath)
  FIELDS(DeathEffect_Name, DeathEffect_Enemy_EffectPath, DeathEffect_Enemy_Name)
  OPTIONAL(EffectDummyTransform, CharacterAnimator, renderer, Shadow, Stand, HUD_Transform, Center, FX_Hit, FX_Bottom)
  OPTIONAL(FX_Head, FX_Area_01, FX_Area_02, FX_Area_03, FX_Area_04)
}

// Registers the figure's effects by their types. If several effects have the same type, only the first one is used.
void BattleFigure::OnCreated() {
  for (const CharacterEffect& effect : CharacterEffects)
    if (!effect.obj.empty()) DicEffectName.emplace(effect.effectType, effect.obj.substr(effect.obj.rfind('/') + 1));
  for (const CharacterAnimationEffect& animation : CharacterAnimationEffects)
    for (const CharacterEffectData& effect : animation.EffectList) RegisterEffect(effect);
  AttackSelectParameter = CharacterAnimator && std::ranges::count(CharacterAnimator->parameters(), "ATTACK_FIRST",
                                                   &Animator::Parameter::name);
}

void BattleFigure::RegisterEffect(const CharacterEffectData& effect) {
  using enum EFFECT_ACTIVE_TYPE;
  const EFFECT_ACTIVE_TYPE type = effect.effectActiveType;
  if (type == None || type == Sound) return;
  const bool is_first_of_type = DicActiveName.emplace(type, effect.parentObjName).second;
  if (!is_first_of_type) return;
  switch (type) {
    case Bullet_1: Bullet_1_Transform = object().Find(effect.dummyPath); break;
    case Bullet_2: Bullet_2_Transform = object().Find(effect.dummyPath); break;
    case SpecialBullet: SpecialBullet_Transform = object().Find(effect.dummyPath); break;
    case SkillBullet: SkillBullet_Transform = object().Find(effect.dummyPath); break;
    case AttackDamageHit_1: AttackDamageHitPos_1 = effect.damageEffectPos; break;
    case AttackDamageHit_2: AttackDamageHitPos_2 = effect.damageEffectPos; break;
    case SpecialDamageHit: SpecialDamageHitPos = effect.damageEffectPos; break;
    case SkillDamageHit: SkillDamageHitPos = effect.damageEffectPos; break;
    case SkillHit: SkillHitPos = effect.damageEffectPos; break;
    default: break;
  }
}

void BattleFigure::PreLoad() {
  const auto pool = [](const std::string& path) {
    if (!path.empty())
      ObjectPoolManager::Instance().AddEffectPool(
          ResourceManager::Instance().LoadAsset(path, engine::AssetKind::Template), true);
  };
  for (const CharacterEffect& effect : CharacterEffects) pool(effect.obj);
  for (const CharacterAnimationEffect& animation : CharacterAnimationEffects)
    for (const CharacterEffectData& effect : animation.EffectList) pool(effect.prefabPath);
  pool(SummonEffectPath);
  pool(DeathEffect_EffectPath);
  pool(DeathEffect_Enemy_EffectPath);
}

// Called when the figure returns to its pool. Removes the flash and the dissolve effect, so that the figure looks
// normal when it is used again.
void BattleFigure::OnHidden() {
  ResetFlashEffect();
  if (renderer) renderer->dissolved = 0;
}

Ref<SceneObject> BattleFigure::GetParticleTargetPos(PARTICLE_TARGET_POS target_position) const {
  const Ref<SceneObject> places[] = {nullptr, FX_Area_01, FX_Area_02, FX_Area_03, FX_Area_04};
  const auto index = static_cast<size_t>(target_position);
  return index < std::size(places) ? places[index] : nullptr;
}

// ---- entering a battle ----

void BattleFigure::InitializeBattleData() {
  // The names of the stands in the templates, in the order of AllianceType.
  static constexpr const char* StandNames[] = {"", "Enemy", "Alience", "Mine"};
  BattleCharacter::InitializeBattleData();
  StopCellSkillEffect();
  ResetFlashEffect();
  if (Stand)
    for (SceneObject* stand : Stand->children())
      stand->SetActive(stand->name == StandNames[static_cast<size_t>(BattleAllianceType)]);
  const Ref<SceneObject> bars = GameManager::Instance().HUD_root;
  if (!bars) return;
  CharacterHUD = PrefabConstData::GetPrefab("HUD")->AsTemplate().Instantiate(*bars).Get<HUD>();
  audio = object().GetInChildren<engine::AudioSource>();
  CharacterHUD->Target = HUD_Transform;
  CharacterHUD->HP_Type(BattleAllianceType);
  CharacterHUD->SetStar(StarCount);
  CharacterHUD->ShowCharacterIDText(false, CharacterID);
  ShowHP(true);
  ShowSP();
}

void BattleFigure::SetShadow(bool on) {
  if (Shadow) Shadow->SetActive(on);
}

// ---- animations ----

namespace {

// The animator's triggers to set and to reset when a unit enters a state.
struct StateTrigger {
  const char* trigger = "";  // starts the animation; if this is empty, the previous animation continues
  // These triggers must be reset first. If one of them were still set, the animator would start a wrong animation.
  std::vector<const char*> obsolete_triggers = {};
};
const StateTrigger& TriggerOf(CharacterState state) {
  // One for each CharacterState, in the same order. The last three are for COMA, DRAGMOVE and NONE.
  static const StateTrigger triggers[] = {
      {"IDLE"},
      {"FOLLOW"},
      {"ATTACK", {"IDLE", "FOLLOW", "JUMP", "SPECIAL_ATTACK"}},
      {"SPECIAL_ATTACK", {"IDLE", "FOLLOW", "JUMP", "ATTACK"}},
      {"SKILL", {"IDLE", "FOLLOW", "ATTACK", "JUMP", "SPECIAL_ATTACK"}},
      {"JUMP"},
      {"DIE", {"IDLE", "FOLLOW", "ATTACK", "JUMP", "SPECIAL_ATTACK", "SKILL"}},
      {"WIN", {"IDLE", "FOLLOW", "ATTACK", "JUMP", "SPECIAL_ATTACK", "SKILL"}},
      {"IDLE"},
      {},
      {},
  };
  return triggers[static_cast<size_t>(state)];
}

}  // namespace

void BattleFigure::ChangeCharacterState(CharacterState character_state) {
  if (State == CharacterState::WIN) return;
  if (AttackSelectParameter && character_state == CharacterState::ATTACK)  // the two attack animations alternate
    CharacterAnimator->SetBool(
        "ATTACK_FIRST", State != CharacterState::ATTACK || !CharacterAnimator->GetBool("ATTACK_FIRST"));
  BattleCharacter::ChangeCharacterState(character_state);
  const Ref<ManagedPrefab> skill_effect = std::exchange(SkillEffect, nullptr);
  StopCellSkillEffect();
  if (renderer) renderer->dissolved = State == CharacterState::COMA ? 0.15f : 0.f;
  if (CharacterAnimator) {
    const StateTrigger& state_trigger = TriggerOf(State);
    for (const char* trigger : state_trigger.obsolete_triggers) CharacterAnimator->ResetTrigger(trigger);
    CharacterAnimator->SetTrigger(state_trigger.trigger);
    CorrectionAnimation();
  }
  if (State != CharacterState::DIE) return;
  if (CharacterHUD) CharacterHUD->SetObjectActive(false);
  EndUnfinishedSkillEffect(skill_effect);
}

// Ends the visual effect of a skill if the unit dies before the skill has hit its targets. At present, this does
// nothing: `effect` is always null, because no code sets SkillEffect.
void BattleFigure::EndUnfinishedSkillEffect(Ref<ManagedPrefab> effect) {
  const float elapsed = effect ? effect->GetEffectTime() : 0;
  const auto row = elapsed != 0 ? TBL::CHARACTERCOMMONDATA_TABLE::FindById(CardID) : nullptr;
  if (!row) return;
  if (row->SkillActiveTime > std::max(row->SkillEffectActiveTime, elapsed)) effect->ReturnObj();
}

// Called before a new fight. Removes the references to the old health bar and effects, and resets the animator.
void BattleFigure::AnimationReset() {
  CharacterHUD = nullptr;
  SkillEffect = CellSkillEffect = nullptr;
  DicApplyBuffEffect.clear();
  onSkill = false;
  if (CharacterAnimator) {
    CharacterAnimator->SetBool("OnSkill", false);
    for (const char* trigger : {"IDLE", "FOLLOW", "ATTACK", "DIE", "SKILL"}) CharacterAnimator->ResetTrigger(trigger);
  }
  SetPlaySkill(false);
}

void BattleFigure::CorrectionAnimation() {
  const bool is_attack =
      State == CharacterState::ATTACK || State == CharacterState::SPECIAL_ATTACK || State == CharacterState::SKILL;
  if (!is_attack || !correctionAnimation) return;
  correctionAnimation = false;
  const float start = std::exchange(correctionAnimationTime, 0.f);
  const std::string trigger = TriggerOf(State).trigger;
  CharacterAnimator->ResetTrigger(trigger);
  std::string animation = trigger;  // the animations of special attacks and skills have the names of their triggers
  if (State == CharacterState::ATTACK) {
    const bool is_second_attack = AttackSelectParameter && !CharacterAnimator->GetBool("ATTACK_FIRST");
    animation = is_second_attack ? "ATTACK_2" : "ATTACK_1";
  }
  CharacterAnimator->Play(animation, start);
}

void BattleFigure::ChangePlatformBossMonsterAnimation(PlatformCharacterAnimation change_animation) {
  if (change_animation == PlatformCharacterAnimation::Hit && CharacterAnimator) CharacterAnimator->SetTrigger("HIT");
}

void BattleFigure::SetPlaySkill(bool play_skill) {
  if (!Live || onStun) return;
  PlaySkill = play_skill;
  if (!play_skill && CharacterAnimator) CharacterAnimator->ResetTrigger("SKILL");
}

void BattleFigure::SetAttackAnimationSpeed(float factor) {
  if (CharacterAnimator) CharacterAnimator->SetFloat("AttackSpeed", factor);
}

// ---- turning ----

void BattleFigure::Face(const Vector3& point) {
  if (turning_) turning_->Stop();
  BattleCharacter::Face(point);
}

void BattleFigure::TurnTo(const Vector3& point) {
  BattleCharacter::TurnTo(point);
  if (turning_) turning_->Stop();
  turning_ = StartRoutine(TurnGradually());
}

Routine BattleFigure::TurnGradually() {
  constexpr float Duration = 0.3f;
  const engine::Quaternion from = engine::WorldRotation(object()),
                           to = engine::Quaternion::LookRotation(RotationPosition - WorldPosition(object()));
  if (engine::AlmostEqual(RotationPosition, WorldPosition(object()))) co_return;
  for (float elapsed = 0; elapsed < Duration;) {
    co_await NextFrame{};
    if (!Live || onStun) co_return;
    elapsed += engine::Clock::delta;
    engine::SetWorldRotation(object(), engine::Slerp(from, to, elapsed / Duration));
  }
}

// ---- flash and appearance ----

void BattleFigure::FlashEffect() {
  constexpr float MaxFlash = 0.7f;  // with a brighter flash, the unit can't be recognised
  constexpr float Duration = 1 / 3.f;
  if (!renderer) return;
  if (flash_) flash_->Kill();
  renderer->flash = MaxFlash;
  flash_ = &Motion::To(*renderer, &Figure::flash, 0, Duration).Eased(Ease::Linear);
}

void BattleFigure::ResetFlashEffect() {
  if (flash_) flash_->Kill();
  if (renderer) renderer->flash = 0;
}

void BattleFigure::AppearanceEffect() {
  constexpr float Duration = 2;
  if (!renderer) return;
  if (appearance_) appearance_->Kill();
  renderer->dissolved = 1;
  appearance_ = &Motion::To(*renderer, &Figure::dissolved, 0, Duration).Eased(Ease::Linear);
}
