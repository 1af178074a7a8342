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

// Takes an effect from its pool, and starts it. Returns empty if there is no pool with this name.
static Ref<ManagedPrefab> TakeEffect(const std::string& name) {
  return ObjectPoolManager::Instance().GetEffectObj(name);
}

static void Place(const Ref<ManagedPrefab>& effect, const Ref<SceneObject>& anchor) {
  if (anchor) SetWorldPosition(effect->object(), WorldPosition(*anchor));
}

Ref<SceneObject> AttackEvent::Anchor(const CallArgument& event) const {
  const auto& anchors = character->EffectDummyTransform;
  return event.number >= 0 && event.number < std::ssize(anchors) ? anchors[event.number] : nullptr;
}

void AttackEvent::AttackGunEffect() {
  if (character->Target && gunEffect) gunEffect->GunShot(&character->Target->object());
}

void AttackEvent::AttackSound() {
  if (!audioSource || NormalAttack.empty()) return;
  audioSource->clip = engine::FindAsset(NormalAttack, engine::AssetKind::Audio);
  audioSource->Play();
}

void AttackEvent::Sound(const CallArgument& event) { Sounds().PlaySound(event.number); }

void AttackEvent::PlayWorldEffect(const CallArgument& event) {
  const Ref<ManagedPrefab> effect = TakeEffect(event.text);
  if (!effect) return;
  effect->SetActiveChecker(character, /*stops_with_unit=*/event.value > 0);
  const Ref<SceneObject> anchor = Anchor(event);
  if (!anchor) {
    Place(effect, character->FX_Hit);
    return;
  }
  const engine::Placement placement = engine::WorldPlacement(*anchor);
  // The anchor's scale is left out, so that the effect has its normal size.
  engine::SetWorldPlacement(effect->object(), {placement.position, placement.rotation});
}

void AttackEvent::PlayLocalEffect(const CallArgument& event) {
  const Ref<ManagedPrefab> effect = TakeEffect(event.text);
  if (!effect) return;
  effect->SetActiveChecker(character, /*stops_with_unit=*/event.value > 0);
  const Ref<SceneObject> anchor = Anchor(event);
  if (!anchor) {
    Place(effect, character->FX_Hit);
    return;
  }
  effect->object().SetParent(*anchor);
  effect->object().position = effect->object().rotation = Vector3();
}

void AttackEvent::TargettingEffect(const CallArgument& event) {
  const Ref<EffectUnit> effect = TakeEffect(event.text).As<EffectUnit>();
  if (!effect) return;
  effect->SetActiveChecker(character, /*stops_with_character=*/event.value > 0);
  const auto target = character->Target.As<BattleFigure>();
  if (!target) {
    effect->ReturnObj();
    return;
  }
  if (event.number == 0) effect->SetPosUpdate(target->FX_Hit);
  if (event.number == 1) effect->SetPosUpdate(target->FX_Bottom);
}

void AttackEvent::BulletEffect(const CallArgument& event) {
  const Ref<SceneObject> anchor = Anchor(event);
  const Ref<Bullet> bullet = anchor ? TakeEffect(event.text).As<Bullet>() : nullptr;
  if (!bullet) return;
  Place(bullet, anchor);
  bullet->Target = character->Target.As<BattleFigure>();
  bullet->SetFire(0);
}

void AttackEvent::AttackDamage(const CallArgument& event) {
  const Ref<ManagedPrefab> effect = TakeEffect(event.text);
  if (!effect) return;
  const auto target = character->Target.As<BattleFigure>();
  if (!target) {
    effect->ReturnObj();
    return;
  }
  using enum BattleFigure::DAMAGE_EFFECT_POS;
  const auto position = static_cast<BattleFigure::DAMAGE_EFFECT_POS>(event.number);
  if (position < FX_Hit || position > FX_Bottom_LOOKAT_ATTACKER_FOWARD) return;
  const bool at_bottom = position == FX_Bottom || position == FX_Bottom_LOOKAT_ATTACKER_FOWARD;
  const bool turned_like_attacker =
      position == FX_HIT_LOOKAT_ATTACKER_FOWARD || position == FX_Bottom_LOOKAT_ATTACKER_FOWARD;
  Place(effect, at_bottom ? target->FX_Bottom : target->FX_Hit);
  if (turned_like_attacker) engine::SetWorldRotation(effect->object(), engine::WorldRotation(object()));
}

// ---- death ----

// Shows how the soul points for a dead unit fly to a soul stone. If `claims_points` is true, the client asks the server
// for these points as soon as they reach the stone.
static void ShowSoulFlight(const BattleCharacter& dead_unit, bool to_my_stone, bool claims_points) {
  constexpr int FlightSound = 100051;
  // If a fight ends because its time is over, the loser's living units also play the death animation. They bring no
  // soul points.
  if (dead_unit.m_iDeadSoulPoint == 0) return;
  const Ref<BattleManager> battle = &Battle();
  const Ref<ManagedPrefab> souls = TakeEffect(battle->SoulPointEffectName);
  if (!souls) return;
  SetWorldPosition(souls->object(), WorldPosition(dead_unit.object()));
  const Ref movement = souls->object().GetInChildren<Effects::ParticleMovement>();
  const Ref<SoulStoneObject> stone = to_my_stone ? battle->MySoulStoneObject : battle->EnemySoulStoneObject;
  const Ref<SceneObject> target = stone ? stone->GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Hit) : nullptr;
  if (!movement || !target) return;
  if (to_my_stone) Sounds().PlaySound(FlightSound);
  const Action<> arrive{battle, [battle, stone, claims_points, points = dead_unit.m_iDeadSoulPoint] {
    if (claims_points) NetworkVeltrane::SendGetUserSoulPoint(points);
    stone->ShowPlatformCharacterEffect(battle->SoulPointHitEffectName, AvatarEffectDummy::FX_Bottom);
  }};
  movement->InitAttractorMove(target, /*is_auto_kill=*/false, /*is_arrive_kill=*/false, nullptr, arrive);
}

