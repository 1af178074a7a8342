// The intro of a battle, the attack on the loser's soul stone after a round, and the cut scenes.
#include "account/user_info_manager.h"
#include "account/user_round_result_info.h"
#include "app/scene_change_manager.h"
#include "battle/battle_character.h"
#include "battle/object_pool_manager.h"
#include "battle_view/avatar_cut_scene.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/cameras.h"
#include "battle_view/particle_movement.h"
#include "battle_view/slot.h"
#include "battle_view/soul_stone_object.h"
#include "core/coroutine_ex.h"
#include "core/resource_manager.h"
#include "core/sound_manager.h"
#include "lobby/matching_packets.h"
#include "net/network_manager.h"
#include "tables/avatar_tables.h"
#include "tables/card_tables.h"

// ---- the intro ----

Routine BattleManager::VersusAction() {
  while (SceneChangeManager::Instance().loading) co_await NextFrame{};
  CoroutineEx::StartWaitThenCallback(*this, 0.5f, {this, [this] { ShowVersus(); }});
}

// Shows the banner for this kind of battle. When the banner ends, BattleUI reports to the server that this client is
// ready. If there is no banner, this function reports it.
void BattleManager::ShowVersus() {
  const auto other = GetAnotherBattleUserInfo();
  const bool maze = IsMaze(), duel = IsDuel(Network().BattleZoneType);
  if (!Network().BattleZoneReEnter && battleUI) {
    if (duel && other) {
      battleUI->PlayVersusEffect_PVP(User().UserName, "", User().m_iClass, other->NickName, "", other->Class);
      return;
    }
    if (IsCoop() && other) {
      battleUI->PlayVersusEffect_COOP(User().UserName, "", User().m_iClass, other->NickName, "", other->Class);
      return;
    }
    if ((duel || maze) && IsTutorial()) return;
    if (maze) {
      battleUI->PlayVersusEffect_PVE();
      return;
    }
  }
  NetworkVeltrane::SendBattleZoneLoadComplete();
}

// ---- the attack on a soul stone ----

bool BattleManager::IsMyWin(BattleResultType result) {
  const BattleTeamType team = Network().BattleTeamType;
  return result == (team == BattleTeamType::Red ? BattleResultType::RedWin : BattleResultType::BlueWin);
}

// Takes life from the player (`mine`) or from the other side, which in a maze is the boss.
void BattleManager::ReduceLife(bool mine, int damage, int max) {
  if (mine) {
    battleUI->UpdateMyEnergy(damage, max);
  } else if (!IsMaze()) {
    battleUI->UpdateEnemyEnergy(damage, max);
  } else if (damage > 0) {
    UpdateBossMonsterHP(damage, true);
  } else {
    battleUI->PlayBossGaugeEffect();
  }
}

// Each living unit sends a soul to the loser's soul stone. Each soul deals a part of the damage when it arrives. The
// routine ends after the last arrival.
Routine BattleManager::AttackSoulStone(bool mine, int damage, int max) {
  constexpr float Interval = 0.15f, MaxFlightTime = 4;  // seconds
  constexpr int ShotSound = 100019, HitSound = 100020;
  struct Attack {
    int flying_souls = 0, remaining_damage = 0;
  };
  const auto attack = std::make_shared<Attack>();
  const Ref<SoulStoneObject> stone = mine ? MySoulStoneObject : EnemySoulStoneObject;
  const Action<int> arrive{this, [this, attack, stone, mine, max](int share) {
    if (attack->flying_souls-- <= 0) return;  // the soul is late, and its damage was dealt below
    attack->remaining_damage -= share;
    Sounds().PlaySound(HitSound);
    if (stone) stone->PlayPlatformCharacterHit();
    ReduceLife(mine, share, max);
    if (mine) PlayCameraShake(ShakeModeType::MyEnergyAttacked);
  }};

  const List<Ref<BattleCharacter>> living = LivingUnits();
  const int count = static_cast<int>(living.size());
  *attack = {count, damage};
  ObjectPoolManager& pools = ObjectPoolManager::Instance();
  for (int i = 0; i < count; ++i) {
    const int share = i + 1 < count ? damage / count : damage - damage / count * (count - 1);  // the last gets the rest
    const Vector3 unit_position = WorldPosition(living[i]->object());
    const Ref<ManagedPrefab> soul = pools.ShowEffect(SoulAttackEffectName, unit_position);
    const Ref<Effects::ParticleMovement> flight =
        soul ? soul->object().GetInChildren<Effects::ParticleMovement>() : nullptr;
    const auto anchor = stone ? stone->GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Hit) : nullptr;
    Sounds().PlaySound(ShotSound);
    pools.ShowEffect("UI_SoulPoint_Atk_01", unit_position);
    if (flight && anchor)
      flight->InitAttractorMove(anchor, false, false, nullptr, {this, [arrive, share] { arrive(share); }});
    else
      arrive(share);
    co_await Seconds{Interval};
  }
  const double deadline = engine::Clock::now + MaxFlightTime;
  while (attack->flying_souls > 0 && engine::Clock::now < deadline) co_await NextFrame{};
  if (attack->flying_souls > 0) {
    arrive(attack->remaining_damage);
    attack->flying_souls = 0;
  }
}

