#include "battle/battle_ai_process.h"

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/grid_manager.h"
#include "engine/random.h"
#include "tables/card_tables.h"

using enum E_BUFFTYPE;

void BattleAIProcess::SetActiveProcess(
    bool is_active, Ref<BattleCharacter> unit, int card_id, int grade, int level, float attack_damage_factor) {
  if (!is_active) {
    ResetData();
    return;
  }
  if (!unit) return;
  m_pkBattleCharacter = unit;
  m_TargetCharacter = nullptr;
  m_fAttackDamagePer = attack_damage_factor;
  m_bActiveAIProcess = true;
  GridManager::Instance().SetLocatedCharacterIDByIndex(unit->CurrentGridIndex, unit->CharacterID);
  InitializeTableData(unit, card_id, grade, level);
}

void BattleAIProcess::InitializeTableData(Ref<BattleCharacter> unit, int card_id, int grade, int level) {
  const auto common = TBL::CHARACTERCOMMONDATA_TABLE::FindById(card_id);
  if (!common || !unit) return;
  m_fDefaultAttackTotalTime = m_fAttackTotalTime = common->AttackTotalTime;
  m_fDefaultAttackActiveTime = m_fAttackActiveTime = common->AttackTime;
  m_eProjectTileType = common->ProjectTileType;
  m_fProjectTileSpeed = common->ProjectTileSpeed;
  m_fDashDurationTime = common->DashDurationTime;
  if (static_cast<int>(unit->GetCharacterStatValue(CharacterStat::MaxSP)) > 0)
    if (const auto skill = TBL::SKILLDATA_TABLE::FindById(TBL::StatsKey(card_id, grade, level)))
      m_BattleSkill.InitializeSkillInfo(unit, skill, common);
  m_BattleJumpMoveInfo.InitialzeInfo(unit);
  m_BattleDragMoveInfo.InitialzeInfo(unit);
}

// ---- one step of the fight ----

void BattleAIProcess::UpdateBattleAIProcess(float delta_time, BattleResultType result_type) {
  if (!m_bActiveAIProcess || !m_pkBattleCharacter) return;
  BattleCharacter& self = *m_pkBattleCharacter;
  const bool is_decided = result_type != BattleResultType::None;
  if (m_BattleProjectTile.IsShot()) {
    if (is_decided) {
      m_BattleProjectTile.Reset();
    } else {
      m_BattleProjectTile.ProcessBattleProjectTile(delta_time);
    }
  }
  if (is_decided) {
    CancelActionsAndBuffs();
    if (self.Live && self.State != CharacterState::NONE) EnterResultState(result_type);
    return;
  }
  self.ProcessApplyBuff(delta_time);
  self.ProcessCountAction();
  if (!self.Live) {
    CancelActionsAndBuffs();
  } else if (m_BattleSkill.m_bIsSkillPlay) {
    m_BattleSkill.ProcessBattleSkill(delta_time);
  } else if (m_BattleJumpMoveInfo.IsJumpMove()) {
    m_BattleJumpMoveInfo.ProcessJumpMove(delta_time);
  } else if (m_BattleDragMoveInfo.IsDragMove()) {
    m_BattleDragMoveInfo.ProcessDragMove(delta_time);
  } else if (self.CheckApplyBuff(Stun)) {
    return;  // the unit does nothing until the buff ends
  } else if (m_BattleRevivalInfo.m_bEnableRevivalProcess) {
    m_BattleRevivalInfo.ProcessCharacterRevival(delta_time);
  } else {
    switch (self.State) {
      case CharacterState::FOLLOW: m_fChangeTargetTime += delta_time; break;
      case CharacterState::IDLE: ProcessNextAction(delta_time, /*has_arrived=*/false); break;
      case CharacterState::ATTACK:
      case CharacterState::SPECIAL_ATTACK: ProcessAttackAction(delta_time); break;
      default: break;
    }
  }
}

void BattleAIProcess::CancelActionsAndBuffs() {
  m_pkBattleCharacter->DeleteAllApplyBuff();
  m_pkBattleCharacter->DeleteAllOneApplyBuff();
  if (m_BattleSkill.m_bIsSkillPlay) m_BattleSkill.Stop();
  m_BattleJumpMoveInfo.ResetData();
  m_BattleDragMoveInfo.ResetData();
  m_BattleRevivalInfo.ResetData();
}

