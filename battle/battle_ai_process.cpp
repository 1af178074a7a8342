#include "battle/battle_ai_process.h"

#include "battle/battle_character.h"
#include "battle/battle_manager.h"
#include "battle/grid_manager.h"
#include "engine/random.h"
#include "tables/character_tables.h"

void BattleAIProcess::SetActiveProcess(
    bool bActive, Ref<BattleCharacter> character, int iTableID, int, int, float AttackDamagePer) {
  ResetData();
  if (!bActive || !character) return;
  m_bActiveAIProcess = true, m_fAttackDamagePer = AttackDamagePer;
  m_pkBattleCharacter = character;
  GridManager::Instance().SetLocatedCharacterIDByIndex(character->CurrentGridIndex, character->CharacterID);
  const auto row = TBL::CHARACTERCOMMONDATA_TABLE::FindById(iTableID);
  if (row) m_fAttackTotalTime = row->AttackTotalTime, m_fAttackActiveTime = row->AttackTime;
}

void BattleAIProcess::UpdateBattleAIProcess(float fDeltaTime, BattleResultType eResultType) {
  if (!m_pkBattleCharacter) return;
  BattleCharacter& self = *m_pkBattleCharacter;
  if (eResultType != BattleResultType::None) {
    if (!self.Live || self.State == CharacterState::NONE) return;
    m_TargetCharacter = nullptr;
    self.State = CharacterState::NONE;
    const bool won = eResultType == (self.Enemy ? BattleResultType::BlueWin : BattleResultType::RedWin);
    return self.CharacterBattleResultPose(self.CurrentGridIndex, eResultType == BattleResultType::Draw
                                                                     ? BattleResultPoseType::Draw
                                                                 : won ? BattleResultPoseType::Win
                                                                       : BattleResultPoseType::Lose);
  }
  if (!self.Live) return;
  switch (self.State) {
    case CharacterState::FOLLOW: m_fChangeTargetTime += fDeltaTime; break;
    case CharacterState::IDLE: ProcessNextAction(0, false); break;
    case CharacterState::ATTACK: ProcessAttackAction(fDeltaTime); break;
    default: break;
  }
}

// ---- deciding -----------------------------------------------------------------------------

void BattleAIProcess::ProcessNextAction(float, bool IsMovingArriveProcess) {
  ChooseTarget();
  if (!m_TargetCharacter) return Wait();
  switch (BattleManager::Instance().CheckAttackEnable(m_pkBattleCharacter, m_TargetCharacter)) {
    case AttackCheckType::AttackEnable: return Attack();
    case AttackCheckType::AttackDisable: return Approach(IsMovingArriveProcess);
    case AttackCheckType::Wait: return Wait();
  }
}

void BattleAIProcess::ChooseTarget() {
  constexpr float Patience = 5;
  const bool keeps = m_TargetCharacter && m_fChangeTargetTime < Patience;
  if (m_fChangeTargetTime >= Patience) m_fChangeTargetTime = 0;
  if (!keeps || !m_TargetCharacter->IsEnableApplyBattleAction(true))
    m_TargetCharacter = BattleManager::Instance().FindEnemyCharacter(m_pkBattleCharacter);
}

void BattleAIProcess::Wait() {
  if (m_pkBattleCharacter->State != CharacterState::IDLE)
    m_pkBattleCharacter->SetWait(m_pkBattleCharacter->CurrentGridIndex);
}

// Goes on along its path while the target stands where it led, else takes a new one.
void BattleAIProcess::Approach(bool arrived) {
  BattleCharacter& self = *m_pkBattleCharacter;
  const GridManager& grid = GridManager::Instance();
  List<int>& path = self.MovingPathList;
  if (arrived && ++self.MovingPathIndex < std::ssize(path) - 1 && path.back() == m_TargetCharacter->CurrentGridIndex &&
      grid.IsEmptyGridCell(path[self.MovingPathIndex]))
    return StepTo(path[self.MovingPathIndex]);
  self.MovingPathIndex = 0;
  path = grid.GetFindPath(self.CurrentGridIndex, m_TargetCharacter->CurrentGridIndex);
  path.empty() ? Wait() : StepTo(path[0]);
}

void BattleAIProcess::StepTo(int cell) {
  if (cell == m_TargetCharacter->CurrentGridIndex) return Wait();
  m_pkBattleCharacter->SetMove(cell);
  GridManager::Instance().SetMoveReservationCharacterID(cell, m_pkBattleCharacter->CharacterID);
}

// ---- hitting ------------------------------------------------------------------------------

void BattleAIProcess::Attack() {
  m_fChangeTargetTime = m_fCurrentAttackTime = 0;
  m_bDoAttack = false;
  m_pkBattleCharacter->SetAttack(m_TargetCharacter, 0);
}

void BattleAIProcess::ProcessAttackAction(float fDeltaTime) {
  m_fChangeTargetTime = 0;
  if (!m_TargetCharacter) return;
  BattleCharacter& self = *m_pkBattleCharacter;
  m_fCurrentAttackTime += fDeltaTime;
  if (m_fCurrentAttackTime < m_fAttackActiveTime) return;
  if (!std::exchange(m_bDoAttack, true)) {
    bool critical = false;
    const int damage = CalculateAttackDamage(critical);
    m_TargetCharacter->SetTakeDamage(damage, &self, critical, CharacterDamageType::None, -1, false);
    self.SetSP(self.GetIncreaseAfterSP(static_cast<int>(self.GetCharacterStatValue(CharacterStat::IncreaseSP))));
  }
  if (m_fCurrentAttackTime < m_fAttackTotalTime) return;
  m_fCurrentAttackTime = 0, m_bDoAttack = false;
  if (!m_TargetCharacter->IsEnableApplyBattleAction(true)) return m_TargetCharacter = nullptr, Wait();
  if (BattleManager::Instance().CheckAttackEnable(&self, m_TargetCharacter) == AttackCheckType::AttackEnable)
    Attack();
  else
    Approach(false);
}

int BattleAIProcess::CalculateAttackDamage(bool& bResultCritical) const {
  const auto stat = [this](CharacterStat which) { return m_pkBattleCharacter->GetCharacterStatValue(which); };
  const int damage = static_cast<int>(stat(CharacterStat::AttackDamage));
  bResultCritical = engine::Random::Range(0, 100) < static_cast<int>(stat(CharacterStat::CriticalStrikeChance));
  const int dealt = bResultCritical
                        ? static_cast<int>(stat(CharacterStat::CriticalDamage) * static_cast<float>(damage) + 0.5f)
                        : damage;
  return dealt == 0 ? 1 : dealt;
}
