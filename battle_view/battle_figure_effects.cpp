// What players see around a unit: its health bar, shots, hits, damage numbers, and the effects of buffs.
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/bullet.h"
#include "battle_view/effect_unit.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud.h"
#include "battle_view/hud_text.h"
#include "engine/camera.h"
#include "engine/clamped_int.h"
#include "engine/format.h"

// ---- the health bar ----

// update_tick_marks: also moves the tick marks on the health bar. This is needed when MaxHP has changed.
void BattleFigure::ShowHP(bool update_tick_marks) {
  if (!CharacterHUD) return;
  const int old_max_shield = CharacterHUD->MaxShieldHP;
  CharacterHUD->SetHP(HP, MaxHP, ShieldHP);
  // The bar's full length stands for MaxHP plus the unit's largest shield so far. So a larger shield moves the tick
  // marks.
  if (update_tick_marks || ShieldHP > old_max_shield)
    CharacterHUD->Setrule(static_cast<float>(ClampedSum(MaxHP, CharacterHUD->MaxShieldHP)));
}

void BattleFigure::ShowSP() {
  if (CharacterHUD) CharacterHUD->SetSP(MaxSP > 0 ? static_cast<float>(SP) / static_cast<float>(MaxSP) : 0);
}

void BattleFigure::AddBuffIconHUD(const std::string& icon_path) {
  if (CharacterHUD) CharacterHUD->AddSupportEffectIcon(icon_path);
}

// ---- shots ----

static void Launch(const std::string& effect_name, const SceneObject& start, const engine::Quaternion& rotation,
    const Ref<BattleCharacter>& target, float speed, float lag) {
  if (Battle().IsCatchingUp) return;
  const Ref<ManagedPrefab> shot = ObjectPoolManager::Instance().GetEffectObj(effect_name);
  const Ref<Bullet> bullet = shot ? shot->object().Get<Bullet>() : nullptr;
  if (!bullet) return;
  SetWorldPosition(bullet->object(), WorldPosition(start));
  engine::SetWorldRotation(bullet->object(), rotation);
  bullet->Speed = speed;
  bullet->Target = target.As<BattleFigure>();
  bullet->SetFire(std::max(lag, 0.f));
}

void BattleFigure::ShowShot(CharacterState attack, float speed, float lag) {
  const bool is_second_attack = AttackSelectParameter && !CharacterAnimator->GetBool("ATTACK_FIRST");
  const auto [type, muzzle] =
      attack == CharacterState::SPECIAL_ATTACK ? std::pair(EFFECT_ACTIVE_TYPE::SpecialBullet, SpecialBullet_Transform)
      : attack == CharacterState::SKILL        ? std::pair(EFFECT_ACTIVE_TYPE::SkillBullet, SkillBullet_Transform)
      : is_second_attack                       ? std::pair(EFFECT_ACTIVE_TYPE::Bullet_2, Bullet_2_Transform)
                                               : std::pair(EFFECT_ACTIVE_TYPE::Bullet_1, Bullet_1_Transform);
  const SceneObject& start = muzzle ? *muzzle : object();
  if (const auto name = DicActiveName.find(type); name != DicActiveName.end())
    Launch(name->second, start, engine::WorldRotation(start), Target, speed, lag);
}

// Shows how chain lightning jumps from this unit to `target`.
void BattleFigure::ShowChain(Ref<BattleCharacter> target, float speed, float lag) {
  const auto end = target.As<BattleFigure>();
  if (!FX_Hit || !end || !end->FX_Hit) return;
  const Vector3 direction = WorldPosition(*end->FX_Hit) - WorldPosition(*FX_Hit);
  Launch(Battle().ChainLightningProjectTileEffectName, *FX_Hit, engine::Quaternion::LookRotation(direction), end, speed,
      lag);
}

// ---- hits and numbers ----

