// The cells where dashes, drags and pushes end, and the cells that areas cover.
#include "battle/grid_manager.h"
#include "tables/skill_tables.h"

List<int> GridManager::GetSquare(int iIndex, int iRange) const {
  List<int> cells;
  const int row = GetRow(iIndex), column = GetColumn(iIndex);
  for (int up = std::max(row - iRange, 0); up <= std::min(row + iRange, Rows - 1); ++up)
    for (int across = std::max(column - iRange, 0); across <= std::min(column + iRange, Columns - 1); ++across)
      cells.push_back(GetGridIndex(up, across));
  return cells;
}

// ---- landing ----

// The nearest empty cell around the end, or else the start if it is within reach.
int GridManager::NearestEmptyCell(int start, int end) const {
  constexpr int Reach = 4;
  for (int range = 1; range <= Reach; ++range)
    for (const int cell : GetSquare(end, range))
      if (cell != end && IsEmptyGridCell(cell)) return cell;
  return start != end && CheckIncludeRange(end, start, Reach) ? start : -1;
}

int GridManager::FindDragAfterCellIndex(int iDragStartIndex, int iDragEndIndex) const {
  return iDragStartIndex == -1 || iDragEndIndex == -1 ? -1 : NearestEmptyCell(iDragStartIndex, iDragEndIndex);
}

int GridManager::FindPushEndAfterCellIndex(int iPushStartIndex, int iPushEndIndex) const {
  if (iPushStartIndex == -1 || iPushEndIndex == -1) return -1;
  if (iPushEndIndex == iPushStartIndex || IsEmptyGridCell(iPushEndIndex)) return iPushEndIndex;
  return NearestEmptyCell(-1, iPushEndIndex);
}

// The first empty cell behind the target, on the line of the dash; else one around the target.
int GridManager::FindDashAfterCellIndex(int iDashStartIndex, int iDashEndIndex) const {
  if (iDashStartIndex == -1 || iDashEndIndex == -1) return -1;
  const Vector3 end = GetBattleZoneCellPosition(iDashEndIndex);
  const Vector3 step = engine::Normalized(end - GetBattleZoneCellPosition(iDashStartIndex));
  if (step != Vector3())
    for (Vector3 at = end + step; GetGridIndex(at) != -1; at = at + step)
      if (const int cell = GetGridIndex(at); cell != iDashStartIndex && IsEmptyGridCell(cell)) return cell;
  return NearestEmptyCell(iDashStartIndex, iDashEndIndex);
}

// ---- areas ----

float GridManager::GetAngle(const Vector3& Vector_1, const Vector3& Vector_2) {
  return std::acos(std::clamp(engine::Dot(Vector_1, Vector_2), -1.f, 1.f)) * 57.29579f + 0.5f;
}

List<int> GridManager::GetIncludeCellIndexRangeType(int iCheckCharCellIndex, int iTargetCharCellIndex,
    E_TARGETRANGETYPE eRangeType, BattleLocationType eLocationType) const {
  if (iCheckCharCellIndex == -1 || iTargetCharCellIndex == -1) return {};
  List<int> cells{iTargetCharCellIndex};
  const auto add = [&](int up, int across) {
    const int cell = GetGridIndex(GetRow(iTargetCharCellIndex) + up, GetColumn(iTargetCharCellIndex) + across);
    if (cell != -1) cells.push_back(cell);
  };
  const auto add_at_angle = [&](int angle, int range) {
    const Vector3 target = GetBattleZoneCellPosition(iTargetCharCellIndex);
    const Vector3 back = engine::Normalized(GetBattleZoneCellPosition(iCheckCharCellIndex) - target);
    for (const int cell : GetSquare(iTargetCharCellIndex, range))
      if (cell != iTargetCharCellIndex &&
          static_cast<int>(GetAngle(back, engine::Normalized(GetBattleZoneCellPosition(cell) - target))) == angle)
        cells.push_back(cell);
  };
  switch (eRangeType) {
    case E_TARGETRANGETYPE::TargetAndSide: add_at_angle(90, 1); break;
    case E_TARGETRANGETYPE::TargetAndBack: add_at_angle(180, 1); break;
    case E_TARGETRANGETYPE::TargetAndBackX2: add_at_angle(180, 2); break;
    case E_TARGETRANGETYPE::Cross:
      add(1, 0);
      add(-1, 0);
      add(0, -1);
      add(0, 1);
      break;
    case E_TARGETRANGETYPE::TargetUpperLeftSquare:
      if (const int ahead = eLocationType == BattleLocationType::South   ? 1
                            : eLocationType == BattleLocationType::North ? -1
                                                                         : 0) {
        add(0, -ahead);
        add(ahead, 0);
        add(ahead, -ahead);
      }
      break;
    default: break;
  }
  return cells;
}
