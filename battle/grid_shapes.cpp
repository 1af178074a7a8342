// The cells on which units stand after dashes, drags and pushes, and the cells in the areas of skills, actions and
// traps.
#include "battle/grid_manager.h"
#include "tables/skill_tables.h"

List<int> GridManager::GetSquare(int index, int range) const {
  List<int> cells;
  const int middle_row = GetRow(index), middle_column = GetColumn(index);
  for (int row = std::max(middle_row - range, 0); row <= std::min(middle_row + range, Rows - 1); ++row)
    for (int column = std::max(middle_column - range, 0); column <= std::min(middle_column + range, Columns - 1);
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

int GridManager::FindDragAfterCellIndex(int drag_start_index, int drag_end_index) const {
  return drag_start_index == -1 || drag_end_index == -1 ? -1 : NearestEmptyCell(drag_start_index, drag_end_index);
}

int GridManager::FindPushEndAfterCellIndex(int push_start_index, int push_end_index) const {
  if (push_start_index == -1 || push_end_index == -1) return -1;
  if (push_end_index == push_start_index || IsEmptyGridCell(push_end_index)) return push_end_index;
  return NearestEmptyCell(/*start=*/-1, push_end_index);
}

// Returns the first empty cell behind `dash_end_index`, in the direction of the dash. If there is none, returns the
// result of NearestEmptyCell.
int GridManager::FindDashAfterCellIndex(int dash_start_index, int dash_end_index) const {
  if (dash_start_index == -1 || dash_end_index == -1) return -1;
  const Vector3 end = GetBattleZoneCellPosition(dash_end_index);
  const Vector3 step = engine::Normalized(end - GetBattleZoneCellPosition(dash_start_index));
  if (step != Vector3())
    for (Vector3 position = end + step; GetGridIndex(position) != -1; position = position + step)
      if (const int cell = GetGridIndex(position); cell != dash_start_index && IsEmptyGridCell(cell)) return cell;
  return NearestEmptyCell(dash_start_index, dash_end_index);
}

// ---- areas ----

float GridManager::GetAngle(const Vector3& first, const Vector3& second) {
  constexpr float DegreesPerRadian = 57.29579f;
  // The caller truncates the angle to an int. Because of the added 0.5, this rounds it.
  return std::acos(std::clamp(engine::Dot(first, second), -1.f, 1.f)) * DegreesPerRadian + 0.5f;
}

List<int> GridManager::GetIncludeCellIndexRangeType(
    int attacker_cell, int target_cell, E_TARGETRANGETYPE range_type, BattleLocationType location_type) const {
  if (attacker_cell == -1 || target_cell == -1) return {};
  List<int> cells{target_cell};
  const auto add_at_offset = [&](int rows, int columns) {  // from the target's cell
    const int cell = GetGridIndex(GetRow(target_cell) + rows, GetColumn(target_cell) + columns);
    if (cell != -1) cells.push_back(cell);
  };
  // Adds the cells beside the target (`angle` = 90) or behind it (`angle` = 180), as seen from the attacker.
  const auto add_at_angle = [&](int angle, int range) {
    const Vector3 target = GetBattleZoneCellPosition(target_cell);
    const Vector3 to_attacker = engine::Normalized(GetBattleZoneCellPosition(attacker_cell) - target);
    for (const int cell : GetSquare(target_cell, range)) {
      if (cell == target_cell) continue;
      const Vector3 to_cell = engine::Normalized(GetBattleZoneCellPosition(cell) - target);
      if (static_cast<int>(GetAngle(to_attacker, to_cell)) == angle) cells.push_back(cell);
    }
  };
  switch (range_type) {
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
      if (location_type != BattleLocationType::South && location_type != BattleLocationType::North) break;
      const int forward = location_type == BattleLocationType::South ? 1 : -1;
      add_at_offset(0, -forward);
      add_at_offset(forward, 0);
      add_at_offset(forward, -forward);
      break;
    }
    default: break;
  }
  return cells;
}
