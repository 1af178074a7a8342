// Its figure, its entry into a battle, and its ways from cell to cell.
#include "battle/battle_character.h"

#include "battle/fight.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "engine/audio.h"
#include "engine/figure.h"
#include "tables/character_tables.h"

RECORD(CharacterEffect, effectType, obj)
RECORD(CharacterEffectData, effectActiveType, damageEffectPos, parentObjName, prefabPath, dummyPath)
RECORD(CharacterAnimationEffect, animationClipName, effectType, EffectList)
COMPONENT(BattleCharacter, ManagedPrefab) {
  FIELDS(CharacterEffects, CharacterAnimationEffects, SummonEffectPath, SummonEffectName, DeathEffect_EffectPath)
  FIELDS(DeathEffect_Name, DeathEffect_Enemy_EffectPath, DeathEffect_Enemy_Name)
  OPTIONAL(EffectDummyTransform, CharacterAnimator, renderer, Shadow, Stand, HUD_Transform, Center, FX_Hit, FX_Bottom)
  OPTIONAL(FX_Head, FX_Area_01, FX_Area_02, FX_Area_03, FX_Area_04)
}

// ---- its figure ----

// Of several effects for one purpose the first counts.
void BattleCharacter::OnCreated() {
  for (const CharacterEffect& effect : CharacterEffects)
    if (!effect.obj.empty()) DicEffectName.emplace(effect.effectType, effect.obj.substr(effect.obj.rfind('/') + 1));
  for (const CharacterAnimationEffect& animation : CharacterAnimationEffects)
    for (const CharacterEffectData& effect : animation.EffectList) Register(effect);
  AttackSelectParameter = CharacterAnimator && std::ranges::count(CharacterAnimator->parameters(), "ATTACK_FIRST",
                                                   &Animator::Parameter::name);
}

