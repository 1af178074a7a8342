// How a unit enters a battle, and how it walks.
#include "battle/battle_character.h"

#include "battle/fight.h"
#include "battle/grid_manager.h"
#include "tables/character_tables.h"

COMPONENT(BattleCharacter, ManagedPrefab) {}

// ---- entering a battle ----

List<int> BattleCharacter::SetApplySupportCard() {
  List<int> given;
  const auto give = [&](const List<int>& buffs) {
    for (const int id : buffs)
      if (const auto buff = TBL::BUFFDATA_TABLE::FindById(id)) {
        TakeBuff(id, buff->ApplyValue, true);
        given.push_back(id);
      }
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

void BattleCharacter::SetActivePVEAIProcess(bool bActive, int iTableID, int iGrade, int iLevel, float AttackDamagePer) {
  ChangeCharacterState(CharacterState::IDLE);
  m_pkBattleAIProcess.SetActiveProcess(bActive, bActive ? this : nullptr, iTableID, iGrade, iLevel, AttackDamagePer);
}

// ---- walking ----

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

// Clears the old cell only if it still belongs to this unit: another one may stand there already.
void BattleCharacter::StandOn(int cell) {
  GridManager& grid = GridManager::Instance();
  if (grid.GetLocatedCharacterID(CurrentGridIndex) == CharacterID)
    grid.SetLocatedCharacterIDByIndex(CurrentGridIndex, 0);
  CurrentGridIndex = cell;
  grid.SetLocatedCharacterIDByIndex(cell, CharacterID);
}

// Releases the cell to which the unit was walking. If it stayed reserved, no unit could enter it any more.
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
  const float step = speed <= 1 ? speed : speed <= 3 ? 0.6f : speed <= 4 ? 0.5f : 0.4f;  // seconds per cell
  if (step <= 0) return;
  if (Fight::IsMaze()) {
    // Only the goal counts: a diagonal step passes a corner, where rounding may give the cell of another unit.
    const GridManager& grid = GridManager::Instance();
    const int here = grid.GetGridIndex(WorldPosition(object()));
    if (here != -1 && here != CurrentGridIndex && here == grid.GetGridIndex(MovingPosition)) StandOn(here);
  }
  const float further = std::min(MovingDistance * elapsed / step, engine::Length(way));  // never past the goal
  SetWorldPosition(object(), MovingPosition - way + engine::Normalized(way) * further);
}

void BattleCharacter::Arrive() {
  Face(MovingPosition);
  SetWorldPosition(object(), MovingPosition);
  if (Fight::Instance().IsJudge()) {
    GiveGoalBack();
    StandOn(GridManager::Instance().GetGridIndex(MovingPosition));
  }
  FindMovePosition = false;
  MovingDistance = 0;
  if (Fight::Instance().IsJudge()) m_pkBattleAIProcess.ProcessNextAction(engine::Clock::delta, !MovingPathList.empty());
}
