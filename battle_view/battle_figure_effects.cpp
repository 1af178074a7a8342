// What appears around a unit: its bar, shots, hits, numbers, and the effects of buffs.
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/bullet.h"
#include "battle_view/effect_unit.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud.h"
#include "battle_view/hud_text.h"
#include "engine/amount.h"
#include "engine/camera.h"
#include "engine/format.h"

// ---- the bar ----

void BattleFigure::ShowHP(bool other_rule) {
  if (!CharacterHUD) return;
  const int greatest_shield = CharacterHUD->MaxShieldHP;
  CharacterHUD->SetHP(HP, MaxHP, ShieldHP);
  if (other_rule || ShieldHP > greatest_shield)
    CharacterHUD->Setrule(static_cast<float>(Sum(MaxHP, CharacterHUD->MaxShieldHP)));
}

void BattleFigure::ShowSP() {
  if (CharacterHUD) CharacterHUD->SetSP(MaxSP > 0 ? static_cast<float>(SP) / static_cast<float>(MaxSP) : 0);
}

void BattleFigure::AddBuffIconHUD(const std::string& IconPath) {
  if (CharacterHUD) CharacterHUD->AddSupportEffectIcon(IconPath);
}

// ---- shots ----

static void Launch(const std::string& name, const SceneObject& from, const engine::Quaternion& turn,
    const Ref<BattleCharacter>& target, float speed, float time) {
  const Ref<ManagedPrefab> shot = ObjectPoolManager::Instance().GetEffectObj(name);
  const Ref<Bullet> bullet = shot ? shot->object().Get<Bullet>() : nullptr;
  if (!bullet) return;
  SetWorldPosition(bullet->object(), WorldPosition(from));
  engine::SetWorldTurn(bullet->object(), turn);
  bullet->Speed = speed;
  bullet->Target = target.As<BattleFigure>();
  bullet->SetFire(std::max(time, 0.f));
}

void BattleFigure::ShowShot(CharacterState blow, float speed, float time) {
  const bool second = AttackSelectParameter && !CharacterAnimator->GetBool("ATTACK_FIRST");
  const auto [type, muzzle] =
      blow == CharacterState::SPECIAL_ATTACK ? std::pair(EFFECT_ACTIVE_TYPE::SpecialBullet, SpecialBullet_Transform)
      : blow == CharacterState::SKILL        ? std::pair(EFFECT_ACTIVE_TYPE::SkillBullet, SkillBullet_Transform)
      : second                               ? std::pair(EFFECT_ACTIVE_TYPE::Bullet_2, Bullet_2_Transform)
                                             : std::pair(EFFECT_ACTIVE_TYPE::Bullet_1, Bullet_1_Transform);
  const SceneObject& from = muzzle ? *muzzle : object();
  if (const auto name = DicActiveName.find(type); name != DicActiveName.end())
    Launch(name->second, from, engine::WorldTurn(from), Target, speed, time);
}

void BattleFigure::ShowChain(Ref<BattleCharacter> to, float speed, float time) {
  const auto end = to.As<BattleFigure>();
  if (!FX_Hit || !end || !end->FX_Hit) return;
  const Vector3 way = WorldPosition(*end->FX_Hit) - WorldPosition(*FX_Hit);
  Launch(Battle().ChainLightningProjectTileEffectName, *FX_Hit, engine::Quaternion::Looking(way), end, speed, time);
}

// ---- hits and numbers ----

void BattleFigure::ShowDamage(int damage, Ref<BattleCharacter> from, bool critical, CharacterDamageType type) {
  using enum HUDTextStyle;
  Print(std::to_string(damage), Enemy      ? critical ? EnemyCriticalDamage : EnemyDamage
                                : critical ? MyCriticalDamage
                                           : MyDamage);
  FlashEffect();
  const auto attacker = from.As<BattleFigure>();
  if (!attacker || type == CharacterDamageType::ProjectTile) return;  // shots have hit effects of their own
  if (type == CharacterDamageType::SpecialAttack)
    return ShowHit(
        *attacker, EFFECT_ACTIVE_TYPE::SpecialDamageHit, CH_EFFECT_TYPE::None, attacker->SpecialDamageHitPos);
  const bool first = attacker->CharacterAnimator && attacker->CharacterAnimator->GetBool("ATTACK_FIRST");
  ShowHit(*attacker, first ? EFFECT_ACTIVE_TYPE::AttackDamageHit_1 : EFFECT_ACTIVE_TYPE::AttackDamageHit_2,
      CH_EFFECT_TYPE::DamageHit, first ? attacker->AttackDamageHitPos_1 : attacker->AttackDamageHitPos_2);
}

void BattleFigure::ShowSkillDamage(int damage, Ref<BattleCharacter> from, bool of_cell, CharacterDamageType type) {
  constexpr float Large = 1.4f;  // compared with a normal attack
  Print(std::to_string(damage), Enemy ? HUDTextStyle::EnemyDamage : HUDTextStyle::MyDamage, Large);
  FlashEffect();
  if (of_cell) return;
  if (type == CharacterDamageType::ButterflyAttack)
    return ShowHit(*this, EFFECT_ACTIVE_TYPE::AttackDamageHit_1, CH_EFFECT_TYPE::None, SkillDamageHitPos);
  if (const auto attacker = from.As<BattleFigure>())
    ShowHit(*attacker,
        type == CharacterDamageType::Chain ? EFFECT_ACTIVE_TYPE::AttackDamageHit_1 : EFFECT_ACTIVE_TYPE::SkillDamageHit,
        CH_EFFECT_TYPE::None, attacker->SkillDamageHitPos);
}

