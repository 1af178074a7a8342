#include "battle_view/platform_character.h"

#include "battle/object_pool_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/particle_movement.h"
#include "battle_view/soul_stone_object.h"
#include "core/prefab_const_data.h"
#include "core/sound_manager.h"
#include "engine/clamped_int.h"
#include "net/network_manager.h"

RECORD(AvatarEffectDummyInfo, EffectDummyType, EffectDummyTransform)
RECORD(AvatarSkillHitEffectInfo, HitEffectDummyType, HitEffectPrefabName)
COMPONENT(PlatformCharacter, Component) {
  FIELDS(AvatarID, SkillHitEffectInfos, EffectDummyList)
  OPTIONAL(PlatformCharacterAnimator)
  CALLS(OnFinishSkill, OnSkillHitEffect, OnPlaySound, OnAvatarEffect, OnSoulPointGive)
}
COMPONENT(PlatformObject, Component) {}

using engine::SetWorldPosition, engine::WorldPosition;

// The animator's trigger for each animation. ChangePlatformCharacterAnimation sets the trigger of the new animation,
// and resets all others. CHARGE03 belongs to no animation of the enum, so it is only reset.
static constexpr std::pair<PlatformCharacterAnimation, const char*> Triggers[] = {
    {PlatformCharacterAnimation::Idle, "IDLE"}, {PlatformCharacterAnimation::Skill, "SKILL"},
    {PlatformCharacterAnimation::Hit, "HIT"}, {PlatformCharacterAnimation::HitDown, "DOWN"},
    {PlatformCharacterAnimation::NormalWin, "NORMAL_WIN"}, {PlatformCharacterAnimation::NormalLose, "NORMAL_LOSE"},
    {PlatformCharacterAnimation::SoulGive, "CHARGE02"}, {PlatformCharacterAnimation::SoulTake, "CHARGE"},
    {PlatformCharacterAnimation::None, "CHARGE03"}};

void PlatformCharacter::ChangePlatformCharacterAnimation(PlatformCharacterAnimation animation) {
  if (animation == PlatformCharacterAnimation::None || !PlatformCharacterAnimator) return;
  // The SoulGive animation sends soul points to the partner. If another animation interrupts it, they are sent now.
  if (SoulValue > 0 && animation != PlatformCharacterAnimation::SoulGive) OnSoulPointGive();
  for (const auto& [kind, trigger] : Triggers) {
    if (kind == animation) {
      PlatformCharacterAnimator->SetTrigger(trigger);
    } else {
      PlatformCharacterAnimator->ResetTrigger(trigger);
    }
  }
}

void PlatformCharacter::PlayPlatformCharacterAnimation(const std::string& param_name) {
  if (PlatformCharacterAnimator && !param_name.empty()) PlatformCharacterAnimator->SetTrigger(param_name);
}

List<Animator::Parameter> PlatformCharacter::GetPlatformCharacterAnimationControllerParams() const {
  return PlatformCharacterAnimator ? PlatformCharacterAnimator->parameters() : List<Animator::Parameter>();
}

void PlatformCharacter::PlayAvatarCharacterSkill(Action<> skill_hit_callback, Action<> skill_hit_effect_callback) {
  SkillHitEventCallback = std::move(skill_hit_callback);
  SkillHitEffectEventCallback = std::move(skill_hit_effect_callback);
  ChangePlatformCharacterAnimation(PlatformCharacterAnimation::Skill);
}

Ref<SceneObject> PlatformCharacter::GetAvatarEffectDummyTransform(AvatarEffectDummy type) const {
  const auto found = std::ranges::find(EffectDummyList, type, &AvatarEffectDummyInfo::EffectDummyType);
  return found == EffectDummyList.end() ? nullptr : found->EffectDummyTransform;
}

// ---- lists of functions that animations should call; nothing reads these lists at present ----

void AvatarEventInfo::AddAnimationEventInfo(const std::string& clip_name, const std::string& function_name, float time,
    const std::string& text, int number, float value) {
  List<EventInfo>* events = AnimationEventInfos.Find(clip_name);
  if (!events) events = &AnimationEventInfos.emplace_back(clip_name, List<EventInfo>()).second;
  events->push_back({function_name, time, text, number, value});
}

void PlatformCharacter::AddAnimationEventInfo(const std::string& clip_name, const std::string& function_name,
    float time, const std::string& text, int number, float value) {
  if (!clip_name.empty() && !function_name.empty())
    PlatformCharacterEventInfo.AddAnimationEventInfo(clip_name, function_name, time, text, number, value);
}

// ---- effects ----

void PlatformCharacter::PreloadAvatarEffects() {
  const Ref<SceneObject> bottom = GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Bottom);
  if (!FullSoulChargeEffect && bottom) {
    const std::string& name = IsEnemyPlatformCharacter ? Battle().EnemyAvatarFullSoulChargeEffectName
                                                       : Battle().MyAvatarFullSoulChargeEffectName;
    FullSoulChargeEffect = PrefabConstData::Make(name, *bottom);
  }
  if (FullSoulChargeEffect) FullSoulChargeEffect->SetActive(false);

  const auto add_pool = [](const std::string& name) {
    if (!name.empty() && PrefabConstData::IsExistPrefabInfo(name))
      ObjectPoolManager::Instance().AddEffectPool(PrefabConstData::GetPrefab(name), true);
  };
  for (const AvatarSkillHitEffectInfo& hit : SkillHitEffectInfos) add_pool(hit.HitEffectPrefabName);
  if (!PlatformCharacterAnimator) return;
  for (const auto& [_, animation] : PlatformCharacterAnimator->animations)
    for (const engine::AnimationEvent& event : animation.events)
      if (event.name == "OnAvatarEffect") add_pool(event.text);
}

