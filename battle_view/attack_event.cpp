#include "battle_view/attack_event.h"

#include "battle/object_pool_manager.h"
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
#include "battle_view/battle_ui.h"
#include "battle_view/bullet.h"
#include "battle_view/effect_unit.h"
#include "battle_view/particle_movement.h"
#include "battle_view/soul_stone_object.h"
#include "core/coroutine_ex.h"
#include "core/sound_manager.h"
#include "engine/audio.h"
#include "net/network_manager.h"
#include "tables/battle_tables.h"
#include "tables/mode_tables.h"

COMPONENT(GunEffect, Component) { OPTIONAL(ProjectilePs, MuzzleFlashPs, SleevesPs) }
COMPONENT(AttackEvent, Component) {
  FIELDS(NormalAttack)
  OPTIONAL(gunEffect)
  CALLS(AttackGunEffect, AttackSound, Attack01Event, Attack02Event, OnEffect, OffEffect, Sound, PlayWorldEffect)
  CALLS(PlayLocalEffect, TargettingEffect, BulletEffect, SpecialBullet, AttackDamage, SpecialDamage, SkillDamage)
  CALLS(SkillHit, DeathEffect, Death)
}

void GunEffect::GunShot(Ref<SceneObject> target) {
  ProjectilePs->target = target;
  engine::LookAt(object(), WorldPosition(*target));
  ProjectilePs->Emit(1);
  MuzzleFlashPs->Play();
  SleevesPs->Emit(1);
}

void AttackEvent::OnCreated() {
  character = object().GetInParent<BattleFigure>();
  audioSource = object().Get<engine::AudioSource>();
}

// ---- attacks and skills ----

static Ref<ManagedPrefab> Effect(const std::string& name) { return ObjectPoolManager::Instance().GetEffectObj(name); }

static void Place(const Ref<ManagedPrefab>& effect, const Ref<SceneObject>& at) {
  if (at) SetWorldPosition(effect->object(), WorldPosition(*at));
}

Ref<SceneObject> AttackEvent::Anchor(const CallArgument& ev) const {
  const auto& anchors = character->EffectDummyTransform;
  return ev.number >= 0 && ev.number < std::ssize(anchors) ? anchors[ev.number] : nullptr;
}

void AttackEvent::AttackGunEffect() {
  if (character->Target && gunEffect) gunEffect->GunShot(&character->Target->object());
}

void AttackEvent::AttackSound() {
  if (!audioSource || NormalAttack.empty()) return;
  audioSource->clip = engine::FindAsset(NormalAttack, engine::AssetKind::Audio);
  audioSource->Play();
}

void AttackEvent::Sound(const CallArgument& ev) { Sounds().PlaySound(ev.number); }

void AttackEvent::PlayWorldEffect(const CallArgument& ev) {
  const Ref<ManagedPrefab> effect = Effect(ev.text);
  if (!effect) return;
  effect->SetActiveChecker(character, ev.value > 0);
  const Ref<SceneObject> anchor = Anchor(ev);
  if (!anchor) return Place(effect, character->FX_Hit);
  const engine::Placement place = engine::WorldPlacement(*anchor);
  engine::SetWorldPlacement(effect->object(), {place.position, place.rotation});
}

void AttackEvent::PlayLocalEffect(const CallArgument& ev) {
  const Ref<ManagedPrefab> effect = Effect(ev.text);
  if (!effect) return;
  effect->SetActiveChecker(character, ev.value > 0);
  const Ref<SceneObject> anchor = Anchor(ev);
  if (!anchor) return Place(effect, character->FX_Hit);
  effect->object().SetParent(*anchor);
  effect->object().position = effect->object().rotation = Vector3();
}

void AttackEvent::TargettingEffect(const CallArgument& ev) {
  const Ref<EffectUnit> effect = Effect(ev.text).As<EffectUnit>();
  if (!effect) return;
  effect->SetActiveChecker(character, ev.value > 0);
  const auto target = character->Target.As<BattleFigure>();
  if (!target) return effect->ReturnObj();
  if (ev.number == 0) effect->SetPosUpdate(target->FX_Hit);
  if (ev.number == 1) effect->SetPosUpdate(target->FX_Bottom);
}

void AttackEvent::BulletEffect(const CallArgument& ev) {
  const Ref<SceneObject> anchor = Anchor(ev);
  const Ref<Bullet> bullet = anchor ? Effect(ev.text).As<Bullet>() : nullptr;
  if (!bullet) return;
  Place(bullet, anchor);
  bullet->Target = character->Target.As<BattleFigure>();
  bullet->SetFire(0);
}

void AttackEvent::AttackDamage(const CallArgument& ev) {
  const Ref<ManagedPrefab> effect = Effect(ev.text);
  if (!effect) return;
  const auto target = character->Target.As<BattleFigure>();
  if (!target) return effect->ReturnObj();
  if (ev.number < 0 || ev.number > 3) return;
  Place(effect, ev.number % 2 ? target->FX_Bottom : target->FX_Hit);
  if (ev.number > 1) engine::SetWorldTurn(effect->object(), engine::WorldTurn(object()));
}