void BattleFigure::ShowDamage(int damage, Ref<BattleCharacter> attacker, bool critical, CharacterDamageType type) {
  if (Battle().IsCatchingUp) return;
  using enum HUDTextStyle;
  const HUDTextStyle normal_style = Enemy ? EnemyDamage : MyDamage;
  const HUDTextStyle critical_style = Enemy ? EnemyCriticalDamage : MyCriticalDamage;
  ShowNumber(std::to_string(damage), critical ? critical_style : normal_style);
  FlashEffect();
  const auto figure = attacker.As<BattleFigure>();
  if (!figure || type == CharacterDamageType::ProjectTile) return;  // Bullet shows the hit effect of a shot
  if (type == CharacterDamageType::SpecialAttack) {
    ShowHit(*figure, EFFECT_ACTIVE_TYPE::SpecialDamageHit, CH_EFFECT_TYPE::None, figure->SpecialDamageHitPos);
    return;
  }
  // If the attacker has only one attack animation, ATTACK_FIRST is always false. The effect AttackDamageHit_2 does not
  // exist for such an attacker, so ShowHit shows the effect DamageHit instead.
  const bool is_first_attack = figure->CharacterAnimator && figure->CharacterAnimator->GetBool("ATTACK_FIRST");
  ShowHit(*figure, is_first_attack ? EFFECT_ACTIVE_TYPE::AttackDamageHit_1 : EFFECT_ACTIVE_TYPE::AttackDamageHit_2,
      CH_EFFECT_TYPE::DamageHit, is_first_attack ? figure->AttackDamageHitPos_1 : figure->AttackDamageHitPos_2);
}

void BattleFigure::ShowSkillDamage(
    int damage, Ref<BattleCharacter> attacker, bool is_cell_skill, CharacterDamageType type) {
  if (Battle().IsCatchingUp) return;
  constexpr float Scale = 1.4f;  // skills show larger numbers than normal attacks
  ShowNumber(std::to_string(damage), Enemy ? HUDTextStyle::EnemyDamage : HUDTextStyle::MyDamage, Scale);
  FlashEffect();
  if (is_cell_skill) return;  // PlayCellSkillEffect shows the hit effect of such a skill on the cell
  if (type == CharacterDamageType::ButterflyAttack) {
    // This damage comes from a buff, and has no attacker whose hit effect could be shown. So the damaged unit's own hit
    // effect is shown.
    ShowHit(*this, EFFECT_ACTIVE_TYPE::AttackDamageHit_1, CH_EFFECT_TYPE::None, SkillDamageHitPos);
    return;
  }
  if (const auto figure = attacker.As<BattleFigure>())
    ShowHit(*figure,
        type == CharacterDamageType::Chain ? EFFECT_ACTIVE_TYPE::AttackDamageHit_1 : EFFECT_ACTIVE_TYPE::SkillDamageHit,
        CH_EFFECT_TYPE::None, figure->SkillDamageHitPos);
}

void BattleFigure::ShowHeal(int hp, Ref<BattleCharacter> healer, CharacterHealType type) {
  if (Battle().IsCatchingUp) return;
  ShowNumber(engine::Format("+{0}", hp), HUDTextStyle::Heal);
  const auto figure = healer.As<BattleFigure>();
  if (type == CharacterHealType::Skill && figure)
    ShowHit(*figure, EFFECT_ACTIVE_TYPE::SkillHit, CH_EFFECT_TYPE::None, figure->SkillHitPos);
}

void BattleFigure::ShowAttackBuff(int damage) { ShowNumber(std::to_string(damage), HUDTextStyle::AttackBuff); }

// Shows an effect on this unit: effect_owner.DicActiveName[type] or, if this is missing,
// effect_owner.DicEffectName[fallback]. `effect_owner` is usually the attacker or healer.
void BattleFigure::ShowHit(
    BattleFigure& effect_owner, EFFECT_ACTIVE_TYPE type, CH_EFFECT_TYPE fallback, DAMAGE_EFFECT_POS position) {
  const auto animation_effect = effect_owner.DicActiveName.find(type);
  const auto general_effect = effect_owner.DicEffectName.find(fallback);
  if (animation_effect == effect_owner.DicActiveName.end() && general_effect == effect_owner.DicEffectName.end())
    return;
  const std::string& name =
      animation_effect != effect_owner.DicActiveName.end() ? animation_effect->second : general_effect->second;
  SetDamageEffectTransform(position, ObjectPoolManager::Instance().GetEffectObj(name), &effect_owner);
}

// Moves the hit effect `obj` to `position` on this unit. For the two positions with LOOKAT_ATTACKER in their names,
// also turns the effect in the direction in which the attacker faces.
void BattleFigure::SetDamageEffectTransform(
    DAMAGE_EFFECT_POS position, Ref<ManagedPrefab> obj, Ref<BattleCharacter> attacker) const {
  if (!obj) return;
  using enum DAMAGE_EFFECT_POS;
  const Ref<SceneObject>& anchor = position == FX_Bottom || position == FX_Bottom_LOOKAT_ATTACKER_FOWARD
                                       ? BattleFigure::FX_Bottom
                                       : BattleFigure::FX_Hit;
  if (const Ref<SceneObject> target = anchor ? anchor : Center) SetWorldPosition(obj->object(), WorldPosition(*target));
  if (attacker && (position == FX_HIT_LOOKAT_ATTACKER_FOWARD || position == FX_Bottom_LOOKAT_ATTACKER_FOWARD))
    engine::SetWorldRotation(obj->object(), engine::WorldRotation(attacker->object()));
}

