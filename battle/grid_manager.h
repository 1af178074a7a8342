#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"

class BattleCharacter;
enum class E_TARGETRANGETYPE;

struct Node {
  Vector3 position;  // the cell's centre
  int Index = -1;    // the cell's number in messages; these count from the other end for the player in the north
  int Row = -1, Column = -1;
  bool bObstacle = false;
  int iMoveReservationCharacterID = 0, iLocatedCharacterID = 0;  // 0: nobody
  bool IsEmptyNode() const { return !bObstacle && !iMoveReservationCharacterID && !iLocatedCharacterID; }
  bool IsNeighborNode(const Node& other) const {  // true also for the cell itself
    return std::abs(Row - other.Row) <= 1 && std::abs(Column - other.Column) <= 1;
  }
};

// The board: the positions of its cells, the units that stand on them or walk to them, and the paths between them. All
// functions take an index in MapTileNodes, which counts the cells row by row, except for GetBattleZoneCellPosition,
// which takes a Node::Index.
class GridManager : public Component {
 public:
  int Columns = 5, Rows = 6;
  float TileSize_Width = 3.82f, TileSize_Height = 5.25f;
  Vector3 OriginPosition;  // the corner of the first cell
  List<Node> MapTileNodes;

  static GridManager& Instance();

  void InitializeMapData(int iMapID, bool bIsReverseCell);
  int MaxTileCount() const { return Columns * Rows; }
  int GetRow(int index) const { return index / Columns; }
  int GetColumn(int index) const { return index % Columns; }
  int GetGridIndex(int iRow, int iCol) const;  // -1 outside the board
  int GetGridIndex(const Vector3& pos) const;
  bool IsInBounds(const Vector3& pos) const;
  Vector3 GetGridCellPosition(int index) const;  // the cell's corner
  Vector3 GetGridCellCenter(int index) const;
  Vector3 GetBattleZoneCellPosition(int iIndex) const;  // zero when there is no such cell
  bool CheckIncludeRange(int iCheckCharCellIndex, int iTargetCharCellIndex, int iRange) const;
  // The angle between two vectors of length 1, in degrees, plus 0.5, so that truncating it rounds to whole degrees.
  static float GetAngle(const Vector3& Vector_1, const Vector3& Vector_2);

  bool IsEmptyGridCell(int iIndex) const { return Contains(iIndex) && MapTileNodes[iIndex].IsEmptyNode(); }
  int GetLocatedCharacterID(int iIndex) const {
    return Contains(iIndex) ? MapTileNodes[iIndex].iLocatedCharacterID : 0;
  }
  void SetMarkObstacleByIndex(int iIndex, bool bObstacle);
  void SetMoveReservationCharacterID(int iIndex, int iReservationCharacterID);
  void SetLocatedCharacterIDByIndex(int iIndex, int iCharacterID);
  void ClearFindPathObstacleInfo();

  // The cells from the one after the start to the end, which may be occupied. Empty if there is no path, or start and
  // end are the same.
  List<int> GetFindPath(int iStartIndex, int iEndIndex) const;
  // The first step to the nearest free cell from which the attacker reaches its target, as a path of one cell. Empty if
  // there is none.
  List<int> FindEnableAttackEnemyCharacterGridIndex(Ref<BattleCharacter> Attacker) const;

  List<int> GetSquare(int iIndex, int iRange) const;  // the cell and those up to iRange around it, row by row

  // ---- the cell where a dash, drag or push ends, or -1 (grid_shapes.cpp) ----
  int FindDashAfterCellIndex(int iDashStartIndex, int iDashEndIndex) const;
  int FindDragAfterCellIndex(int iDragStartIndex, int iDragEndIndex) const;
  int FindPushEndAfterCellIndex(int iPushStartIndex, int iPushEndIndex) const;

  // The cells that a range type covers. The first is the target's cell. The others may depend on the cell from which
  // the unit attacks (iCheckCharCellIndex), or on the player's side of the board (eLocationType).
  List<int> GetIncludeCellIndexRangeType(int iCheckCharCellIndex, int iTargetCharCellIndex,
      E_TARGETRANGETYPE eRangeType, BattleLocationType eLocationType) const;

 private:
  bool Contains(int index) const { return index >= 0 && index < MaxTileCount(); }
  bool IsPassable(int index) const;
  int NearestEmptyCell(int start, int end) const;

  static inline Ref<GridManager> m_Instance;
};