void BattleFigure::ShowHeal(int hp, Ref<BattleCharacter> from, CharacterHealType type) {
  Print(engine::Format("+{0}", hp), HUDTextStyle::Heal);
  const auto healer = from.As<BattleFigure>();
  if (type == CharacterHealType::Skill && healer)
    ShowHit(*healer, EFFECT_ACTIVE_TYPE::SkillHit, CH_EFFECT_TYPE::None, healer->SkillHitPos);
}

void BattleFigure::ShowAttackBuff(int damage) { Print(std::to_string(damage), HUDTextStyle::AttackBuff); }

// Shows the attacker's hit effect on this unit.
void BattleFigure::ShowHit(
    const BattleFigure& from, EFFECT_ACTIVE_TYPE type, CH_EFFECT_TYPE otherwise, DAMAGE_EFFECT_POS at) {
  const auto named = from.DicActiveName.find(type);
  const auto common = from.DicEffectName.find(otherwise);
  if (named == from.DicActiveName.end() && common == from.DicEffectName.end()) return;
  const std::string& name = named != from.DicActiveName.end() ? named->second : common->second;
  SetDamageEffectTransform(at, ObjectPoolManager::Instance().GetEffectObj(name), const_cast<BattleFigure*>(&from));
}

void BattleFigure::SetDamageEffectTransform(
    DAMAGE_EFFECT_POS type, Ref<ManagedPrefab> obj, Ref<BattleCharacter> attacker) const {
  if (!obj) return;
  using enum DAMAGE_EFFECT_POS;
  const Ref<SceneObject>& anchor =
      type == FX_Bottom || type == FX_Bottom_LOOKAT_ATTACKER_FOWARD ? BattleFigure::FX_Bottom : BattleFigure::FX_Hit;
  if (const Ref<SceneObject> place = anchor ? anchor : Center) SetWorldPosition(obj->object(), WorldPosition(*place));
  if (attacker && (type == FX_HIT_LOOKAT_ATTACKER_FOWARD || type == FX_Bottom_LOOKAT_ATTACKER_FOWARD))
    engine::SetWorldTurn(obj->object(), engine::WorldTurn(attacker->object()));
}

void BattleFigure::Print(const std::string& text, HUDTextStyle style, float scale) const {
  const bool above = style == HUDTextStyle::EnemyDamage || style == HUDTextStyle::EnemyCriticalDamage;
  const Ref<SceneObject>& anchor = above ? HUD_Transform : Center;
  const Camera* camera = Camera::Main();
  if (!anchor || !camera) return;
  GameManager& scene = GameManager::Instance();
  const Ref<HUD_Text> number = scene.GetPrintHUDText();
  if (!number) return;
  const Vector2 at = scene.UICanvas->ToLocal(
      *scene.HUD_Text_root, camera->ToScreen(WorldPosition(*anchor) + Vector3{0, above ? 1.f : 0.f, 0}));
  number->Enable(text, style, {at.x, at.y, 0}, scale);
}

// ---- skills that aim at a cell ----

void BattleFigure::PlayCellSkillEffect(int iCellIndex, int iSkillID) {
  BattleCharacter::PlayCellSkillEffect(iCellIndex, iSkillID);
  if (!Live) return;
  StopCellSkillEffect();
  const auto name = DicActiveName.find(EFFECT_ACTIVE_TYPE::SkillDamageHit);
  if (name == DicActiveName.end()) return;
  CellSkillEffect = ObjectPoolManager::Instance().GetEffectObj(name->second);
  if (!CellSkillEffect) return;
  CellSkillEffect->StopRoutines();  // keeps it until the unit changes its state
  const Vector3 place = GridManager::Instance().GetBattleZoneCellPosition(iCellIndex);
  if (place != Vector3()) SetWorldPosition(CellSkillEffect->object(), place);
}

void BattleFigure::StopCellSkillEffect() {
  if (const Ref<ManagedPrefab> effect = std::exchange(CellSkillEffect, nullptr)) effect->ReturnObj();
}

// ---- effects of buffs ----

void BattleFigure::ShowBuffEffect(const Shared<const TBL::BUFFDATA>& row) {
  const Ref<SceneObject> anchors[] = {nullptr, Center, FX_Hit, FX_Bottom, FX_Head};
  const auto at = static_cast<size_t>(row->CharacterDummyPos);
  const Ref<SceneObject> anchor = at < std::size(anchors) ? anchors[at] : nullptr;
  if (!anchor || DicApplyBuffEffect[row->ID]) return;
  const Ref<EffectUnit> effect = ObjectPoolManager::Instance().GetBuffEffectObj(row).As<EffectUnit>();
  if (!effect) return;
  effect->NonDuration = true;
  effect->object().SetParent(*anchor);
  effect->object().position = effect->object().rotation = Vector3();
  DicApplyBuffEffect[row->ID] = effect;
}

void BattleFigure::ReturnBuffEffect(int iBuffID) {
  const auto shown = DicApplyBuffEffect.find(iBuffID);
  if (shown == DicApplyBuffEffect.end()) return;
  const Ref<EffectUnit> effect = shown->second;
  DicApplyBuffEffect.erase(shown);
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
  if (SummonEffectName.empty()) return LoadSummonEffect();
  ObjectPoolManager::Instance().ShowEffect(SummonEffectName, WorldPosition(object()));
}