List<Ref<BattleCharacter>> BattleManager::LivingUnits() const {
  List<Ref<BattleCharacter>> living;
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo)
    if (unit->Live) living.push_back(unit);
  return living;
}

Routine BattleManager::ResultNolloAttackEffect(BattleResultType ResultType, bool /*IsBattleRound*/,
    UserRoundResultInfo MyResultInfo, UserRoundResultInfo EnemyResultInfo) {
  const auto me = GetMyBattleUserInfo(), other = GetAnotherBattleUserInfo();
  if (ResultType == BattleResultType::Draw) co_return;
  if (IsMyWin(ResultType)) {
    if (IsCoop() || (IsMaze() ? IsLastRound() : EnemyResultInfo.TotalDamage() <= 0)) co_return;
    const int max = other ? other->MaxBattleEnergy : 0;
    co_await AttackSoulStone(false, std::max(EnemyResultInfo.BattleCharacterDamage, 0), max);
    if (EnemyResultInfo.SoulChargedDamage > 0)
      co_await PlayMySoulChargeAttackCutScene(EnemyResultInfo.SoulChargedDamage, max);
    co_return;
  }
  const int damage = MyResultInfo.BattleCharacterDamage;
  if (damage <= 0 || LivingUnits().empty()) co_return;
  if (IsCoop()) {
    for (const Ref<BattleCharacter>& unit : LivingUnits())
      ObjectPoolManager::Instance().ShowEffect("Common_Victory_Enemy_01", WorldPosition(unit->object()));
    CoroutineEx::StartWaitThenCallback(*this, 1, {this, [this, damage, me, other, EnemyResultInfo] {
      ReduceLife(true, damage, me->MaxBattleEnergy);
      if (!other || EnemyResultInfo.TotalDamage() < 1) return;
      CoroutineEx::StartWaitThenCallback(*this, 1, {this, [this, other, EnemyResultInfo] {
        ReduceLife(false, EnemyResultInfo.TotalDamage(), other->MaxBattleEnergy);
      }});
    }});
    co_return;
  }
  co_await AttackSoulStone(true, damage, me->MaxBattleEnergy);
  if (MyResultInfo.SoulChargedDamage > 0)
    co_await PlayEnemySoulChargeAttackCutScene(MyResultInfo.SoulChargedDamage, me->MaxBattleEnergy);
}

// ---- cut scenes ----

Routine BattleManager::PlayMySoulChargeAttackCutScene(int AttackDamage, int MaxEnergy) {
  co_await AttackWithSoulCharges(true, AttackDamage, MaxEnergy);
}
Routine BattleManager::PlayEnemySoulChargeAttackCutScene(int AttackDamage, int MaxEnergy) {
  co_await AttackWithSoulCharges(false, AttackDamage, MaxEnergy);
}

// An avatar attacks the other side with its soul charges. The routine ends with the hit, which comes at once if there
// is no cut scene.
Routine BattleManager::AttackWithSoulCharges(bool mine, int damage, int max) {
  constexpr float MaxSceneTime = 12;  // seconds
  const auto finished = std::make_shared<bool>(false);
  const auto user = mine ? GetMyBattleUserInfo() : GetAnotherBattleUserInfo();
  const Ref<SoulStoneObject> stone = mine ? MySoulStoneObject : EnemySoulStoneObject,
                             target = mine ? EnemySoulStoneObject : MySoulStoneObject;
  const int charges_left = user ? user->ChargedSoulPoint : 0;
  const Action<> hit{this, [this, finished, mine, damage, max, charges_left, target] {
    if (std::exchange(*finished, true)) return;
    PlayCameraShake(ShakeModeType::SoulChargeAttackHit);
    if (mine) {
      battleUI->RefreshMySoulChargeInfo(charges_left);
    } else {
      battleUI->RefreshEnemySoulChargeInfo(charges_left);
    }
    if (target) target->PlayPlatformCharacterHitDown();
    ReduceLife(!mine, damage, max);
  }};
  const Action<> show_hit{this, [stone, target] {
    if (target)
      for (const AvatarSkillHitEffectInfo& effect : stone->GetPlatformCharacterSkillHitEffectInfos())
        target->ShowPlatformCharacterEffect(effect.HitEffectPrefabName, effect.HitEffectDummyType);
  }};

  const Ref<AvatarCutScene> scene = mine ? MyAvatarCutSceneComponent : EnemyAvatarCutSceneComponent;
  if (scene && stone && stone->CurrentChargeCount > 0) {
    ShowCutScene(mine, true);
    scene->PlayCutScene(
        {this, [stone, charges_left, hit, show_hit] { stone->PlaySoulStonSkill(charges_left, hit, show_hit); }}, mine);
    const double deadline = engine::Clock::now + MaxSceneTime;
    while (!*finished && engine::Clock::now < deadline) co_await NextFrame{};
  }
  hit();
}

