#include "battle/battle_ai_process.h"

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/grid_manager.h"
#include "engine/random.h"
#include "tables/card_tables.h"

using enum E_BUFFTYPE;

void BattleAIProcess::SetActiveProcess(
    bool bActive, Ref<BattleCharacter> pBattleCharacter, int iTableID, int iGrade, int iLevel, float AttackDamagePer) {
  if (!bActive) return ResetData();
  if (!pBattleCharacter) return;
  m_pkBattleCharacter = pBattleCharacter;
  m_TargetCharacter = nullptr;
  m_fAttackDamagePer = AttackDamagePer;
  m_bActiveAIProcess = true;
  GridManager::Instance().SetLocatedCharacterIDByIndex(
      pBattleCharacter->CurrentGridIndex, pBattleCharacter->CharacterID);
  InitializeTableData(pBattleCharacter, iTableID, iGrade, iLevel);
}

void BattleAIProcess::InitializeTableData(Ref<BattleCharacter> TempCharacter, int iTableID, int iGrade, int iLevel) {
  const auto common = TBL::CHARACTERCOMMONDATA_TABLE::FindById(iTableID);
  if (!common || !TempCharacter) return;
  m_fDefaultAttackTotalTime = m_fAttackTotalTime = common->AttackTotalTime;
  m_fDefaultAttackActiveTime = m_fAttackActiveTime = common->AttackTime;
  m_eProjectTileType = common->ProjectTileType;
  m_fProjectTileSpeed = common->ProjectTileSpeed;
  m_fDashDurationTime = common->DashDurationTime;
  if (static_cast<int>(TempCharacter->GetCharacterStatValue(CharacterStat::MaxSP)) > 0)
    if (const auto skill = TBL::SKILLDATA_TABLE::FindById(TBL::StatsKey(iTableID, iGrade, iLevel)))
      m_BattleSkill.InitializeSkillInfo(TempCharacter, skill, common);
  m_BattleJumpMoveInfo.InitialzeInfo(TempCharacter);
  m_BattleDragMoveInfo.InitialzeInfo(TempCharacter);
}

// ---- a step ----

void BattleAIProcess::UpdateBattleAIProcess(float fDeltaTime, BattleResultType eResultType) {
  if (!m_bActiveAIProcess || !m_pkBattleCharacter) return;
  BattleCharacter& self = *m_pkBattleCharacter;
  const bool decided = eResultType != BattleResultType::None;
  if (m_BattleProjectTile.IsShot()) {
    if (decided) {
      m_BattleProjectTile.Reset();
    } else {
      m_BattleProjectTile.ProcessBattleProjectTile(fDeltaTime);
    }
  }
  if (decided) {
    EndAll();
    if (self.Live && self.State != CharacterState::NONE) TakePose(eResultType);
    return;
  }
  self.ProcessApplyBuff(fDeltaTime);
  self.ProcessCountAction();
  if (!self.Live) return EndAll();
  if (m_BattleSkill.m_bIsSkillPlay) return m_BattleSkill.ProcessBattleSkill(fDeltaTime);
  if (m_BattleJumpMoveInfo.IsJumpMove()) return m_BattleJumpMoveInfo.ProcessJumpMove(fDeltaTime);
  if (m_BattleDragMoveInfo.IsDragMove()) return m_BattleDragMoveInfo.ProcessDragMove(fDeltaTime);
  if (self.CheckApplyBuff(Stun)) return;
  if (m_BattleRevivalInfo.m_bEnableRevivalProcess) return m_BattleRevivalInfo.ProcessCharacterRevival(fDeltaTime);
  switch (self.State) {
    case CharacterState::FOLLOW: m_fChangeTargetTime += fDeltaTime; break;
    case CharacterState::IDLE: ProcessNextAction(fDeltaTime, false); break;
    case CharacterState::ATTACK:
    case CharacterState::SPECIAL_ATTACK: ProcessAttackAction(fDeltaTime); break;
    default: break;
  }
}