void BattleFigure::ShowNumber(const std::string& text, HUDTextStyle style, float scale) const {
  const bool above_head = style == HUDTextStyle::EnemyDamage || style == HUDTextStyle::EnemyCriticalDamage;
  const Ref<SceneObject>& anchor = above_head ? HUD_Transform : Center;
  const Camera* camera = Camera::Main();
  if (!anchor || !camera) return;
  GameManager& scene = GameManager::Instance();
  const Ref<HUD_Text> number = scene.GetPrintHUDText();
  if (!number) return;
  const Vector2 position = scene.UICanvas->ToLocal(
      *scene.HUD_Text_root, camera->ToScreen(WorldPosition(*anchor) + Vector3{0, above_head ? 1.f : 0.f, 0}));
  number->Enable(text, style, {position.x, position.y, 0}, scale);
}

// ---- skills that aim at a cell ----

void BattleFigure::PlayCellSkillEffect(int cell_index, int skill_id) {
  BattleCharacter::PlayCellSkillEffect(cell_index, skill_id);
  if (!Live) return;
  StopCellSkillEffect();
  const auto name = DicActiveName.find(EFFECT_ACTIVE_TYPE::SkillDamageHit);
  if (name == DicActiveName.end()) return;
  CellSkillEffect = ObjectPoolManager::Instance().GetEffectObj(name->second);
  if (!CellSkillEffect) return;
  // Stops the routine that would end the effect after a fixed time. This effect stays until the unit changes its state.
  CellSkillEffect->StopRoutines();
  const Vector3 position = GridManager::Instance().GetBattleZoneCellPosition(cell_index);
  if (position != Vector3()) SetWorldPosition(CellSkillEffect->object(), position);
}

void BattleFigure::StopCellSkillEffect() {
  if (const Ref<ManagedPrefab> effect = std::exchange(CellSkillEffect, nullptr)) effect->ReturnObj();
}

// ---- effects of buffs ----

void BattleFigure::ShowBuffEffect(const Shared<const TBL::BUFFDATA>& buff) {
  const Ref<SceneObject> anchors[] = {nullptr, Center, FX_Hit, FX_Bottom, FX_Head};
  const auto index = static_cast<size_t>(buff->CharacterDummyPos);
  const Ref<SceneObject> anchor = index < std::size(anchors) ? anchors[index] : nullptr;
  if (!anchor || DicApplyBuffEffect[buff->ID]) return;
  const Ref<EffectUnit> effect = ObjectPoolManager::Instance().GetBuffEffectObj(buff).As<EffectUnit>();
  if (!effect) return;
  effect->NonDuration = true;
  effect->object().SetParent(*anchor);
  effect->object().position = effect->object().rotation = Vector3();
  DicApplyBuffEffect[buff->ID] = effect;
}

void BattleFigure::ReturnBuffEffect(int buff_id) {
  const auto entry = DicApplyBuffEffect.find(buff_id);
  if (entry == DicApplyBuffEffect.end()) return;
  const Ref<EffectUnit> effect = entry->second;
  DicApplyBuffEffect.erase(entry);
  if (effect) effect->ReturnObj();
}

void BattleFigure::ReleaseAllApplyBuff() {
  while (!DicApplyBuffEffect.empty()) ReturnBuffEffect(DicApplyBuffEffect.begin()->first);
}

// ---- summoning ----

void BattleFigure::LoadSummonEffect() {
  const auto name = DicEffectName.find(CH_EFFECT_TYPE::Summons);
  if (name == DicEffectName.end()) return;
  if (const auto effect = ObjectPoolManager::Instance().GetEffectObj(name->second))
    SetWorldPosition(effect->object(), WorldPosition(object()));
}

void BattleFigure::ShowSummonEffect() {
  if (SummonEffectName.empty()) {
    LoadSummonEffect();
    return;
  }
  ObjectPoolManager::Instance().ShowEffect(SummonEffectName, WorldPosition(object()));
}