void BattleManager::ShowCutScene(bool mine, bool shown) {
  for (const Ref<SceneObject>& part : {mine ? MyAvatarCutSceneUIObject : EnemyAvatarCutSceneUIObject,
           mine ? MyAvatarCutSceneObject : EnemyAvatarCutSceneObject})
    if (part) part->SetActive(shown);
}
void BattleManager::CloseMyAvatarCutScene() { ShowCutScene(true, false); }
void BattleManager::CloseEnemyAvatarCutScene() { ShowCutScene(false, false); }

void BattleManager::PreLoadAvatarCutScenePrefab(int AvatarID, bool IsMyAvatar) {
  const auto row = TBL::AVATARINFODATA_TABLE::FindById(AvatarID);
  if (!row) return;
  const auto make_hidden = [](Ref<SceneObject>& part, const std::string& path, const Ref<SceneObject>& parent) {
    const engine::AssetRef asset =
        part || !parent ? nullptr : ResourceManager::Instance().LoadAsset(path, engine::AssetKind::Template);
    if (!asset) return;
    part = &asset->AsTemplate().Instantiate(*parent);
    part->position = Vector3();
    part->rotation = Vector3();
    part->scale = Vector3{1, 1, 1};
    part->SetActive(false);
  };
  Ref<SceneObject>& overlay = IsMyAvatar ? MyAvatarCutSceneUIObject : EnemyAvatarCutSceneUIObject;
  make_hidden(overlay, row->AVTCutScenePopUpPrefab, battleUI ? battleUI->CutSceneEffectObject : nullptr);
  if (overlay && !IsMyAvatar) overlay->rotation = Vector3{0, 180, 0};
  Ref<SceneObject>& world = IsMyAvatar ? MyAvatarCutSceneObject : EnemyAvatarCutSceneObject;
  make_hidden(world, row->AVTCutScenePrefab, &object());
  if (world)
    (IsMyAvatar ? MyAvatarCutSceneComponent : EnemyAvatarCutSceneComponent) = world->GetInChildren<AvatarCutScene>();
}

// ---- monsters and cameras ----

// Shows the cards of the monsters on the field, one after the other. A maze's boss leaves its platform.
Routine BattleManager::MonsterCardCreateEffect(List<int> MonsterCardSlotList) {
  for (const int cell : MonsterCardSlotList) {
    const Ref<Slot> slot = SlotAt(CardSlotType::Battle, cell);
    const auto card = slot ? TBL::CARDDATA_TABLE::FindById(slot->m_CardInfo.m_iCardID) : nullptr;
    if (!card) continue;
    const bool boss = card->CardClassType == TBL::BossClass;
    slot->SetSlotEffect(boss ? SlotEffectType::BossMonster : SlotEffectType::Monster, nullptr);
    if (boss && IsMaze()) ShowBossMonsterEntry();
    co_await Seconds{0.3f};
  }
}

void BattleManager::PlayCameraShake(ShakeModeType eCameraShakeMode) {
  if (CameraShaker && User().UserGameOptionInfo.Game_ScreenShake) CameraShaker->PlayCameraShake(eCameraShakeMode);
}
void BattleManager::PlayCameraZoom(CameraZoomType ZoomType) {
  if (CameraZoomComponent) CameraZoomComponent->PlayCameraZoom(ZoomType);
}
CameraZoomType BattleManager::GetCurrentCameraZoomType() const {
  return CameraZoomComponent ? CameraZoomComponent->CurrentZoomType : CameraZoomType::None;
}