// Cancels all that the unit is doing, when the fight is decided or the unit has died.
void BattleAIProcess::EndAll() {
  m_pkBattleCharacter->DeleteAllApplyBuff();
  m_pkBattleCharacter->DeleteAllOneApplyBuff();
  if (m_BattleSkill.m_bIsSkillPlay) m_BattleSkill.Stop();
  m_BattleJumpMoveInfo.ResetData();
  m_BattleDragMoveInfo.ResetData();
  m_BattleRevivalInfo.ResetData();
}

void BattleAIProcess::TakePose(BattleResultType result) {
  BattleCharacter& self = *m_pkBattleCharacter;
  m_TargetCharacter = nullptr;
  self.State = CharacterState::NONE;
  const BattleResultType victory = self.Enemy ? BattleResultType::BlueWin : BattleResultType::RedWin;
  self.CharacterBattleResultPose(self.CurrentGridIndex, result == BattleResultType::Draw ? BattleResultPoseType::Draw
                                                        : result == victory              ? BattleResultPoseType::Win
                                                                                         : BattleResultPoseType::Lose);
}

// ---- deciding ----

void BattleAIProcess::ProcessNextAction(float /*fDeltaTime*/, bool IsMovingArriveProcess) {
  ChooseTarget();
  if (!m_TargetCharacter) return Wait();
  if (m_pkBattleCharacter->IsEnablePlaySkill(m_TargetCharacter) && !m_pkBattleCharacter->CheckApplyBuff(Silence))
    return PlaySkill();
  switch (Fight::Instance().CheckAttackEnable(m_pkBattleCharacter, m_TargetCharacter)) {
    case AttackCheckType::AttackEnable: return Attack();
    case AttackCheckType::AttackDisable: return Approach(IsMovingArriveProcess);
    case AttackCheckType::Wait: return Wait();
  }
}

