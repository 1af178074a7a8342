// The intro of a battle, the attack on the loser's soul stone after a round, the cut scenes, the appearance of
// monsters, and effects of the camera. A soul stone stands at each end of the field. Attacks on it reduce its owner's
// life.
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
  CoroutineEx::StartWaitThenCallback(*this, 0.5f, {this, [this] { ShowIntro(); }});
}

// Shows the banner for this kind of battle. When the banner closes, BattleUI reports to the server that the battle has
// been loaded. If there is no banner, this function sends the report. The tutorial sends no report.
void BattleManager::ShowIntro() {
  const auto other = GetAnotherBattleUserInfo();
  const bool is_maze = IsMaze(), is_duel = IsDuel(Network().BattleZoneType);
  if (!Network().BattleZoneReEnter && battleUI) {
    if (is_duel && other) {
      battleUI->PlayVersusEffect_PVP(User().UserName, "", User().m_iClass, other->NickName, "", other->Class);
      return;
    }
    if (IsCoop() && other) {
      battleUI->PlayVersusEffect_COOP(User().UserName, "", User().m_iClass, other->NickName, "", other->Class);
      return;
    }
    if ((is_duel || is_maze) && IsTutorial()) return;  // the tutorial has no server that waits for a report
    if (is_maze) {
      battleUI->PlayVersusEffect_PVE();
      return;
    }
  }
  ReportLoaded();
}

void BattleManager::ReportLoaded() {
  has_reported_loaded_ = true;
  NetworkVeltrane::SendBattleZoneLoadComplete();
}

// ---- the attack on a soul stone ----

bool BattleManager::IsMyWin(BattleResultType result) {
  const BattleTeamType team = Network().BattleTeamType;
  return result == (team == BattleTeamType::Red ? BattleResultType::RedWin : BattleResultType::BlueWin);
}

// Reduces the life that the screen shows. If `is_my_life` is true, this is the player's life. If not, it is the life of
// the opponent, of the partner in co-op, or of the boss of a maze.
void BattleManager::ReduceLife(bool is_my_life, int damage, int max_life) {
  if (is_my_life) {
    battleUI->UpdateMyEnergy(damage, max_life);
  } else if (!IsMaze()) {
    battleUI->UpdateEnemyEnergy(damage, max_life);
  } else if (damage > 0) {
    UpdateBossMonsterHP(damage, true);
  } else {
    battleUI->PlayBossGaugeEffect();  // a flash, which shows that the attack didn't hurt the boss
  }
}

// Lets a soul fly from the unit to the stone. If the effect or the stone is missing, `on_arrival` runs at once.
static void SendSoul(const std::string& effect, const BattleCharacter& unit, const Ref<SoulStoneObject>& stone,
    const Action<>& on_arrival) {
  constexpr int ShotSound = 100019;
  ObjectPoolManager& pools = ObjectPoolManager::Instance();
  const Vector3 start = WorldPosition(unit.object());
  const Ref<ManagedPrefab> soul = pools.ShowEffect(effect, start);
  const Ref flight = soul ? soul->object().GetInChildren<Effects::ParticleMovement>() : nullptr;
  const auto anchor = stone ? stone->GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Hit) : nullptr;
  Sounds().PlaySound(ShotSound);
  pools.ShowEffect("UI_SoulPoint_Atk_01", start);
  if (flight && anchor) {
    flight->InitAttractorMove(anchor, /*is_auto_kill=*/false, /*is_arrive_kill=*/false, nullptr, on_arrival);
  } else {
    on_arrival();
  }
}

