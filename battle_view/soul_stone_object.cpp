#include "battle_view/soul_stone_object.h"

#include "app/veltrane_app.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "core/sound_manager.h"
#include "engine/device.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "tables/avatar_tables.h"
#include "tables/mode_tables.h"
#include "ui/tooltip_manager.h"
#include "ui/ui_manager.h"

COMPONENT(SoulStoneObject, Component) {
  FIELDS(SoulStoneType, SoulGems, IsPlatformCharacter)
  OPTIONAL(SoulStoneAnimator)
  CALLS(OnFinishCharge, OnFinishSkill)
}
COMPONENT(SoulStoneInfoIcon, Icon) {
  FIELDS(btnImage)
  CALLS(OnClick)
}
COMPONENT(SoulStoneInfoTooltip, Tooltip) { FIELDS(rectTransform, BG) }

using engine::WorldPosition;

static constexpr int ChargedSound = 100044;
static const std::string PlatformName = "Platform", BossLeavesEffect = "Summon_Monster_03";

void CompleteSoulGems(List<Ref<SceneObject>>& gems) {
  const int max_charges = VeltraneApp::Instance().GetGameConstantDataIntValue("SoulCharging_Max");
  const SceneObject* const first_holder = gems.empty() ? nullptr : gems[0]->parent();
  while (first_holder && std::ssize(gems) < max_charges) {
    const SceneObject& new_holder = engine::Instantiate(*first_holder, *first_holder->parent());
    gems.push_back(new_holder.Find(gems[0]->name));
  }
}

// ---- the avatar or the boss ----

void SoulStoneObject::OnStart() {
  const bool is_enemy = SoulStoneType == SoulStone::Enemy;
  // In the tutorial, the opponent has the same avatar as the player.
  const int avatar = is_enemy && !BattleManager::IsTutorial() ? Battle().UserAvatarID : Battle().MyAvatarID;
  if (is_enemy)
    Battle().EnemySoulStoneObject = this;
  else
    Battle().SetMySoulStoneObject(this);
  if (UI().IsSimulateMode && avatar < 1) {
    SetObjectActive(false);
    return;
  }
  CompleteSoulGems(SoulGems);
  RefreshSoulCharge(0);
  IsEnemyInfo = is_enemy;
  if (is_enemy && BattleManager::IsMaze() && !BattleManager::IsTutorial() && !UI().IsSimulateMode)
    PlaceBoss();
  else
    InitializePlatformCharacter(PlatformName, TBL::AVATARINFODATA_TABLE::FindById(avatar), IsEnemyInfo);
  PlayAvatarAnimation(PlatformCharacterAnimation::Idle);
  ChangeAnimation(SoulStoneAnimation::Idle);
}

// Puts the maze's boss on the platform, where the boss stands until it fights in the last round. Also shows its name
// and health on the screen. The health depends on the boss's grade and level, which are in the data of the last round.
void SoulStoneObject::PlaceBoss() {
  const auto maze = TBL::MAZEMAPDATA_TABLE::FindById(Network().BattleMapID);
  if (!maze || maze->MazeBossID <= 0) return;
  IsPlatformCharacter = false;
  InitializePlatformMonster(PlatformName, engine::Format("Maze_{0}", maze->MazeBossID));
  const Ref<BattleUI> screen = Battle().battleUI;
  const auto round =
      maze->RoundDataID.empty() ? nullptr : TBL::BATTLEROUNDDATA_TABLE::FindById(maze->RoundDataID.back());
  if (!round || !screen) return;
  for (size_t i = 0; i < round->Monster_ID.size(); ++i)
    if (round->Monster_ID[i] == maze->MazeBossID)
      screen->InitializeBossInfo(maze->MazeBossID, round->Grade[i], round->Level[i]);
}

void SoulStoneObject::MakePlatform(const std::string& name) {
  PlatformObject = PrefabConstData::Make(name, *object().parent());
  if (!PlatformObject) return;
  engine::SetWorldPosition(*PlatformObject, WorldPosition(object()));
  PlatformObject->scale = Vector3{1, 1, 1};
  const Ref anchor = PlatformObject->Find("CharacterPosition");
  PlatformCharacterPosition = WorldPosition(anchor ? *anchor : object());
}