static BattleResultPoseType PoseFor(BattleResultType result, bool is_enemy) {
  if (result == BattleResultType::Draw) return BattleResultPoseType::Draw;
  const BattleResultType victory = is_enemy ? BattleResultType::BlueWin : BattleResultType::RedWin;
  return result == victory ? BattleResultPoseType::Win : BattleResultPoseType::Lose;
}

void BattleAIProcess::EnterResultState(BattleResultType result) {
  BattleCharacter& self = *m_pkBattleCharacter;
  m_TargetCharacter = nullptr;
  self.State = CharacterState::NONE;
  self.CharacterBattleResultPose(self.CurrentGridIndex, PoseFor(result, self.Enemy));
}

// ---- choosing what to do next ----

void BattleAIProcess::ProcessNextAction(float /*delta_time*/, bool has_arrived) {
  ChooseTarget();
  if (!m_TargetCharacter) {
    Wait();
    return;
  }
  if (m_pkBattleCharacter->IsEnablePlaySkill(m_TargetCharacter) && !m_pkBattleCharacter->CheckApplyBuff(Silence)) {
    PlaySkill();
    return;
  }
  switch (Fight::Instance().CheckAttackEnable(m_pkBattleCharacter, m_TargetCharacter)) {
    case AttackCheckType::AttackEnable: Attack(); break;
    case AttackCheckType::AttackDisable: Approach(has_arrived); break;
    case AttackCheckType::Wait: Wait(); break;
  }
}

// Chooses a new target if the unit has none, if the present target can't be attacked any more, or if the unit has been
// following this target for too long.
void BattleAIProcess::ChooseTarget() {
  constexpr float LongestChase = 5;  // seconds
  if (m_TargetCharacter && m_fChangeTargetTime >= LongestChase) {
    m_fChangeTargetTime = 0;
  } else if (m_TargetCharacter && m_TargetCharacter->IsEnableApplyBattleAction(/*check_hide=*/true)) {
    return;
  }
  m_TargetCharacter = Fight::Instance().FindEnemyCharacter(m_pkBattleCharacter);
}

void BattleAIProcess::PlaySkill() {
  const Ref<BattleCharacter> target = FindSkillTargetCharacter();
  if (!m_BattleSkill.m_bIsCellTargetSkill)
    m_BattleSkill.Play(target, m_TargetCharacter);
  else if (target)
    m_BattleSkill.Play(target->CurrentGridIndex, m_TargetCharacter);
  m_pkBattleCharacter->SetSkillPlay(target, 0);
}

void BattleAIProcess::Wait() {
  if (m_pkBattleCharacter->State != CharacterState::IDLE)
    m_pkBattleCharacter->SetWait(m_pkBattleCharacter->CurrentGridIndex);
}

// ---- walking ----

// Walks towards the target. A unit that has just reached a cell stays on its path if the path still leads to the target
// and the next cell is free. In all other cases, the unit looks for a new path.
void BattleAIProcess::Approach(bool has_arrived) {
  BattleCharacter& self = *m_pkBattleCharacter;
  const GridManager& grid = GridManager::Instance();
  if (has_arrived && !self.MovingPathList.empty()) {
    const List<int>& path = self.MovingPathList;
    ++self.MovingPathIndex;
    if (self.MovingPathIndex < std::ssize(path) - 1 && path.back() == m_TargetCharacter->CurrentGridIndex &&
        grid.IsEmptyGridCell(path[self.MovingPathIndex])) {
      TryWalkTo(path[self.MovingPathIndex]);
      return;
    }
  }
  self.ResetMovingPathInfo();
  self.MovingPathList = grid.GetFindPath(self.CurrentGridIndex, m_TargetCharacter->CurrentGridIndex);
  if (self.MovingPathList.empty()) {
    HandleBlockedPath();
  } else {
    TryWalkTo(self.MovingPathList[0]);
  }
}

// Called when no path leads to the target. If the unit can reach another enemy, this enemy becomes the target. If not,
// the unit walks towards the nearest free cell from which it can attack the present target. If it can't reach such a
// cell, it waits.
void BattleAIProcess::HandleBlockedPath() {
  BattleCharacter& self = *m_pkBattleCharacter;
  self.ResetMovingPathInfo();
  if (const auto reachable_enemy = FindEnableAttackNearEnemyCharacter(m_pkBattleCharacter)) {
    m_TargetCharacter = reachable_enemy;
    Wait();
    return;
  }
  self.MovingPathList = GridManager::Instance().FindEnableAttackEnemyCharacterGridIndex(m_pkBattleCharacter);
  if (self.MovingPathList.empty()) {
    Wait();
    return;
  }
  if (!self.CheckApplyBuff(Restriction)) {
    WalkTo(self.MovingPathList[0]);
    return;
  }
  m_TargetCharacter = nullptr;
  Wait();
}

