// What is only seen of a unit: its shots, hits and numbers.
#include "battle/battle_character.h"
#include "battle/fight_record.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/bullet.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud_text.h"
#include "engine/camera.h"
#include "engine/figure.h"
#include "engine/motion.h"
#include "tables/character_tables.h"

using namespace NetworkVeltrane;

// ---- shots ----

static bool Shoots(const BattleCharacter& unit) {
  return unit.Live && !unit.onStun && unit.Target && unit.Target->Live;
}

static void TellShot(
    const BattleCharacter& unit, E_PROJECTTILETYPE type, int skill, int start, int target, bool special, float speed) {
  Tell<S2C_Battle_Zone_Shot_ProjectTile>(
      static_cast<int>(type), skill, unit.CharacterID, start, target, unit.CurrentGridIndex, special, speed);
}

static void Launch(const std::string& name, const SceneObject& from, const engine::Quaternion& turn,
    const Ref<BattleCharacter>& target, float speed, float time) {
  const Ref<ManagedPrefab> shot = ObjectPoolManager::Instance().GetEffectObj(name);
  const Ref<Bullet> bullet = shot ? shot->object().Get<Bullet>() : nullptr;
  if (!bullet) return;
  SetWorldPosition(bullet->object(), WorldPosition(from));
  engine::SetWorldTurn(bullet->object(), turn);
  bullet->Speed = speed, bullet->Target = target;
  bullet->SetFire(std::max(time, 0.f));
}

void BattleCharacter::Fire(EFFECT_ACTIVE_TYPE type, const Ref<SceneObject>& muzzle, float speed, float time) {
  const SceneObject& from = muzzle ? *muzzle : object();
  if (const auto name = DicActiveName.find(type); name != DicActiveName.end())
    Launch(name->second, from, engine::WorldTurn(from), Target, speed, time);
}

void BattleCharacter::ShotProjecttile(float fSpeed, float time) {
  if (!Shoots(*this)) return;
  TellShot(*this, E_PROJECTTILETYPE::Damage, 0, CharacterID, Target->CharacterID, false, fSpeed);
  if (AttackSelectParameter && !CharacterAnimator->GetBool("ATTACK_FIRST"))
    Fire(EFFECT_ACTIVE_TYPE::Bullet_2, Bullet_2_Transform, fSpeed, time);
  else
    Fire(EFFECT_ACTIVE_TYPE::Bullet_1, Bullet_1_Transform, fSpeed, time);
}

void BattleCharacter::ShotSpecialProjecttile(float fSpeed, float time) {
  if (!Shoots(*this)) return;
  TellShot(*this, E_PROJECTTILETYPE::Damage, 0, CharacterID, Target->CharacterID, true, fSpeed);
  Fire(EFFECT_ACTIVE_TYPE::SpecialBullet, SpecialBullet_Transform, fSpeed, time);
}

void BattleCharacter::ShotSkillProjecttile(float fSpeed, float fTime) {
  if (!Shoots(*this)) return;
  const SkillInfo& skill = m_pkBattleAIProcess.m_BattleSkill;
  TellShot(*this, skill.m_eSkillProjectTileType, skill.m_iSkillID, CharacterID, Target->CharacterID, false, fSpeed);
  Fire(EFFECT_ACTIVE_TYPE::SkillBullet, SkillBullet_Transform, fSpeed, fTime);
}

void BattleCharacter::ShotChainLightingProjectTile(int StartCharacterID, int EndCharacterID, float fSpeed, float time) {
  const Fight& fight = Fight::Instance();
  const Ref<BattleCharacter> start = fight.GetCharacter(StartCharacterID), end = fight.GetCharacter(EndCharacterID);
  if (!Live || onStun || !start || !start->Live || !end || !end->Live) return;
  TellShot(*this, E_PROJECTTILETYPE::Chain, 0, StartCharacterID, EndCharacterID, false, fSpeed);
  if (!start->FX_Hit || !end->FX_Hit) return;
  const Vector3 way = WorldPosition(*end->FX_Hit) - WorldPosition(*start->FX_Hit);
  Launch(Battle().ChainLightningProjectTileEffectName, *start->FX_Hit, engine::Quaternion::Looking(way), end, fSpeed,
      time);
}

// ---- hits and numbers ----

// Shows an effect of who hit it.
void BattleCharacter::ShowHit(
    const BattleCharacter& from, EFFECT_ACTIVE_TYPE type, CH_EFFECT_TYPE otherwise, DAMAGE_EFFECT_POS at) {
  const auto named = from.DicActiveName.find(type);
  const auto common = from.DicEffectName.find(otherwise);
  if (named == from.DicActiveName.end() && common == from.DicEffectName.end()) return;
  const std::string& name = named != from.DicActiveName.end() ? named->second : common->second;
  SetDamageEffectTransform(at, ObjectPoolManager::Instance().GetEffectObj(name), const_cast<BattleCharacter*>(&from));
}

void BattleCharacter::SetDamageEffectTransform(
    DAMAGE_EFFECT_POS type, Ref<ManagedPrefab> obj, Ref<BattleCharacter> attacker) const {
  if (!obj) return;
  using enum DAMAGE_EFFECT_POS;
  const Ref<SceneObject>& anchor = type == FX_Bottom || type == FX_Bottom_LOOKAT_ATTACKER_FOWARD
                                       ? BattleCharacter::FX_Bottom
                                       : BattleCharacter::FX_Hit;
  if (const Ref<SceneObject> place = anchor ? anchor : Center) SetWorldPosition(obj->object(), WorldPosition(*place));
  if (attacker && (type == FX_HIT_LOOKAT_ATTACKER_FOWARD || type == FX_Bottom_LOOKAT_ATTACKER_FOWARD))
    engine::SetWorldTurn(obj->object(), engine::WorldTurn(attacker->object()));
}

void BattleCharacter::Print(const std::string& text, HUDTextStyle style, float scale) const {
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

// ---- its figure ----

void BattleCharacter::FlashEffect() {
  constexpr float Brightest = 0.7f, Duration = 1 / 3.f;  // any brighter and nobody sees who it is
  if (!renderer) return;
  if (flash_) flash_->Kill();
  renderer->flash = Brightest;
  flash_ = &Motion::To(*renderer, &Figure::flash, 0, Duration).Eased(Ease::Linear);
}

void BattleCharacter::ResetFlashEffect() {
  if (flash_) flash_->Kill();
  if (renderer) renderer->flash = 0;
}

// It takes shape.
void BattleCharacter::AppearanceEffect() {
  if (!renderer) return;
  if (appearance_) appearance_->Kill();
  renderer->dissolved = 1;
  appearance_ = &Motion::To(*renderer, &Figure::dissolved, 0, 2).Eased(Ease::Linear);
}

void BattleCharacter::LoadSummonEffect() {
  const auto name = DicEffectName.find(CH_EFFECT_TYPE::Summons);
  if (name == DicEffectName.end()) return;
  if (const auto effect = ObjectPoolManager::Instance().GetEffectObj(name->second))
    SetWorldPosition(effect->object(), WorldPosition(object()));
}
