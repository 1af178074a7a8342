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

void GridManager::InitializeMapData(int iMapID, bool bIsReverseCell) {
  const auto map = TBL::BATTLEMAPCOMMONDATA_TABLE::FindById(iMapID);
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
        {GetGridCellCenter(i), bIsReverseCell ? MaxTileCount() - 1 - i : i, GetRow(i), GetColumn(i)});
}

// ---- positions ----

int GridManager::GetGridIndex(int iRow, int iCol) const {
  return iRow < 0 || iCol < 0 || iRow >= Rows || iCol >= Columns ? -1 : iRow * Columns + iCol;
}

bool GridManager::IsInBounds(const Vector3& pos) const {
  const float across = (pos.x - OriginPosition.x) / TileSize_Width, up = (pos.z - OriginPosition.z) / TileSize_Height;
  return across >= 0 && up >= 0 && across <= static_cast<float>(Columns) && up <= static_cast<float>(Rows);
}

// The far edges of the board belong to the last cells.
int GridManager::GetGridIndex(const Vector3& pos) const {
  if (!IsInBounds(pos)) return -1;
  const float across = (pos.x - OriginPosition.x) / TileSize_Width, up = (pos.z - OriginPosition.z) / TileSize_Height;
  return GetGridIndex(std::min(static_cast<int>(up), Rows - 1), std::min(static_cast<int>(across), Columns - 1));
}

Vector3 GridManager::GetGridCellPosition(int index) const {
  return OriginPosition + Vector3{TileSize_Width * static_cast<float>(GetColumn(index)), 0,
                              TileSize_Height * static_cast<float>(GetRow(index))};
}

Vector3 GridManager::GetGridCellCenter(int index) const {
  return GetGridCellPosition(index) + Vector3{TileSize_Width / 2, 0, TileSize_Height / 2};
}

Vector3 GridManager::GetBattleZoneCellPosition(int iIndex) const {
  const auto cell = std::ranges::find(MapTileNodes, iIndex, &Node::Index);
  return cell == MapTileNodes.end() ? Vector3() : cell->position;
}

bool GridManager::CheckIncludeRange(int iCheckCharCellIndex, int iTargetCharCellIndex, int iRange) const {
  if (iCheckCharCellIndex == -1 || iTargetCharCellIndex == -1) return false;
  return std::abs(GetRow(iCheckCharCellIndex) - GetRow(iTargetCharCellIndex)) <= iRange &&
         std::abs(GetColumn(iCheckCharCellIndex) - GetColumn(iTargetCharCellIndex)) <= iRange;
}

// ---- occupied cells ----

void GridManager::SetMarkObstacleByIndex(int iIndex, bool bObstacle) {
  if (Contains(iIndex)) MapTileNodes[iIndex].bObstacle = bObstacle;
}

void GridManager::SetMoveReservationCharacterID(int iIndex, int iReservationCharacterID) {
  if (Contains(iIndex)) MapTileNodes[iIndex].iMoveReservationCharacterID = iReservationCharacterID;
}

void GridManager::SetLocatedCharacterIDByIndex(int iIndex, int iCharacterID) {
  if (Contains(iIndex)) MapTileNodes[iIndex].iLocatedCharacterID = iCharacterID;
}

void GridManager::ClearFindPathObstacleInfo() {
  for (Node& node : MapTileNodes) node.bObstacle = node.iMoveReservationCharacterID = node.iLocatedCharacterID = 0;
}

// A unit that is walking does not block the cell that it leaves.
bool GridManager::LetsPass(int index) const {
  const Node& node = MapTileNodes[index];
  if (node.bObstacle || node.iMoveReservationCharacterID) return false;
  if (!node.iLocatedCharacterID) return true;
  const Ref<BattleCharacter> there = Fight::Instance().GetCharacter(node.iLocatedCharacterID);
  return there && there->FindMovePosition;
}

// ---- paths ----

List<int> GridManager::GetFindPath(int iStartIndex, int iEndIndex) const {
  if (!Contains(iStartIndex) || !Contains(iEndIndex)) return {};
  struct Way {
    int cost = 0, from = -1;
    bool done = false;
  };
  List<Way> ways;
  ways.resize(MapTileNodes.size());
  List<int> open{iStartIndex};
  while (!open.empty()) {
    const auto nearest = std::ranges::min_element(open, {}, [&](int cell) { return ways[cell].cost; });
    const int at = *nearest;
    if (at == iEndIndex) break;
    open.erase(nearest);
    ways[at].done = true;
    static constexpr std::pair<int, int> Around[] = {
        {-1, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}};
    for (const auto& [up, across] : Around) {
      const int next = GetGridIndex(GetRow(at) + up, GetColumn(at) + across);
      if (next == -1 || ways[next].done || (next != iEndIndex && !LetsPass(next))) continue;
      const int cost = ways[at].cost + (up && across ? 14 : 10);
      const bool known = std::ranges::count(open, next);
      if (known && cost >= ways[next].cost) continue;
      ways[next] = {cost, at};
      if (!known) open.push_back(next);
    }
  }
  List<int> path;
  if (!open.empty())
    for (int at = iEndIndex; at != iStartIndex; at = ways[at].from) path.push_back(at);
  std::ranges::reverse(path);
  return path;
}

List<int> GridManager::FindEnableAttackEnemyCharacterGridIndex(Ref<BattleCharacter> Attacker) const {
  const Ref<BattleCharacter> target = Attacker ? Attacker->m_pkBattleAIProcess.m_TargetCharacter : nullptr;
  if (!target || target->CurrentGridIndex == -1) return {};
  const Vector3 here = WorldPosition(Attacker->object());
  List<int> around = GetSquare(target->CurrentGridIndex, static_cast<int>(Attacker->AttackRange));
  std::ranges::reverse(around);
  float least = INFINITY;
  int step = -1;
  for (const int cell : around) {
    const float distance = engine::Distance(here, GetBattleZoneCellPosition(cell));
    if (!IsEmptyGridCell(cell) || distance == 0 || distance >= least) continue;
    const List<int> path = GetFindPath(Attacker->CurrentGridIndex, cell);
    if (!path.empty()) {
      step = path[0];
      least = distance;
    }
  }
  return GetFindPath(Attacker->CurrentGridIndex, step);
}