// The winner's units send souls to the loser's soul stone. Each soul deals a part of the damage when it arrives.
Routine BattleManager::AttackSoulStone(bool is_my_stone, int damage, int max_life) {
  constexpr float Interval = 0.15f, MaxFlightTime = 4;  // seconds
  constexpr int HitSound = 100020;
  struct Attack {
    int flying_souls = 0, remaining_damage = 0;
  };
  const auto attack = std::make_shared<Attack>();
  const Ref<SoulStoneObject> stone = is_my_stone ? MySoulStoneObject : EnemySoulStoneObject;
  const Action<int> arrive{this, [this, attack, stone, is_my_stone, max_life](int share) {
    if (attack->flying_souls <= 0) return;  // this soul took longer than MaxFlightTime; its damage was already dealt
    --attack->flying_souls;
    attack->remaining_damage -= share;
    Sounds().PlaySound(HitSound);
    if (stone) stone->PlayPlatformCharacterHit();
    ReduceLife(is_my_stone, share, max_life);
    if (is_my_stone) PlayCameraShake(ShakeModeType::MyEnergyAttacked);
  }};

  // Only the winner's units attack. If the time has run out, LivingUnits also contains units of the loser, which are
  // removed here.
  List<Ref<BattleCharacter>> attackers = LivingUnits();
  std::erase_if(attackers, [is_my_stone](const Ref<BattleCharacter>& unit) { return unit->Enemy != is_my_stone; });
  if (attackers.empty()) {  // in the tutorial, the player wins even if all of the player's units have died
    ReduceLife(is_my_stone, damage, max_life);
    co_return;
  }
  const int count = static_cast<int>(attackers.size());
  *attack = {count, damage};
  for (int i = 0; i < count; ++i) {
    // The last soul deals the rest of the damage.
    const int share = i + 1 < count ? damage / count : damage - damage / count * (count - 1);
    SendSoul(SoulAttackEffectName, *attackers[i], stone, {this, [arrive, share] { arrive(share); }});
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

Routine BattleManager::ResultNolloAttackEffect(BattleResultType result_type, bool /*is_hard_round*/,
    UserRoundResultInfo my_result_info, UserRoundResultInfo enemy_result_info) {
  const auto me = GetMyBattleUserInfo(), other = GetAnotherBattleUserInfo();
  if (result_type == BattleResultType::Draw) co_return;
  if (IsMyWin(result_type)) {
    if (IsCoop()) co_return;  // the other soul stone belongs to the partner
    // In the last round of a maze, the boss has left its soul stone, and has fought as a unit.
    const bool attacks_stone = IsMaze() ? !IsLastRound() : enemy_result_info.TotalDamage() > 0;
    if (!attacks_stone) co_return;
    const int max_life = other ? other->MaxBattleEnergy : 0;
    co_await AttackSoulStone(false, std::max(enemy_result_info.BattleCharacterDamage, 0), max_life);
    if (enemy_result_info.SoulChargedDamage > 0)
      co_await PlayMySoulChargeAttackCutScene(enemy_result_info.SoulChargedDamage, max_life);
    co_return;
  }
  const int damage = my_result_info.BattleCharacterDamage;
  if (damage <= 0 || LivingUnits().empty()) co_return;
  if (IsCoop()) {
    ShowCoopDefeat(damage, enemy_result_info.TotalDamage());
    co_return;
  }
  co_await AttackSoulStone(true, damage, me->MaxBattleEnergy);
  if (my_result_info.SoulChargedDamage > 0)
    co_await PlayEnemySoulChargeAttackCutScene(my_result_info.SoulChargedDamage, me->MaxBattleEnergy);
}

// Shows that the monsters have won a round of co-op. The player loses life after one second, the partner after two.
void BattleManager::ShowCoopDefeat(int my_damage, int partner_damage) {
  for (const Ref<BattleCharacter>& unit : LivingUnits())
    if (unit->Enemy) ObjectPoolManager::Instance().ShowEffect("Common_Victory_Enemy_01", WorldPosition(unit->object()));
  const auto me = GetMyBattleUserInfo(), partner = GetAnotherBattleUserInfo();
  CoroutineEx::StartWaitThenCallback(
      *this, 1, {this, [this, me, my_damage] { ReduceLife(true, my_damage, me->MaxBattleEnergy); }});
  if (!partner || partner_damage < 1) return;
  CoroutineEx::StartWaitThenCallback(*this, 2,
      {this, [this, partner, partner_damage] { ReduceLife(false, partner_damage, partner->MaxBattleEnergy); }});
}

// ---- cut scenes ----

Routine BattleManager::PlayMySoulChargeAttackCutScene(int attack_damage, int max_energy) {
  co_await AttackWithSoulCharges(true, attack_damage, max_energy);
}
Routine BattleManager::PlayEnemySoulChargeAttackCutScene(int attack_damage, int max_energy) {
  co_await AttackWithSoulCharges(false, attack_damage, max_energy);
}

// Shows a cut scene in which the winner's avatar attacks with soul charges.
Routine BattleManager::AttackWithSoulCharges(bool is_my_attack, int damage, int max_life) {
  constexpr float MaxSceneTime = 12;  // seconds
  const auto is_damage_dealt = std::make_shared<bool>(false);
  const auto user = is_my_attack ? GetMyBattleUserInfo() : GetAnotherBattleUserInfo();
  const Ref<SoulStoneObject> stone = is_my_attack ? MySoulStoneObject : EnemySoulStoneObject,
                             target = is_my_attack ? EnemySoulStoneObject : MySoulStoneObject;
  const int charges_left = user ? user->ChargedSoulPoint : 0;
  const Action<> deal_damage{this, [this, is_damage_dealt, is_my_attack, damage, max_life, charges_left, target] {
    if (std::exchange(*is_damage_dealt, true)) return;
    PlayCameraShake(ShakeModeType::SoulChargeAttackHit);
    if (is_my_attack) {
      battleUI->RefreshMySoulChargeInfo(charges_left);
    } else {
      battleUI->RefreshEnemySoulChargeInfo(charges_left);
    }
    if (target) target->PlayPlatformCharacterHitDown();
    ReduceLife(!is_my_attack, damage, max_life);
  }};
  const Action<> show_hit_effects{this, [stone, target] {
    if (target)
      for (const AvatarSkillHitEffectInfo& effect : stone->GetPlatformCharacterSkillHitEffectInfos())
        target->ShowPlatformCharacterEffect(effect.HitEffectPrefabName, effect.HitEffectDummyType);
  }};

  // If this routine is stopped, for example after sleep, the avatar's skill may still hit. It must not cost life then.
  const engine::Finally cancel_damage{{this, [is_damage_dealt] { *is_damage_dealt = true; }}};

  const Ref<AvatarCutScene> scene = is_my_attack ? MyAvatarCutSceneComponent : EnemyAvatarCutSceneComponent;
  if (scene && stone && stone->CurrentChargeCount > 0) {
    SetCutSceneVisible(is_my_attack, true);
    const Action<> attack{this, [stone, charges_left, deal_damage, show_hit_effects] {
      stone->PlaySoulStonSkill(charges_left, deal_damage, show_hit_effects);
    }};
    scene->PlayCutScene(attack, is_my_attack);
    const double deadline = engine::Clock::now + MaxSceneTime;
    while (!*is_damage_dealt && engine::Clock::now < deadline) co_await NextFrame{};
  }
  deal_damage();  // does nothing if the cut scene has already dealt the damage
}

void BattleManager::SetCutSceneVisible(bool is_mine, bool is_visible) {
  for (const Ref<SceneObject>& part : {is_mine ? MyAvatarCutSceneUIObject : EnemyAvatarCutSceneUIObject,
           is_mine ? MyAvatarCutSceneObject : EnemyAvatarCutSceneObject})
    if (part) part->SetActive(is_visible);
}
void BattleManager::CloseMyAvatarCutScene() { SetCutSceneVisible(true, false); }
void BattleManager::CloseEnemyAvatarCutScene() { SetCutSceneVisible(false, false); }

void BattleManager::PreLoadAvatarCutScenePrefab(int avatar_id, bool is_my_avatar) {
  const auto row = TBL::AVATARINFODATA_TABLE::FindById(avatar_id);
  if (!row) return;
  const auto make_hidden = [](Ref<SceneObject>& part, const std::string& path, const Ref<SceneObject>& parent) {
    if (part || !parent) return;
    const engine::AssetRef asset = ResourceManager::Instance().LoadAsset(path, engine::AssetKind::Template);
    if (!asset) return;
    part = &asset->AsTemplate().Instantiate(*parent);
    part->position = Vector3();
    part->rotation = Vector3();
    part->scale = Vector3{1, 1, 1};
    part->SetActive(false);
  };
  Ref<SceneObject>& overlay = is_my_avatar ? MyAvatarCutSceneUIObject : EnemyAvatarCutSceneUIObject;
  make_hidden(overlay, row->AVTCutScenePopUpPrefab, battleUI ? battleUI->CutSceneEffectObject : nullptr);
  if (overlay && !is_my_avatar) overlay->rotation = Vector3{0, 180, 0};
  Ref<SceneObject>& world = is_my_avatar ? MyAvatarCutSceneObject : EnemyAvatarCutSceneObject;
  make_hidden(world, row->AVTCutScenePrefab, &object());
  if (world)
    (is_my_avatar ? MyAvatarCutSceneComponent : EnemyAvatarCutSceneComponent) = world->GetInChildren<AvatarCutScene>();
}

// ---- monsters and cameras ----

// Lets the monsters' cards fall onto the field, one after the other.
Routine BattleManager::MonsterCardCreateEffect(List<int> monster_card_slot_list) {
  for (const int cell : monster_card_slot_list) {
    const Ref<Slot> slot = SlotAt(CardSlotType::Battle, cell);
    const auto card = slot ? TBL::CARDDATA_TABLE::FindById(slot->m_CardInfo.m_iCardID) : nullptr;
    if (!card) continue;
    const bool is_boss = card->CardClassType == TBL::BossClass;
    slot->SetSlotEffect(is_boss ? SlotEffectType::BossMonster : SlotEffectType::Monster, nullptr);
    if (is_boss && IsMaze()) MoveBossToField();
    co_await Seconds{0.3f};
  }
}

void BattleManager::PlayCameraShake(ShakeModeType camera_shake_mode) {
  if (CameraShaker && User().UserGameOptionInfo.Game_ScreenShake) CameraShaker->PlayCameraShake(camera_shake_mode);
}
void BattleManager::PlayCameraZoom(CameraZoomType zoom_type) {
  if (CameraZoomComponent) CameraZoomComponent->PlayCameraZoom(zoom_type);
}
CameraZoomType BattleManager::GetCurrentCameraZoomType() const {
  return CameraZoomComponent ? CameraZoomComponent->CurrentZoomType : CameraZoomType::None;
}