// Walks to `cell`, the next cell of the path. Waits if the target stands there, or if a buff keeps the unit in place.
void BattleAIProcess::TryWalkTo(int cell) {
  if (cell == m_TargetCharacter->CurrentGridIndex) {
    Wait();
    return;
  }
  if (!m_pkBattleCharacter->CheckApplyBuff(Restriction)) {
    WalkTo(cell);
    return;
  }
  m_TargetCharacter = nullptr;
  m_pkBattleCharacter->ResetMovingPathInfo();
  Wait();
}

void BattleAIProcess::WalkTo(int cell) {
  m_pkBattleCharacter->SetMove(cell);
  const bool is_walking = m_pkBattleCharacter->FindMovePosition;  // false, for example, if the unit is stunned
  if (is_walking) GridManager::Instance().SetMoveReservationCharacterID(cell, m_pkBattleCharacter->CharacterID);
}

// ---- attacking ----

void BattleAIProcess::Attack() {
  BattleCharacter& self = *m_pkBattleCharacter;
  if (self.CheckApplyBuff(Blindness)) {
    Wait();
    return;
  }
  m_fChangeTargetTime = 0;
  ResetAttack();
  CountAttack();  // may run an action that sets m_bApplySpecialAttack
  if (m_bApplySpecialAttack) {
    self.SetSpecialAttack(m_TargetCharacter, 0);
  } else {
    self.SetAttack(m_TargetCharacter, 0);
  }
}

// An AttackCountAction buff with the value 3 runs its actions at every third attack of the unit.
void BattleAIProcess::CountAttack() {
  BattleCharacter& self = *m_pkBattleCharacter;
  if (!self.CheckApplyBuff(AttackCountAction)) return;
  ++m_iAttackCount;
  if (m_iAttackCount < static_cast<int>(self.GetApplyBuffValue(AttackCountAction, 0))) return;
  m_iAttackCount = 0;
  const List<int> actions = self.GetApplyBuffInfo(AttackCountAction)->m_ApplyActionList;
  for (const int action : actions) self.ProcessBattleAction(action);
}

void BattleAIProcess::ResetAttack() {
  m_fCurrentAttackTime = m_fAddSpecialAttackDamage = 0;
  m_bDoAttack = m_bApplySpecialAttack = false;
}

void BattleAIProcess::ProcessAttackAction(float delta_time) {
  m_fChangeTargetTime = 0;
  if (!m_TargetCharacter) return;
  m_fCurrentAttackTime += delta_time;
  if (m_fCurrentAttackTime < m_fAttackActiveTime) return;
  if (!std::exchange(m_bDoAttack, true)) Hit();
  if (m_fCurrentAttackTime < m_fAttackTotalTime) return;
  ResetAttack();
  if (!m_TargetCharacter || !m_TargetCharacter->IsEnableApplyBattleAction(/*check_hide=*/true)) {
    m_TargetCharacter = nullptr;
    Wait();
    return;
  }
  BattleCharacter& self = *m_pkBattleCharacter;
  switch (Fight::Instance().CheckAttackEnable(&self, m_TargetCharacter)) {
    case AttackCheckType::AttackEnable:
      if (self.MaxSP > 0 && self.SP >= self.MaxSP && !self.CheckApplyBuff(Silence)) {
        PlaySkill();
      } else {
        Attack();
      }
      break;
    case AttackCheckType::AttackDisable: Pursue(); break;
    case AttackCheckType::Wait: Wait(); break;
  }
}

// Follows a target that has left the attack range.
void BattleAIProcess::Pursue() {
  BattleCharacter& self = *m_pkBattleCharacter;
  self.ResetMovingPathInfo();
  self.MovingPathList = GridManager::Instance().GetFindPath(self.CurrentGridIndex, m_TargetCharacter->CurrentGridIndex);
  const bool has_path = !self.MovingPathList.empty();
  if (has_path && self.MovingPathList[0] == m_TargetCharacter->CurrentGridIndex) {
    // The target is on the next cell, but out of range, since the unit's attack range is 0. The unit attacks it all the
    // same: it is still in its attack state, so ProcessAttackAction continues with the next attack.
    return;
  }
  if (has_path && !self.CheckApplyBuff(Restriction)) {
    WalkTo(self.MovingPathList[0]);
    return;
  }
  m_TargetCharacter = nullptr;
  self.ResetMovingPathInfo();
  Wait();
}