// ---- death ----

// Shows the soul points of a dead unit flying to a soul stone. `claims`: asks the server for them when they arrive.
static void FlySouls(const BattleCharacter& fallen, bool mine, bool claims) {
  constexpr int Flight = 100051;
  const Ref<BattleManager> battle = &Battle();
  const Ref<ManagedPrefab> souls = Effect(battle->SoulPointEffectName);
  if (!souls) return;
  SetWorldPosition(souls->object(), WorldPosition(fallen.object()));
  const Ref movement = souls->object().GetInChildren<Effects::ParticleMovement>();
  const Ref<SoulStoneObject> stone = mine ? battle->MySoulStoneObject : battle->EnemySoulStoneObject;
  const Ref<SceneObject> goal = stone ? stone->GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Hit) : nullptr;
  if (!movement || !goal) return;
  if (mine) Sounds().PlaySound(Flight);
  const int claimed = claims ? fallen.m_iDeadSoulPoint : 0;
  movement->InitAttractorMove(goal, false, false, nullptr, {battle, [battle, stone, claims, claimed] {
    if (claims) NetworkVeltrane::SendGetUserSoulPoint(claimed);
    stone->ShowPlatformCharacterEffect(battle->SoulPointHitEffectName, AvatarEffectDummy::FX_Bottom);
  }});
}

static Ref<ManagedPrefab> Own(const BattleFigure& unit, CharacterEffect::CH_EFFECT_TYPE type) {
  const auto name = unit.DicEffectName.find(type);
  return name == unit.DicEffectName.end() ? nullptr : Effect(name->second);
}

static void FriendFalls(const BattleFigure& unit, const std::string& name) {
  const Ref<SceneObject> place = &unit.object();
  if (unit.LastAllianceCharacter && (BattleManager::IsMaze() || BattleManager::IsCoop()))
    if (const auto effect = Effect("Common_Die_Force_02")) return Place(effect, place);
  const Ref<ManagedPrefab> named = Effect(name.empty() ? unit.DeathEffect_Name : name);
  const Ref<ManagedPrefab> effect = named ? named : Own(unit, CharacterEffect::CH_EFFECT_TYPE::Death);
  if (!effect) return;
  Place(effect, place);
  const bool mine = unit.BattleAllianceType == AllianceType::Mine;
  FlySouls(unit, mine, mine && named && BattleManager::IsMaze());
}

static List<int> RoundsOfMap() {
  const int id = Network().BattleMapID;
  if (BattleManager::IsMaze()) {
    const auto map = TBL::MAZEMAPDATA_TABLE::FindById(id);
    return map ? map->RoundDataID : List<int>();
  }
  const auto map = BattleManager::IsCoop() ? TBL::COOPMAPDATA_TABLE::FindById(id) : nullptr;
  return map ? map->RoundDataID : List<int>();
}

// What the last monster of a round may drop: gold, and in co-op the right to place one more unit.
static Ref<ManagedPrefab> Loot(const Ref<SceneObject>& place) {
  const Ref<BattleManager> battle = &Battle();
  const List<int> rounds = RoundsOfMap();
  if (BattleManager::IsCoop() && !rounds.empty() && battle->IsEnableIncreaseCoopModeCharacterBatchCount() &&
      battle->CoopModeCharacterBatchCount < battle->MaxArrangement)
    if (const auto pawn = Effect("FX_DropPawn_001")) Place(pawn, place);
  const int round = battle->m_iBattleRound;
  if (round < 1 || round > std::ssize(rounds)) return nullptr;
  const auto row = TBL::BATTLEROUNDDATA_TABLE::FindById(rounds[round - 1]);
  if (!row || row->RewardAmount < 1) return nullptr;
  CoroutineEx::StartWaitThenCallback(*battle, 1, {battle, [battle, gold = row->RewardAmount] {
    if (battle->battleUI) battle->battleUI->GoldActon(gold);
  }});
  return Effect("FX_DropCoin_001");
}

static void EnemyFalls(const BattleFigure& unit, const std::string& name, const Ref<SceneObject>& place) {
  const Ref<ManagedPrefab> coins = unit.LastCharacter ? Loot(place) : nullptr;
  const Ref<ManagedPrefab> effect = coins ? coins : Effect(name.empty() ? unit.DeathEffect_Enemy_Name : name);
  if (BattleManager::IsCoop()) FlySouls(unit, unit.m_SoulPointGetUAID == Network().AccountUID, false);
  if (effect)
    Place(effect, place);
  else if (const auto own = Own(unit, CharacterEffect::CH_EFFECT_TYPE::Death_Enemy))
    Place(own, &unit.object());
}

void AttackEvent::DeathEffect(const CallArgument& ev) {
  if (!character->Enemy) return FriendFalls(*character, ev.text);
  const Ref<SceneObject> anchor = Anchor(ev);
  EnemyFalls(*character, ev.text, anchor ? anchor : &character->object());
}

void AttackEvent::Death(const CallArgument& ev) {
  DeathEffect(ev);
  character->SetShown(false);
}