void SoulStoneObject::PutOnPlatform(Ref<SceneObject> figure, bool is_enemy) {
  PlatformCharacter = figure;
  if (!figure) return;
  engine::SetWorldPosition(*figure, PlatformCharacterPosition);
  figure->scale = Vector3{1, 1, 1};
  figure->rotation = Vector3{0, is_enemy ? -90.f : 90.f, 0};
  PlatformCharacterComponent = figure->Get<::PlatformCharacter>();
  if (!PlatformCharacterComponent) return;
  PlatformCharacterComponent->IsEnemyPlatformCharacter = is_enemy;
  PlatformCharacterComponent->PreloadAvatarEffects();
}

void SoulStoneObject::InitializePlatformCharacter(
    const std::string& platform_object_name, const Shared<const TBL::AVATARINFODATA>& avatar_data, bool is_enemy_info) {
  if (!avatar_data || platform_object_name.empty()) return;
  MakePlatform(platform_object_name);
  if (const std::string& path = avatar_data->AVTPlatformPrefab; !path.empty())
    PutOnPlatform(ResourceManager::Instance().InstantiatePrefab(path, object().parent()), is_enemy_info);
  if (IsMaze(Network().BattleZoneType) || IsDuel(Network().BattleZoneType))
    Battle().PreLoadAvatarCutScenePrefab(avatar_data->AVTCardID, !is_enemy_info);
}

void SoulStoneObject::InitializePlatformMonster(
    const std::string& platform_object_name, const std::string& platform_character_object_name) {
  if (platform_object_name.empty() || platform_character_object_name.empty()) return;
  MakePlatform(platform_object_name);
  PutOnPlatform(PrefabConstData::Make(platform_character_object_name, *object().parent()), true);
  if (PlatformCharacter && !PlatformCharacterComponent)
    PlatformBattleCharacterComponent = PlatformCharacter->Get<BattleFigure>();
}

// ---- soul charges ----

// Shows a gem for each charge. When all gems are charged, an effect on the avatar replaces them.
void SoulStoneObject::RefreshSoulCharge(int count) {
  const int gem_count = static_cast<int>(SoulGems.size());
  if (gem_count == 0 || count > gem_count) return;
  for (int i = 0; i < gem_count; ++i) SoulGems[i]->SetActive(i < count && count < gem_count);
  if (PlatformCharacterComponent) PlatformCharacterComponent->ShowAvatarFullSoulChargeEffect(count == gem_count);
}

void SoulStoneObject::UpdateSoulStoneCharge(int charge_count) {
  const int old_count = std::exchange(CurrentChargeCount, charge_count);
  if (charge_count < old_count) RefreshSoulCharge(charge_count);
  if (charge_count > old_count) {
    // An event of the stone's Charge animation calls OnFinishCharge, which shows the new gem.
    ChangeAnimation(SoulStoneAnimation::Charge);
    PlayAvatarAnimation(PlatformCharacterAnimation::SoulTake);
  }
}

void SoulStoneObject::OnFinishCharge() {
  if (PlatformCharacterComponent) PlatformCharacterComponent->ShowAvatarSoulChargeEffect(!IsEnemyInfo);
  PlayChargeAnimation = false;
  RefreshSoulCharge(CurrentChargeCount);
  Sounds().PlaySound(ChargedSound);
}

void SoulStoneObject::PlaySoulStonSkill(
    int charges_left, Action<> skill_hit_callback, Action<> skill_hit_effect_callback) {
  if (CurrentChargeCount <= 0) return;
  CurrentChargeCount = charges_left;
  RefreshSoulCharge(charges_left);
  if (PlatformCharacterComponent)
    PlatformCharacterComponent->PlayAvatarCharacterSkill(
        std::move(skill_hit_callback), std::move(skill_hit_effect_callback));
}

void SoulStoneObject::OnFinishSkill() {
  RefreshSoulCharge(CurrentChargeCount);
  std::exchange(SkillEventCallback, nullptr)();
}

void SoulStoneObject::ChangeAnimation(SoulStoneAnimation animation) {
  constexpr std::pair<SoulStoneAnimation, const char*> Triggers[] = {
      {SoulStoneAnimation::Idle, "IDLE"}, {SoulStoneAnimation::Charge, "CHARGE"}, {SoulStoneAnimation::Skill, "SKILL"}};
  if (animation == SoulStoneAnimation::None || !SoulStoneAnimator) return;
  for (const auto& [kind, trigger] : Triggers) {
    if (kind == animation) {
      SoulStoneAnimator->SetTrigger(trigger);
    } else {
      SoulStoneAnimator->ResetTrigger(trigger);
    }
  }
  if (animation == SoulStoneAnimation::Charge) PlayChargeAnimation = true;
}