void BattleCharacter::Register(const CharacterEffectData& effect) {
  using enum EFFECT_ACTIVE_TYPE;
  const EFFECT_ACTIVE_TYPE type = effect.effectActiveType;
  if (type == None || type == Sound || !DicActiveName.emplace(type, effect.parentObjName).second) return;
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

void BattleCharacter::PreLoad() {
  const auto pool = [](const std::string& path) {
    if (!path.empty())
      ObjectPoolManager::Instance().AddEffectPool(
          ResourceManager::Instance().LoadAsset(path, engine::AssetKind::Template), true);
  };
  for (const CharacterEffect& effect : CharacterEffects) pool(effect.obj);
  for (const CharacterAnimationEffect& animation : CharacterAnimationEffects)
    for (const CharacterEffectData& effect : animation.EffectList) pool(effect.prefabPath);
  pool(SummonEffectPath), pool(DeathEffect_EffectPath), pool(DeathEffect_Enemy_EffectPath);
}

// Its next battle finds it as new.
void BattleCharacter::OnHidden() {
  ResetFlashEffect();
  if (renderer) renderer->dissolved = 0;
}

Ref<SceneObject> BattleCharacter::GetParticleTargetPos(PARTICLE_TARGET_POS TargetPos) const {
  const Ref<SceneObject> all[] = {nullptr, FX_Area_01, FX_Area_02, FX_Area_03, FX_Area_04};
  const auto index = static_cast<size_t>(TargetPos);
  return index < std::size(all) ? all[index] : nullptr;
}

// ---- entering a battle ----

void BattleCharacter::InitializeBattleData() {
  static constexpr const char* Sides[] = {"", "Enemy", "Alience", "Mine"};
  StopCellSkillEffect();
  InitBattleData = true;
  if (Stand)
    for (SceneObject* side : Stand->children())
      side->SetActive(side->name == Sides[static_cast<size_t>(BattleAllianceType)]);
  const Ref<SceneObject> bars = GameManager::Instance().HUD_root;
  if (!bars) return;  // nobody looks on
  CharacterHUD = PrefabConstData::GetPrefab("HUD")->AsTemplate().Instantiate(*bars).Get<HUD>();
  audio = object().GetInChildren<engine::AudioSource>();
  CharacterHUD->Target = HUD_Transform;
  CharacterHUD->HP_Type(BattleAllianceType);
  CharacterHUD->SetStar(StarCount);
  CharacterHUD->ShowCharacterIDText(false, CharacterID);
  RefreshCharacterHP(HP, MaxHP, ShieldHP, true);
  ShowSP();
}

List<int> BattleCharacter::SetApplySupportCard() {
  List<int> given;
  const auto give = [&](const List<int>& buffs) {
    for (const int id : buffs)
      if (const auto buff = TBL::BUFFDATA_TABLE::FindById(id))
        TakeBuff(id, buff->ApplyValue, true), given.push_back(id);
  };
  for (const CardInfo& card : List<CardInfo>(SupportCards)) {
    if (card.m_eCardType != E_CARDTYPE::Support) continue;
    if (const auto grade = TBL::SUPPORTGRADEDATA_TABLE::FindById(card.GradeDataID())) {
      give(grade->BuffList);
      AddBuffIconHUD(grade->ImagePathHUD);
    }
    const auto level = card.m_iCardLevel > 1 ? TBL::SUPPORTLEVELDATA_TABLE::FindById(card.LevelDataID()) : nullptr;
    if (level) give(level->BuffList);
  }
  return given;
}

void BattleCharacter::SetShadow(bool on) {
  if (Shadow) Shadow->SetActive(on);
}

void BattleCharacter::SetActivePVEAIProcess(bool bActive, int iTableID, int iGrade, int iLevel, float AttackDamagePer) {
  ChangeCharacterState(CharacterState::IDLE);
  m_pkBattleAIProcess.SetActiveProcess(bActive, bActive ? this : nullptr, iTableID, iGrade, iLevel, AttackDamagePer);
}

// ---- from cell to cell ----

void BattleCharacter::OnFrame() {
  if (InitBattleData) ProcessCharacterStateUpdate(engine::Clock::delta);
}

void BattleCharacter::ProcessCharacterStateUpdate(float DeltaTime) {
  if (IsCurrentDash()) return ProcessCharacterDashAction(DeltaTime);
  if (CharacterPushEndInfo.IsCurrentPushEnd) return ProcessPushEnd(DeltaTime);
  if (State != CharacterState::FOLLOW) return;
  if (Fight::IsMaze() && CheckApplyBuff(E_BUFFTYPE::Restriction)) return StopWalking();
  if (FindMovePosition) Walk(DeltaTime);
}

// Each clears only its own marks: somebody else may stand there already.
void BattleCharacter::StandOn(int cell) {
  GridManager& grid = GridManager::Instance();
  if (grid.GetLocatedCharacterID(CurrentGridIndex) == CharacterID)
    grid.SetLocatedCharacterIDByIndex(CurrentGridIndex, 0);
  CurrentGridIndex = cell;
  grid.SetLocatedCharacterIDByIndex(cell, CharacterID);
}

// A cell that stays reserved blocks the others for good.
void BattleCharacter::GiveGoalBack() {
  if (!FindMovePosition || !Fight::Instance().IsJudge()) return;
  GridManager& grid = GridManager::Instance();
  const int goal = grid.GetGridIndex(MovingPosition);
  if (goal != -1 && grid.MapTileNodes[goal].iMoveReservationCharacterID == CharacterID)
    grid.SetMoveReservationCharacterID(goal, 0);
}

void BattleCharacter::StopWalking() {
  m_pkBattleAIProcess.m_TargetCharacter = nullptr;
  ResetMovingPathInfo();
  SetWait(CurrentGridIndex);
  StandOn(CurrentGridIndex);
}

void BattleCharacter::Walk(float elapsed) {
  constexpr float Near = 0.2f;
  const Vector3 way = MovingPosition - WorldPosition(object());
  if (engine::Length(way) <= Near) return Arrive();
  const float speed = GetCharacterStatValue(CharacterStat::MoveSpeed);
  const float step = speed <= 1 ? speed : speed <= 3 ? 0.6f : speed <= 4 ? 0.5f : 0.4f;  // seconds a cell
  if (step <= 0) return;
  if (Fight::IsMaze()) {
    // A diagonal step passes a corner, where rounding may name a neighbour that is somebody else's.
    const GridManager& grid = GridManager::Instance();
    const int here = grid.GetGridIndex(WorldPosition(object()));
    if (here != -1 && here != CurrentGridIndex && here == grid.GetGridIndex(MovingPosition)) StandOn(here);
  }
  const float further = std::min(MovingDistance * elapsed / step, engine::Length(way));  // not past it in a long frame
  SetWorldPosition(object(), MovingPosition - way + engine::Normal(way) * further);
}

void BattleCharacter::Arrive() {
  if (turning_) turning_->Stop();
  engine::LookAt(object(), MovingPosition);
  SetWorldPosition(object(), MovingPosition);
  if (Fight::Instance().IsJudge()) {
    GiveGoalBack();
    StandOn(GridManager::Instance().GetGridIndex(MovingPosition));
  }
  FindMovePosition = false, MovingDistance = 0;
  if (Fight::Instance().IsJudge()) m_pkBattleAIProcess.ProcessNextAction(engine::Clock::delta, !MovingPathList.empty());
}