static Ref<ManagedPrefab> TakeEffectOfUnit(const BattleFigure& unit, CharacterEffect::CH_EFFECT_TYPE type) {
  const auto name = unit.DicEffectName.find(type);
  return name == unit.DicEffectName.end() ? nullptr : TakeEffect(name->second);
}

static void ShowAllyDeath(const BattleFigure& unit, const std::string& effect_name) {
  const Ref<SceneObject> anchor = &unit.object();
  if (unit.LastAllianceCharacter && (BattleManager::IsMaze() || BattleManager::IsCoop()))
    if (const auto effect = TakeEffect("Common_Die_Force_02")) {
      Place(effect, anchor);
      return;
    }
  const Ref<ManagedPrefab> named_effect = TakeEffect(effect_name.empty() ? unit.DeathEffect_Name : effect_name);
  const Ref<ManagedPrefab> effect =
      named_effect ? named_effect : TakeEffectOfUnit(unit, CharacterEffect::CH_EFFECT_TYPE::Death);
  if (!effect) return;
  Place(effect, anchor);
  const bool is_mine = unit.BattleAllianceType == AllianceType::Mine;
  // In mazes, the server doesn't know which units have died, so the client must claim the soul points for the player's
  // units. `named_effect` is only missing if the figure's template is incomplete.
  const bool claims_points = is_mine && named_effect && BattleManager::IsMaze();
  ShowSoulFlight(unit, /*to_my_stone=*/is_mine, claims_points);
}

// The BATTLEROUNDDATA ids of the current map's rounds. Empty in duels, which have no monsters.
static List<int> RoundDataIds() {
  const int id = Network().BattleMapID;
  if (BattleManager::IsMaze()) {
    const auto map = TBL::MAZEMAPDATA_TABLE::FindById(id);
    return map ? map->RoundDataID : List<int>();
  }
  const auto map = BattleManager::IsCoop() ? TBL::COOPMAPDATA_TABLE::FindById(id) : nullptr;
  return map ? map->RoundDataID : List<int>();
}

// In co-op, each player may place one more unit after some rounds. As a sign of this, the last monster of such a round
// drops a chess pawn.
static void ShowDroppedPawn(const Ref<SceneObject>& anchor) {
  const BattleManager& battle = Battle();
  const bool allows_more_units = BattleManager::IsCoop() && !RoundDataIds().empty() &&
                                 battle.IsEnableIncreaseCoopModeCharacterBatchCount() &&
                                 battle.CoopModeCharacterBatchCount < battle.MaxArrangement;
  if (!allows_more_units) return;
  if (const auto pawn = TakeEffect("FX_DropPawn_001")) Place(pawn, anchor);
}

// The amount of gold that the players get for winning this round.
static int GoldOfRound() {
  const List<int> rounds = RoundDataIds();
  const int round = Battle().m_iBattleRound;
  if (round < 1 || round > std::ssize(rounds)) return 0;
  const auto row = TBL::BATTLEROUNDDATA_TABLE::FindById(rounds[round - 1]);
  return row ? row->RewardAmount : 0;
}

// Waits until the coins that the round's last monster drops have fallen, and then adds the gold to the amount on the
// screen.
static void ShowGoldAfterDelay(int gold) {
  constexpr float FallTime = 1;  // seconds
  const Ref<BattleManager> battle = &Battle();
  CoroutineEx::StartWaitThenCallback(*battle, FallTime, {battle, [battle, gold, round = battle->m_iBattleRound] {
    // If the round has ended during the delay, the gold has already been added.
    const bool has_ended = battle->m_eCurrentBattleState != BattleGameState::Play || battle->m_iBattleRound != round;
    if (battle->battleUI && !has_ended) battle->battleUI->GoldActon(gold);
  }});
}

static void ShowEnemyDeath(const BattleFigure& unit, const std::string& effect_name, const Ref<SceneObject>& anchor) {
  Ref<ManagedPrefab> coins;
  if (unit.LastCharacter) {
    ShowDroppedPawn(anchor);
    if (const int gold = GoldOfRound(); gold > 0) {
      ShowGoldAfterDelay(gold);
      coins = TakeEffect("FX_DropCoin_001");
    }
  }
  const Ref<ManagedPrefab> effect =
      coins ? coins : TakeEffect(effect_name.empty() ? unit.DeathEffect_Enemy_Name : effect_name);
  if (BattleManager::IsCoop())
    ShowSoulFlight(unit, unit.m_SoulPointGetUAID == Network().AccountUID, /*claims_points=*/false);
  if (effect)
    Place(effect, anchor);
  else if (const auto fallback = TakeEffectOfUnit(unit, CharacterEffect::CH_EFFECT_TYPE::Death_Enemy))
    Place(fallback, &unit.object());
}

void AttackEvent::DeathEffect(const CallArgument& event) {
  if (!character->Enemy) {
    ShowAllyDeath(*character, event.text);
    return;
  }
  const Ref<SceneObject> anchor = Anchor(event);
  ShowEnemyDeath(*character, event.text, anchor ? anchor : &character->object());
}

void AttackEvent::Death(const CallArgument& event) {
  DeathEffect(event);
  character->SetObjectActive(false);
}