// ---- animations and effects of the avatar or boss ----

void SoulStoneObject::PlayAvatarAnimation(PlatformCharacterAnimation animation) {
  if (PlatformCharacterComponent) PlatformCharacterComponent->ChangePlatformCharacterAnimation(animation);
}

void SoulStoneObject::PlayHit(PlatformCharacterAnimation animation) {
  PlayAvatarAnimation(animation);
  // Bosses have no animation for HitDown, so they always play Hit.
  if (!PlatformCharacterComponent && !IsPlatformCharacter && PlatformBattleCharacterComponent)
    PlatformBattleCharacterComponent->ChangePlatformBossMonsterAnimation(PlatformCharacterAnimation::Hit);
}

void SoulStoneObject::PlayPlatformCharacterRoundResult(bool is_win, bool) {
  PlayAvatarAnimation(is_win ? PlatformCharacterAnimation::NormalWin : PlatformCharacterAnimation::NormalLose);
}

void SoulStoneObject::PlayPlatformCharacterSoulGive(int from_uaid, int soul_value,
    Ref<SoulStoneObject> end_soul_stone_object, const std::string& soul_give_effect_prefab_name) {
  if (!PlatformCharacterComponent || soul_value <= 0 || !end_soul_stone_object || soul_give_effect_prefab_name.empty())
    return;
  PlatformCharacterComponent->SetSoulGiveInfo(
      from_uaid, soul_value, end_soul_stone_object, soul_give_effect_prefab_name);
  PlayAvatarAnimation(PlatformCharacterAnimation::SoulGive);
}

List<AvatarSkillHitEffectInfo> SoulStoneObject::GetPlatformCharacterSkillHitEffectInfos() const {
  return PlatformCharacterComponent ? PlatformCharacterComponent->SkillHitEffectInfos
                                    : List<AvatarSkillHitEffectInfo>();
}

Ref<SceneObject> SoulStoneObject::GetAvatarEffectDummyTransform(AvatarEffectDummy place) const {
  if (PlatformCharacterComponent) return PlatformCharacterComponent->GetAvatarEffectDummyTransform(place);
  if (!PlatformBattleCharacterComponent) return nullptr;
  if (place == AvatarEffectDummy::FX_Hit) return PlatformBattleCharacterComponent->Center;
  return place == AvatarEffectDummy::FX_Bottom ? PlatformBattleCharacterComponent->FX_Bottom : nullptr;
}

void SoulStoneObject::ShowPlatformCharacterEffect(const std::string& name, AvatarEffectDummy place) {
  if (name.empty() || !PlatformCharacter) return;
  const Ref<ManagedPrefab> effect = ObjectPoolManager::Instance().GetEffectObj(name);
  if (!effect) return;
  if (const Ref<SceneObject> anchor = GetAvatarEffectDummyTransform(place))
    engine::SetWorldPosition(effect->object(), WorldPosition(*anchor));
  effect->object().rotation = Vector3{0, IsEnemyInfo ? -90.f : 90.f, 0};
}

void SoulStoneObject::SetInvisiblePlatformCharacter() {
  ShowPlatformCharacterEffect(BossLeavesEffect, AvatarEffectDummy::FX_Bottom);
  if (PlatformCharacter) PlatformCharacter->SetActive(false);
}

// ---- the icon and the tooltip that explain the soul stones ----

void SoulStoneInfoIcon::OnClick() {
  const Ref<SoulStoneInfoTooltip> tooltip =
      TooltipManager::Instance().GetSoulStoneInfoTooltip().As<SoulStoneInfoTooltip>();
  if (!tooltip) return;
  tooltip->icon = this;
  btnImage->touchable = false;
  tooltip->SetToolTip("", Vector3(), SpriteAlignment::BottomLeft);
}

void SoulStoneInfoTooltip::SetToolTip(const std::string&, Vector3, SpriteAlignment tooltip_pivot) {
  object().position = Vector3();
  rectTransform->sizeDelta = Vector2();
  const Ref canvas = object().GetInParent<Canvas>();
  BG->sizeDelta = canvas->ToLocal(object(), engine::Device::screen) - canvas->ToLocal(object(), {});
  tooltipPivot = tooltip_pivot;
  SetObjectActive(true);
}

void SoulStoneInfoTooltip::Deactive() {
  if (icon) icon->btnImage->touchable = true;
  SetObjectActive(false);
}
