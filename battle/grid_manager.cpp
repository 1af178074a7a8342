#include "battle/grid_manager.h"

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "engine/scenes.h"
#include "tables/battle_tables.h"

COMPONENT(GridManager, Component) {}

GridManager& GridManager::Instance() {
  if (!m_Instance) m_Instance = SceneObject::Root().GetInChildren<GridManager>();
  if (!m_Instance) m_Instance = &engine::Scenes::Active().AddChild("GridManager").Add<GridManager>();
  return *m_Instance;
}

void GridManager::InitializeMapData(int map_id, bool is_reverse_cell) {
  const auto map = TBL::BATTLEMAPCOMMONDATA_TABLE::FindById(map_id);
  if (!map) return;
  Rows = map->RowCount;
  Columns = map->ColumnCount;
  TileSize_Width = map->CellWidth;
  TileSize_Height = map->CellHeight;
  OriginPosition = {map->OriginPos_X, map->OriginPos_Y, map->OriginPos_Z};
  SetWorldPosition(object(), OriginPosition);
  MapTileNodes.clear();
  for (int i = 0; i < MaxTileCount(); ++i)
    MapTileNodes.push_back(
        {GetGridCellCenter(i), is_reverse_cell ? MaxTileCount() - 1 - i : i, GetRow(i), GetColumn(i)});
}

// ---- positions ----

int GridManager::GetGridIndex(int row, int column) const {
  return row < 0 || column < 0 || row >= Rows || column >= Columns ? -1 : row * Columns + column;
}

bool GridManager::IsInBounds(const Vector3& pos) const {
  const float column = (pos.x - OriginPosition.x) / TileSize_Width, row = (pos.z - OriginPosition.z) / TileSize_Height;
  return column >= 0 && row >= 0 && column <= static_cast<float>(Columns) && row <= static_cast<float>(Rows);
}

// Positions exactly on the far edges of the board belong to the last row and column.
int GridManager::GetGridIndex(const Vector3& pos) const {
  if (!IsInBounds(pos)) return -1;
  const float column = (pos.x - OriginPosition.x) / TileSize_Width, row = (pos.z - OriginPosition.z) / TileSize_Height;
  return GetGridIndex(std::min(static_cast<int>(row), Rows - 1), std::min(static_cast<int>(column), Columns - 1));
}

Vector3 GridManager::GetGridCellPosition(int index) const {
  return OriginPosition + Vector3{TileSize_Width * static_cast<float>(GetColumn(index)), 0,
                              TileSize_Height * static_cast<float>(GetRow(index))};
}

Vector3 GridManager::GetGridCellCenter(int index) const {
  return GetGridCellPosition(index) + Vector3{TileSize_Width / 2, 0, TileSize_Height / 2};
}

Vector3 GridManager::GetBattleZoneCellPosition(int index) const {
  const auto cell = std::ranges::find(MapTileNodes, index, &Node::Index);
  return cell == MapTileNodes.end() ? Vector3() : cell->position;
}

bool GridManager::CheckIncludeRange(int cell, int other_cell, int range) const {
  if (cell == -1 || other_cell == -1) return false;
  return std::abs(GetRow(cell) - GetRow(other_cell)) <= range &&
         std::abs(GetColumn(cell) - GetColumn(other_cell)) <= range;
}

// ---- occupied cells ----

void GridManager::SetMarkObstacleByIndex(int index, bool is_obstacle) {
  if (Contains(index)) MapTileNodes[index].bObstacle = is_obstacle;
}

void GridManager::SetMoveReservationCharacterID(int index, int reservation_character_id) {
  if (Contains(index)) MapTileNodes[index].iMoveReservationCharacterID = reservation_character_id;
}

void GridManager::SetLocatedCharacterIDByIndex(int index, int character_id) {
  if (Contains(index)) MapTileNodes[index].iLocatedCharacterID = character_id;
}

void GridManager::ClearFindPathObstacleInfo() {
  for (Node& node : MapTileNodes) node.bObstacle = node.iMoveReservationCharacterID = node.iLocatedCharacterID = 0;
}

// A unit that is walking does not block the cell that it is leaving.
bool GridManager::IsPassable(int index) const {
  const Node& node = MapTileNodes[index];
  if (node.bObstacle || node.iMoveReservationCharacterID) return false;
  if (!node.iLocatedCharacterID) return true;
  const Ref<BattleCharacter> occupant = Fight::Instance().GetCharacter(node.iLocatedCharacterID);
  return occupant && occupant->FindMovePosition;
}

// ---- paths ----

List<int> GridManager::GetFindPath(int start_index, int end_index) const {
  if (!Contains(start_index) || !Contains(end_index)) return {};
  struct Visit {
    int cost = 0, previous_cell = -1;
    bool is_final = false;
  };
  List<Visit> visits;  // for each cell, the cheapest path to it that was found so far
  visits.resize(MapTileNodes.size());
  List<int> open{start_index};
  while (!open.empty()) {
    const auto cheapest = std::ranges::min_element(open, {}, [&](int cell) { return visits[cell].cost; });
    const int current = *cheapest;
    if (current == end_index) break;
    open.erase(cheapest);
    visits[current].is_final = true;
    static constexpr std::pair<int, int> Neighbours[] = {
        {-1, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}};
    for (const auto& [rows, columns] : Neighbours) {
      const int next = GetGridIndex(GetRow(current) + rows, GetColumn(current) + columns);
      if (next == -1 || visits[next].is_final || (next != end_index && !IsPassable(next))) continue;
      // A step costs ten times its length. A diagonal step is about 1.4 cells long.
      const int cost = visits[current].cost + (rows && columns ? 14 : 10);
      const bool is_open = std::ranges::count(open, next);
      if (is_open && cost >= visits[next].cost) continue;
      visits[next] = {cost, current};
      if (!is_open) open.push_back(next);
    }
  }
  if (open.empty()) return {};  // no path leads to the end
  List<int> path;
  for (int cell = end_index; cell != start_index; cell = visits[cell].previous_cell) path.push_back(cell);
  std::ranges::reverse(path);
  return path;
}

List<int> GridManager::FindEnableAttackEnemyCharacterGridIndex(Ref<BattleCharacter> attacker) const {
  const Ref<BattleCharacter> target = attacker ? attacker->m_pkBattleAIProcess.m_TargetCharacter : nullptr;
  if (!target || target->CurrentGridIndex == -1) return {};
  const Vector3 start = WorldPosition(attacker->object());
  List<int> candidates = GetSquare(target->CurrentGridIndex, static_cast<int>(attacker->AttackRange));
  // If several cells are equally near, the loop below chooses the first. This must be the one with the highest index.
  std::ranges::reverse(candidates);
  float least_distance = INFINITY;
  int first_step = -1;  // the next cell on the way to the nearest candidate
  for (const int cell : candidates) {
    const float distance = engine::Distance(start, GetBattleZoneCellPosition(cell));
    if (!IsEmptyGridCell(cell) || distance == 0 || distance >= least_distance) continue;
    const List<int> path = GetFindPath(attacker->CurrentGridIndex, cell);
    if (!path.empty()) {
      first_step = path[0];
      least_distance = distance;
    }
  }
  if (first_step == -1) return {};
  return {first_step};
}