// Keeps a target that can be attacked, unless the unit has walked after it for too long.
void BattleAIProcess::ChooseTarget() {
  constexpr float Patience = 5;
  if (m_TargetCharacter && m_fChangeTargetTime >= Patience)
    m_fChangeTargetTime = 0;
  else if (m_TargetCharacter && m_TargetCharacter->IsEnableApplyBattleAction(true))
    return;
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

// Continues on the current path while it still leads to the target, else takes a new one.
void BattleAIProcess::Approach(bool arrived) {
  BattleCharacter& self = *m_pkBattleCharacter;
  const GridManager& grid = GridManager::Instance();
  const List<int>& path = self.MovingPathList;
  if (arrived && !path.empty() && ++self.MovingPathIndex < std::ssize(path) - 1 &&
      path.back() == m_TargetCharacter->CurrentGridIndex && grid.IsEmptyGridCell(path[self.MovingPathIndex]))
    return StepTo(path[self.MovingPathIndex]);
  self.ResetMovingPathInfo();
  self.MovingPathList = grid.GetFindPath(self.CurrentGridIndex, m_TargetCharacter->CurrentGridIndex);
  if (path.empty()) {
    FindAnotherWay();
  } else {
    StepTo(path[0]);
  }
}

// No path leads to the target: chooses another target, or walks to a cell from which this one is within attack range.
void BattleAIProcess::FindAnotherWay() {
  BattleCharacter& self = *m_pkBattleCharacter;
  self.ResetMovingPathInfo();
  if (const auto other = FindEnableAttackNearEnemyCharacter(m_pkBattleCharacter)) {
    m_TargetCharacter = other;
    return Wait();
  }
  self.MovingPathList = GridManager::Instance().FindEnableAttackEnemyCharacterGridIndex(m_pkBattleCharacter);
  if (self.MovingPathList.empty()) return Wait();
  if (!self.CheckApplyBuff(Restriction)) return WalkTo(self.MovingPathList[0]);
  m_TargetCharacter = nullptr;
  Wait();
}

void BattleAIProcess::StepTo(int cell) {
  if (cell == m_TargetCharacter->CurrentGridIndex) return Wait();
  if (!m_pkBattleCharacter->CheckApplyBuff(Restriction)) return WalkTo(cell);
  m_TargetCharacter = nullptr;
  m_pkBattleCharacter->ResetMovingPathInfo();
  Wait();
}

// Reserves the cell only if the unit really starts to walk: otherwise nothing would release it.
void BattleAIProcess::WalkTo(int cell) {
  m_pkBattleCharacter->SetMove(cell);
  if (m_pkBattleCharacter->FindMovePosition)
    GridManager::Instance().SetMoveReservationCharacterID(cell, m_pkBattleCharacter->CharacterID);
}

// ---- hitting ----

void BattleAIProcess::Attack() {
  BattleCharacter& self = *m_pkBattleCharacter;
  if (self.CheckApplyBuff(Blindness)) return Wait();
  m_fChangeTargetTime = 0;
  BeginCycle();
  if (const auto buff = self.CheckApplyBuff(AttackCountAction) ? self.GetApplyBuffInfo(AttackCountAction) : nullptr)
    if (++m_iAttackCount >= static_cast<int>(self.GetApplyBuffValue(AttackCountAction, 0))) {
      m_iAttackCount = 0;  // before the actions, which may start another attack
      for (const int action : List<int>(buff->m_ApplyActionList)) self.ProcessBattleAction(action);
    }
  if (m_bApplySpecialAttack) {
    self.SetSpecialAttack(m_TargetCharacter, 0);
  } else {
    self.SetAttack(m_TargetCharacter, 0);
  }
}

void BattleAIProcess::BeginCycle() {
  m_fCurrentAttackTime = m_fAddSpecialAttackDamage = 0;
  m_bDoAttack = m_bApplySpecialAttack = false;
}

void BattleAIProcess::ProcessAttackAction(float fDeltaTime) {
  m_fChangeTargetTime = 0;
  if (!m_TargetCharacter) return;
  m_fCurrentAttackTime += fDeltaTime;
  if (m_fCurrentAttackTime < m_fAttackActiveTime) return;
  if (!std::exchange(m_bDoAttack, true)) Hit();
  if (m_fCurrentAttackTime < m_fAttackTotalTime) return;
  BeginCycle();
  if (!m_TargetCharacter || !m_TargetCharacter->IsEnableApplyBattleAction(true))
    return m_TargetCharacter = nullptr, Wait();
  BattleCharacter& self = *m_pkBattleCharacter;
  switch (Fight::Instance().CheckAttackEnable(&self, m_TargetCharacter)) {
    case AttackCheckType::AttackEnable:
      return self.MaxSP > 0 && self.SP >= self.MaxSP && !self.CheckApplyBuff(Silence) ? PlaySkill() : Attack();
    case AttackCheckType::AttackDisable: return Pursue();
    case AttackCheckType::Wait: return Wait();
  }
}

// Follows a target that has left the attack range.
void BattleAIProcess::Pursue() {
  BattleCharacter& self = *m_pkBattleCharacter;
  self.ResetMovingPathInfo();
  self.MovingPathList = GridManager::Instance().GetFindPath(self.CurrentGridIndex, m_TargetCharacter->CurrentGridIndex);
  const bool leads = !self.MovingPathList.empty();
  if (leads && self.MovingPathList[0] == m_TargetCharacter->CurrentGridIndex) return;
  if (leads && !self.CheckApplyBuff(Restriction)) return WalkTo(self.MovingPathList[0]);
  m_TargetCharacter = nullptr;
  self.ResetMovingPathInfo();
  Wait();
}

void BattleAIProcess::Hit() {
  BattleCharacter& self = *m_pkBattleCharacter;
  const Ref<BattleCharacter> target = m_TargetCharacter;
  bool critical = false;
  const int damage = CalculateAttackDamage(critical);
  const int points = static_cast<int>(self.GetCharacterStatValue(CharacterStat::IncreaseSP));
  if (m_eProjectTileType == E_PROJECTTILETYPE::Damage) {
    const float speed = ShotSpeed();
    m_BattleProjectTile.Shot(&self, {.ProjectTileType = E_PROJECTTILETYPE::Damage,
                                        .PT_StartCharacter = &self,
                                        .PT_EndCharacter = target,
                                        .AttackDamage = damage,
                                        .IncreaseSP = points,
                                        .Speed = speed,
                                        .Critical = critical});
    return m_bApplySpecialAttack ? self.ShotSpecialProjecttile(speed, 0) : self.ShotProjecttile(speed, 0);
  }
  target->SetTakeDamage(damage, &self, critical,
      m_bApplySpecialAttack ? CharacterDamageType::SpecialAttack : CharacterDamageType::None, -1, false);
  self.SetSP(self.GetIncreaseAfterSP(points));
  if (auto chain = ProcessChainLightingAttack(target, damage, {}, 0)) m_BattleProjectTile.ShotChain(&self, *chain);
}

// A higher attack speed also makes shots fly faster.
float BattleAIProcess::ShotSpeed() const {
  const float haste = m_pkBattleCharacter->m_arrExtendStat[static_cast<size_t>(CharacterStat::AttackSpeed)];
  return m_fProjectTileSpeed * (1 + std::max(haste, 0.f));
}

int BattleAIProcess::CalculateAttackDamage(bool& bResultCritical) const {
  const auto stat = [this](CharacterStat which) { return m_pkBattleCharacter->GetCharacterStatValue(which); };
  int damage = static_cast<int>(stat(CharacterStat::AttackDamage));
  if (m_bApplySpecialAttack) damage += static_cast<int>(m_fAddSpecialAttackDamage);
  bResultCritical = engine::Random::Range(0, 100) < static_cast<int>(stat(CharacterStat::CriticalStrikeChance));
  if (bResultCritical)
    damage = static_cast<int>(stat(CharacterStat::CriticalDamage) * static_cast<float>(damage) + 0.5f);
  damage = static_cast<int>(m_fAttackDamagePer * static_cast<float>(damage));
  return damage == 0 ? 1 : damage;
}

std::optional<ProjectTileInfo> BattleAIProcess::ProcessChainLightingAttack(Ref<BattleCharacter> TargetCharacter,
    int AttackDamage, const List<int>& ChainCharacterList, int NewChainCount) const {
  if (!TargetCharacter || !m_pkBattleCharacter || !m_pkBattleCharacter->CheckApplyBuff(ChainLighting)) return {};
  const auto buff = m_pkBattleCharacter->GetApplyBuffInfo(ChainLighting);
  const Ref<BattleCharacter> next = FindRandomFriendlyCharacter(TargetCharacter, ChainCharacterList);
  if (!next) return {};
  List<int> hit = ChainCharacterList;
  if (NewChainCount == 0) {  // the value 320 means 3 jumps, all with 20% less damage
    NewChainCount = static_cast<int>(buff->m_fApplyValue / 100);
    AttackDamage -= static_cast<int>(std::fmod(buff->m_fApplyValue, 100.f) * 0.01f * static_cast<float>(AttackDamage));
    hit = {TargetCharacter->CharacterID};
  }
  const auto row = TBL::BUFFDATA_TABLE::FindById(buff->m_iBuffID);
  if (AttackDamage <= 0 || NewChainCount <= 0 || !row) return {};
  hit.push_back(next->CharacterID);
  return ProjectTileInfo{.ProjectTileType = E_PROJECTTILETYPE::Chain,
      .PT_StartCharacter = TargetCharacter,
      .PT_EndCharacter = next,
      .AttackDamage = AttackDamage,
      .Speed = row->ApplyValue2,
      .ChainCount = NewChainCount,
      .ChainCharacterList = std::move(hit)};
}