void BattleAIProcess::Hit() {
  BattleCharacter& self = *m_pkBattleCharacter;
  const Ref<BattleCharacter> target = m_TargetCharacter;
  bool critical = false;
  const int damage = CalculateAttackDamage(critical);
  const int skill_points = static_cast<int>(self.GetCharacterStatValue(CharacterStat::IncreaseSP));
  if (m_eProjectTileType == E_PROJECTTILETYPE::Damage) {
    const float speed = ShotSpeed();
    m_BattleProjectTile.Shot(&self, {.ProjectTileType = E_PROJECTTILETYPE::Damage,
                                        .PT_StartCharacter = &self,
                                        .PT_EndCharacter = target,
                                        .AttackDamage = damage,
                                        .IncreaseSP = skill_points,
                                        .Speed = speed,
                                        .Critical = critical});
    if (m_bApplySpecialAttack) {
      self.ShotSpecialProjecttile(speed, 0);
    } else {
      self.ShotProjecttile(speed, 0);
    }
    return;
  }
  target->SetTakeDamage(damage, &self, critical,
      m_bApplySpecialAttack ? CharacterDamageType::SpecialAttack : CharacterDamageType::None,
      BattleCharacter::UnchangedSP, /*is_buff_damage=*/false);
  self.SetSP(self.GetIncreaseAfterSP(skill_points));
  if (auto chain = ProcessChainLightingAttack(target, damage)) m_BattleProjectTile.ShotChain(&self, *chain);
}

// A higher attack speed also makes shots fly faster.
float BattleAIProcess::ShotSpeed() const {
  const float added_speed = m_pkBattleCharacter->m_arrExtendStat[static_cast<size_t>(CharacterStat::AttackSpeed)];
  return m_fProjectTileSpeed * (1 + std::max(added_speed, 0.f));
}

int BattleAIProcess::CalculateAttackDamage(bool& is_critical) const {
  const auto value_of = [this](CharacterStat stat) { return m_pkBattleCharacter->GetCharacterStatValue(stat); };
  int damage = static_cast<int>(value_of(CharacterStat::AttackDamage));
  if (m_bApplySpecialAttack) damage += static_cast<int>(m_fAddSpecialAttackDamage);
  is_critical = engine::Random::Range(0, 100) < static_cast<int>(value_of(CharacterStat::CriticalStrikeChance));
  if (is_critical)
    damage = static_cast<int>(value_of(CharacterStat::CriticalDamage) * static_cast<float>(damage) + 0.5f);
  damage = static_cast<int>(m_fAttackDamagePer * static_cast<float>(damage));
  return damage == 0 ? 1 : damage;
}

std::optional<ProjectTileInfo> BattleAIProcess::ProcessChainLightingAttack(
    Ref<BattleCharacter> hit_unit, int damage, const List<int>& already_hit, int jumps_left) const {
  if (!hit_unit || !m_pkBattleCharacter || !m_pkBattleCharacter->CheckApplyBuff(ChainLighting)) return {};
  const auto buff = m_pkBattleCharacter->GetApplyBuffInfo(ChainLighting);
  const Ref<BattleCharacter> next = FindRandomFriendlyCharacter(hit_unit, already_hit);
  if (!next) return {};
  List<int> hit_units = already_hit;
  if (jumps_left == 0) {  // new lightning, which starts at the unit that the attack has hit
    // The buff's value contains two numbers: 320 means 3 jumps, each with 20% less damage than the attack.
    jumps_left = static_cast<int>(buff->m_fApplyValue / 100);
    damage -= static_cast<int>(std::fmod(buff->m_fApplyValue, 100.f) * 0.01f * static_cast<float>(damage));
    hit_units = {hit_unit->CharacterID};
  }
  const auto row = TBL::BUFFDATA_TABLE::FindById(buff->m_iBuffID);
  if (damage <= 0 || jumps_left <= 0 || !row) return {};
  hit_units.push_back(next->CharacterID);
  return ProjectTileInfo{.ProjectTileType = E_PROJECTTILETYPE::Chain,
      .PT_StartCharacter = hit_unit,
      .PT_EndCharacter = next,
      .AttackDamage = damage,
      .Speed = row->ApplyValue2,
      .ChainCount = jumps_left,
      .ChainCharacterList = std::move(hit_units)};
}
