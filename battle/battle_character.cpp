// The functions of BattleCharacter that apply support cards, switch the unit's AI on and off, and make the unit walk.
#include "battle/battle_character.h"

#include "battle/fight.h"
#include "battle/grid_manager.h"
#include "tables/character_tables.h"

COMPONENT(BattleCharacter, ManagedPrefab) {}

// ---- entering a battle ----

List<int> BattleCharacter::SetApplySupportCard() {
  List<int> given_buffs;
  const auto give = [&](const List<int>& buffs) {
    for (const int id : buffs)
      if (const auto buff = TBL::BUFFDATA_TABLE::FindById(id)) {
        TakeBuff(id, buff->ApplyValue, /*take=*/true);
        given_buffs.push_back(id);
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
  return given_buffs;
}

void BattleCharacter::SetActivePVEAIProcess(
    bool is_active, int card_id, int grade, int level, float attack_damage_factor) {
  ChangeCharacterState(CharacterState::IDLE);
  m_pkBattleAIProcess.SetActiveProcess(
      is_active, is_active ? this : nullptr, card_id, grade, level, attack_damage_factor);
}

// ---- walking ----

void BattleCharacter::OnFrame() {
  if (InitBattleData) ProcessCharacterStateUpdate(engine::Clock::delta);
}

void BattleCharacter::ProcessCharacterStateUpdate(float delta_time) {
  if (IsCurrentDash()) {
    ProcessCharacterDashAction(delta_time);
    return;
  }
  if (CharacterPushEndInfo.IsCurrentPushEnd) {
    AdvancePush(delta_time);
    return;
  }
  if (State != CharacterState::FOLLOW) return;
  if (Fight::UsesPveRules() && CheckApplyBuff(E_BUFFTYPE::Restriction)) {
    StopWalking();
    return;
  }
  if (FindMovePosition) Walk(delta_time);
}

void BattleCharacter::OccupyCell(int cell) {
  GridManager& grid = GridManager::Instance();
  // The previous cell is not freed if another unit already stands there.
  if (grid.GetLocatedCharacterID(CurrentGridIndex) == CharacterID)
    grid.SetLocatedCharacterIDByIndex(CurrentGridIndex, 0);
  CurrentGridIndex = cell;
  grid.SetLocatedCharacterIDByIndex(cell, CharacterID);
}

// Called when a walk ends. Without this, the cell to which the unit was walking would stay reserved, and no other unit
// could enter it any more.
void BattleCharacter::ReleaseDestination() {
  if (!FindMovePosition || !Fight::Instance().IsFightCalculatedHere()) return;
  GridManager& grid = GridManager::Instance();
  const int destination = grid.GetGridIndex(MovingPosition);
  if (destination != -1 && grid.MapTileNodes[destination].iMoveReservationCharacterID == CharacterID)
    grid.SetMoveReservationCharacterID(destination, 0);
}

void BattleCharacter::StopWalking() {
  m_pkBattleAIProcess.m_TargetCharacter = nullptr;
  ResetMovingPathInfo();
  SetWait(CurrentGridIndex);
  OccupyCell(CurrentGridIndex);
}

// A MoveSpeed of up to 1 is the number of seconds per cell. A higher MoveSpeed is a speed.
static float SecondsPerCell(float move_speed) {
  if (move_speed <= 1) return move_speed;
  if (move_speed <= 3) return 0.6f;
  return move_speed <= 4 ? 0.5f : 0.4f;
}

void BattleCharacter::Walk(float elapsed) {
  constexpr float ArrivalDistance = 0.2f;  // world units
  const Vector3 remaining = MovingPosition - WorldPosition(object());
  if (engine::Length(remaining) <= ArrivalDistance) {
    Arrive();
    return;
  }
  const float cell_time = SecondsPerCell(GetCharacterStatValue(CharacterStat::MoveSpeed));
  if (cell_time <= 0) return;
  if (Fight::UsesPveRules()) {
    // The unit occupies its destination cell as soon as it has crossed the border of this cell. During a diagonal step,
    // the unit may first cross a neighbouring cell. It must not occupy that cell, since another unit may stand there.
    const GridManager& grid = GridManager::Instance();
    const int here = grid.GetGridIndex(WorldPosition(object()));
    if (here != -1 && here != CurrentGridIndex && here == grid.GetGridIndex(MovingPosition)) OccupyCell(here);
  }
  const float step = std::min(MovingDistance * elapsed / cell_time, engine::Length(remaining));
  const Vector3 position = MovingPosition - remaining;
  SetWorldPosition(object(), position + engine::Normalized(remaining) * step);
}

void BattleCharacter::Arrive() {
  Face(MovingPosition);
  SetWorldPosition(object(), MovingPosition);
  if (Fight::Instance().IsFightCalculatedHere()) {
    ReleaseDestination();
    OccupyCell(GridManager::Instance().GetGridIndex(MovingPosition));
  }
  FindMovePosition = false;
  MovingDistance = 0;
  if (Fight::Instance().IsFightCalculatedHere())
    m_pkBattleAIProcess.ProcessNextAction(engine::Clock::delta, !MovingPathList.empty());
}