void PlatformCharacter::ShowAvatarSoulChargeEffect(bool is_mine) {
  if (!SoulChargeEffect) {
    const Ref<SceneObject> bottom = GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Bottom);
    const Ref<ManagedPrefab> effect = ObjectPoolManager::Instance().GetEffectObj(
        is_mine ? Battle().MyAvatarSoulChargeEffectName : Battle().EnemyAvatarSoulChargeEffectName);
    if (!effect) return;
    SoulChargeEffect = &effect->object();
    if (bottom) SetWorldPosition(*SoulChargeEffect, WorldPosition(*bottom));
  }
  SoulChargeEffect->SetActive(false);  // so that the effect starts again
  SoulChargeEffect->SetActive(true);
}

void PlatformCharacter::ShowAvatarFullSoulChargeEffect(bool is_shown) {
  if (FullSoulChargeEffect) FullSoulChargeEffect->SetActive(is_shown);
}

// ---- called by events of the animations ----

void PlatformCharacter::OnFinishSkill() { std::exchange(SkillHitEventCallback, nullptr)(); }
void PlatformCharacter::OnSkillHitEffect() { std::exchange(SkillHitEffectEventCallback, nullptr)(); }
void PlatformCharacter::OnPlaySound(int sound_id) { Sounds().PlaySound(sound_id); }

void PlatformCharacter::OnAvatarEffect(const engine::CallArgument& event) {
  if (event.text.empty()) return;
  const Ref<SceneObject> anchor = GetAvatarEffectDummyTransform(static_cast<AvatarEffectDummy>(event.number));
  const Ref<ManagedPrefab> effect = anchor ? ObjectPoolManager::Instance().GetEffectObj(event.text, true) : nullptr;
  if (!effect) return;
  SceneObject& effect_object = effect->object();
  if (event.value == 1) {  // 1: the effect moves with the anchor
    effect_object.SetParent(*anchor, true);
    // SetParent has changed `scale` so that the effect keeps its size in the world. But the effect must be scaled with
    // the anchor, so `scale` gets its old value back. This value is still the effect's scale in the world.
    effect_object.scale = engine::WorldPlacement(effect_object).scale;
    effect_object.position = effect_object.rotation = Vector3();
    return;
  }
  SetWorldPosition(effect_object, WorldPosition(*anchor));
  effect_object.rotation = Vector3{0, IsEnemyPlatformCharacter ? -90.f : 90.f, 0};
}

// ---- soul points for the partner ----

void PlatformCharacter::SetSoulGiveInfo(int from_uaid, int soul_give_value,
    Ref<SoulStoneObject> destination_soul_stone_object, const std::string& soul_give_effect_prefab_name) {
  if (soul_give_value <= 0 || !destination_soul_stone_object || soul_give_effect_prefab_name.empty()) return;
  FromUserUAID = from_uaid;
  SoulValue =
      ClampedSum(SoulValue, soul_give_value);  // the player may give points again before the first ones are sent
  SoulGiveDestObject = destination_soul_stone_object;
  SoulGiveEffectName = soul_give_effect_prefab_name;
}

void PlatformCharacter::OnSoulPointGive() {
  const Ref<SceneObject> from = GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Hit);
  const Ref<SceneObject> to =
      SoulGiveDestObject ? SoulGiveDestObject->GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Hit) : nullptr;
  const Ref<ManagedPrefab> souls = from ? ObjectPoolManager::Instance().GetEffectObj(SoulGiveEffectName) : nullptr;
  const int gift = std::exchange(SoulValue, 0);
  if (!souls) return;
  SetWorldPosition(souls->object(), WorldPosition(*from));
  souls->object().scale = Vector3{1, 1, 1};
  const Ref<Effects::ParticleMovement> flight = souls->object().GetInChildren<Effects::ParticleMovement>();
  if (flight && to)
    flight->InitAttractorMove(to, /*is_auto_kill=*/false, /*is_arrive_kill=*/false, nullptr,
        {this, [this, gift] { DeliverSoulPoints(gift); }});
}

// Shows that the gift has arrived, and adds its points to the soul points that the screen shows for the receiver.
void PlatformCharacter::DeliverSoulPoints(int gift) {
  SoulGiveDestObject->PlayPlatformCharacterSoulTake();
  const bool is_for_me = FromUserUAID != Network().AccountUID;
  if (is_for_me) Battle().ShowRecvSoulPointEffect();
  // At the end of a round, BattleManager displays all points at once. If this has already happened,
  // UndisplayedSoulPoint() is 0, and the gift is not added a second time.
  if (const auto user = is_for_me ? Battle().GetMyBattleUserInfo() : Battle().GetAnotherBattleUserInfo())
    Battle().AddBattleUserSoulPoint(user->UAID, std::min(gift, user->UndisplayedSoulPoint()), true);
}
