// The cells on which units stand after dashes, drags and pushes, and the cells in the areas of skills, actions and
// traps.
#include "battle/grid_manager.h"
#include "tables/skill_tables.h"

List<int> GridManager::GetSquare(int iIndex, int iRange) const {
  List<int> cells;
  const int middle_row = GetRow(iIndex), middle_column = GetColumn(iIndex);
  for (int row = std::max(middle_row - iRange, 0); row <= std::min(middle_row + iRange, Rows - 1); ++row)
    for (int column = std::max(middle_column - iRange, 0); column <= std::min(middle_column + iRange, Columns - 1);
        ++column)
      cells.push_back(GetGridIndex(row, column));
  return cells;
}

// ---- the cell after a dash, drag or push ----

// Returns the nearest empty cell around `end`. If there is none within MaxRange cells, returns `start`. Returns -1 if
// `start` is also too far away, or if it is the same cell as `end`.
int GridManager::NearestEmptyCell(int start, int end) const {
  constexpr int MaxRange = 4;  // cells
  for (int range = 1; range <= MaxRange; ++range)
    for (const int cell : GetSquare(end, range))
      if (cell != end && IsEmptyGridCell(cell)) return cell;
  return start != end && CheckIncludeRange(end, start, MaxRange) ? start : -1;
}

int GridManager::FindDragAfterCellIndex(int iDragStartIndex, int iDragEndIndex) const {
  return iDragStartIndex == -1 || iDragEndIndex == -1 ? -1 : NearestEmptyCell(iDragStartIndex, iDragEndIndex);
}

int GridManager::FindPushEndAfterCellIndex(int iPushStartIndex, int iPushEndIndex) const {
  if (iPushStartIndex == -1 || iPushEndIndex == -1) return -1;
  if (iPushEndIndex == iPushStartIndex || IsEmptyGridCell(iPushEndIndex)) return iPushEndIndex;
  return NearestEmptyCell(/*start=*/-1, iPushEndIndex);
}

// Returns the first empty cell behind `iDashEndIndex`, in the direction of the dash. If there is none, returns the
// result of NearestEmptyCell.
int GridManager::FindDashAfterCellIndex(int iDashStartIndex, int iDashEndIndex) const {
  if (iDashStartIndex == -1 || iDashEndIndex == -1) return -1;
  const Vector3 end = GetBattleZoneCellPosition(iDashEndIndex);
  const Vector3 step = engine::Normalized(end - GetBattleZoneCellPosition(iDashStartIndex));
  if (step != Vector3())
    for (Vector3 position = end + step; GetGridIndex(position) != -1; position = position + step)
      if (const int cell = GetGridIndex(position); cell != iDashStartIndex && IsEmptyGridCell(cell)) return cell;
  return NearestEmptyCell(iDashStartIndex, iDashEndIndex);
}

// ---- areas ----

float GridManager::GetAngle(const Vector3& Vector_1, const Vector3& Vector_2) {
  constexpr float DegreesPerRadian = 57.29579f;
  // The caller truncates the angle to an int. Because of the added 0.5, this rounds it.
  return std::acos(std::clamp(engine::Dot(Vector_1, Vector_2), -1.f, 1.f)) * DegreesPerRadian + 0.5f;
}

List<int> GridManager::GetIncludeCellIndexRangeType(
    int iAttackerCell, int iTargetCell, E_TARGETRANGETYPE eRangeType, BattleLocationType eLocationType) const {
  if (iAttackerCell == -1 || iTargetCell == -1) return {};
  List<int> cells{iTargetCell};
  const auto add_at_offset = [&](int rows, int columns) {  // from the target's cell
    const int cell = GetGridIndex(GetRow(iTargetCell) + rows, GetColumn(iTargetCell) + columns);
    if (cell != -1) cells.push_back(cell);
  };
  // Adds the cells beside the target (`angle` = 90) or behind it (`angle` = 180), as seen from the attacker.
  const auto add_at_angle = [&](int angle, int range) {
    const Vector3 target = GetBattleZoneCellPosition(iTargetCell);
    const Vector3 to_attacker = engine::Normalized(GetBattleZoneCellPosition(iAttackerCell) - target);
    for (const int cell : GetSquare(iTargetCell, range)) {
      if (cell == iTargetCell) continue;
      const Vector3 to_cell = engine::Normalized(GetBattleZoneCellPosition(cell) - target);
      if (static_cast<int>(GetAngle(to_attacker, to_cell)) == angle) cells.push_back(cell);
    }
  };
  switch (eRangeType) {
    case E_TARGETRANGETYPE::TargetAndSide: add_at_angle(90, 1); break;
    case E_TARGETRANGETYPE::TargetAndBack: add_at_angle(180, 1); break;
    case E_TARGETRANGETYPE::TargetAndBackX2: add_at_angle(180, 2); break;
    case E_TARGETRANGETYPE::Cross:
      add_at_offset(1, 0);
      add_at_offset(-1, 0);
      add_at_offset(0, -1);
      add_at_offset(0, 1);
      break;
    case E_TARGETRANGETYPE::TargetUpperLeftSquare: {
      if (eLocationType != BattleLocationType::South && eLocationType != BattleLocationType::North) break;
      const int forward = eLocationType == BattleLocationType::South ? 1 : -1;
      add_at_offset(0, -forward);
      add_at_offset(forward, 0);
      add_at_offset(forward, -forward);
      break;
    }
    default: break;
  }
  return cells;
}
