#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"

class BattleCharacter;
enum class E_TARGETRANGETYPE;

// A cell of the board.
struct Node {
  Vector3 position;  // the cell's centre
  int Index = -1;    // the cell's number in messages; in reverse order if the player is in the north
  int Row = -1, Column = -1;
  bool bObstacle = false;
  int iMoveReservationCharacterID = 0;  // id of the unit that is moving to this cell; 0: none
  int iLocatedCharacterID = 0;          // id of the unit that stands on this cell; 0: none
  bool IsEmptyNode() const { return !bObstacle && !iMoveReservationCharacterID && !iLocatedCharacterID; }
  bool IsNeighborNode(const Node& other) const {  // true also for the cell itself
    return std::abs(Row - other.Row) <= 1 && std::abs(Column - other.Column) <= 1;
  }
};

// The board: the positions of its cells, the units that stand on them or walk to them, and the paths between them.
// A cell has two numbers: its index in MapTileNodes, which the functions expect, and Node::Index, which only
// GetBattleZoneCellPosition expects. They only differ on the client of a player in the north. This client never
// calculates a fight, so code that calculates fights can treat the two numbers as equal.
class GridManager : public Component {
 public:
  int Columns = 5, Rows = 6;
  float TileSize_Width = 3.82f, TileSize_Height = 5.25f;
  Vector3 OriginPosition;  // the board's corner with the least x and z
  List<Node> MapTileNodes;

  static GridManager& Instance();

  void InitializeMapData(int map_id, bool is_reverse_cell);  // is_reverse_cell: the player is in the north
  int MaxTileCount() const { return Columns * Rows; }
  int GetRow(int index) const { return index / Columns; }
  int GetColumn(int index) const { return index % Columns; }
  int GetGridIndex(int row, int column) const;  // -1 outside the board
  int GetGridIndex(const Vector3& pos) const;
  bool IsInBounds(const Vector3& pos) const;
  Vector3 GetGridCellPosition(int index) const;  // the cell's corner with the least x and z
  Vector3 GetGridCellCenter(int index) const;
  Vector3 GetBattleZoneCellPosition(int index) const;  // the cell's centre; zero if there is no such cell
  // Whether the cells are at most `range` rows and `range` columns apart.
  bool CheckIncludeRange(int cell, int other_cell, int range) const;
  // Returns the angle between two unit vectors in degrees, plus 0.5. The caller rounds it by truncating the result.
  static float GetAngle(const Vector3& first, const Vector3& second);

  bool IsEmptyGridCell(int index) const { return Contains(index) && MapTileNodes[index].IsEmptyNode(); }
  int GetLocatedCharacterID(int index) const { return Contains(index) ? MapTileNodes[index].iLocatedCharacterID : 0; }
  void SetMarkObstacleByIndex(int index, bool is_obstacle);
  void SetMoveReservationCharacterID(int index, int reservation_character_id);
  void SetLocatedCharacterIDByIndex(int index, int character_id);
  void ClearFindPathObstacleInfo();

  // The shortest path, as a list of cells without the start, but with the end. The end may be occupied. Empty if there
  // is no path, or if start and end are the same.
  List<int> GetFindPath(int start_index, int end_index) const;
  // Finds the path to the nearest free cell from which the attacker can hit its target. Returns only the first cell of
  // this path, or an empty list if there is no such path.
  List<int> FindEnableAttackEnemyCharacterGridIndex(Ref<BattleCharacter> attacker) const;

  List<int> GetSquare(int index, int range) const;  // the cells up to `range` away, including `index`, row by row

  // ---- the cell on which a unit stands after a dash, drag or push; -1 if none is free (grid_shapes.cpp) ----
  int FindDashAfterCellIndex(int dash_start_index, int dash_end_index) const;
  int FindDragAfterCellIndex(int drag_start_index, int drag_end_index) const;
  int FindPushEndAfterCellIndex(int push_start_index, int push_end_index) const;

  // Returns the cells that a range type covers, beginning with the target's cell. `location_type` only matters for
  // TargetUpperLeftSquare: it is the side of the board from which the player sees the cells.
  List<int> GetIncludeCellIndexRangeType(
      int attacker_cell, int target_cell, E_TARGETRANGETYPE range_type, BattleLocationType location_type) const;

 private:
  bool Contains(int index) const { return index >= 0 && index < MaxTileCount(); }
  bool IsPassable(int index) const;
  int NearestEmptyCell(int start, int end) const;

  static inline Ref<GridManager> m_Instance;
};
