#include "battle/battle_character.h"
#include "battle/grid_manager.h"
#include "tables/battle_tables.h"
#include "tables/skill_tables.h"
#include "tests/support.h"

// The board has 5 columns and 6 rows, which are numbered from the bottom: the cells 0 to 4 are the lowest row, and 5 to
// 9 the row above it.
struct Grid : testing::Test {
  static constexpr int Map = 9000;

  tests::Scene scene;
  GridManager& grid = scene->Add<GridManager>();

  void SetUp() override {
    TBL::BATTLEMAPCOMMONDATA_TABLE::LoadFromJson(
        R"([{"ID": 9000, "RowCount": 6, "ColumnCount": 5, "CellWidth": 3.82, "CellHeight": 5.25, "OriginPos_X": -9.55}])");
    grid.InitializeMapData(Map, false);
  }

  // Blocks these cells, and frees all others.
  void Block(const List<int>& cells) {
    for (int i = 0; i < grid.MaxTileCount(); ++i) grid.SetMarkObstacleByIndex(i, std::ranges::count(cells, i) > 0);
  }
};

TEST_F(Grid, CellNumbersInMessagesAreReversedForTheNorthernPlayer) {
  grid.InitializeMapData(Map, true);
  // Cell 0 in a message is cell 29 of the grid.
  EXPECT_EQ(grid.GetBattleZoneCellPosition(0), grid.GetGridCellCenter(29));
  EXPECT_EQ(grid.GetGridIndex(grid.GetGridCellCenter(7)), 7);
  grid.SetLocatedCharacterIDByIndex(0, 5);
  EXPECT_FALSE(grid.IsEmptyGridCell(0));
}

TEST_F(Grid, TheFarCornerBelongsToTheLastCellAndPositionsOutsideToNone) {
  EXPECT_EQ(grid.GetGridIndex(grid.OriginPosition + Vector3{19.1f, 0, 31.5f}), 29);
  EXPECT_EQ(grid.GetGridIndex(grid.OriginPosition - Vector3{0.1f, 0, 0}), -1);
}

TEST_F(Grid, FindsTheShortestPath) {
  struct {
    List<int> blocked;
    int from, to;
    List<int> path;
  } const cases[] = {
      {{}, 0, 4, {1, 2, 3, 4}},
      {{}, 0, 18, {6, 12, 18}},
      {{5, 6, 7, 8}, 0, 10, {1, 2, 3, 9, 13, 12, 11, 10}},
      {{1, 5}, 0, 2, {6, 2}},  // the first step leads diagonally between two blocked cells
      {{1, 5, 6}, 0, 20, {}},
      {{6}, 0, 6, {6}},  // the last cell may be blocked
      {{}, 3, 3, {}},
      {{}, 3, 30, {}},
  };
  for (const auto& [blocked, from, to, path] : cases) {
    Block(blocked);
    EXPECT_EQ(grid.GetFindPath(from, to), path)
        << from << " to " << to << ", blocked: " << testing::PrintToString(blocked);
  }
}

TEST_F(Grid, FindsTheLandingCellOfDashesDragsAndPushes) {
  // A push ends on the cell `to`, a dash on it or behind it, and a drag beside it.
  enum Movement { Dash, Drag, Push };
  List<int> all;
  for (int cell = 0; cell < grid.MaxTileCount(); ++cell) all.push_back(cell);
  struct {
    List<int> blocked;
    Movement movement;
    int from, to, landing_cell;
  } const cases[] = {
      {{2, 12}, Drag, 2, 12, 6},
      {all, Drag, 22, 2, 22},  // no cell is free: the unit stays where it is
      // No cell is free, and `from` is more than 4 cells away from `to`, so there is no landing cell.
      {all, Drag, 27, 2, -1},
      {{}, Push, 7, 22, 22},
      {{2}, Push, 2, 2, 2},
      {all, Push, 7, 22, -1},
      {{}, Dash, 2, 17, 17},
      {{2, 17}, Dash, 2, 17, 22},  // cell 17 is blocked: lands behind it
      // No cell straight behind the target is free: lands on the first free cell around it.
      {{2, 17, 22, 27}, Dash, 2, 17, 11},
      {{2}, Dash, -1, 17, -1},
  };
  for (const auto& [blocked, movement, from, to, landing_cell] : cases) {
    Block(blocked);
    EXPECT_EQ(movement == Dash   ? grid.FindDashAfterCellIndex(from, to)
              : movement == Drag ? grid.FindDragAfterCellIndex(from, to)
                                 : grid.FindPushEndAfterCellIndex(from, to),
        landing_cell)
        << from << " to " << to << ", blocked: " << testing::PrintToString(blocked);
  }
}

TEST_F(Grid, EachRangeTypeCoversItsCells) {
  using enum E_TARGETRANGETYPE;
  struct {
    E_TARGETRANGETYPE type;
    int from, target;
    BattleLocationType side;
    List<int> cells;
  } const cases[] = {
      {TargetOne, 2, 12, {}, {12}},
      {TargetAndSide, 2, 12, {}, {12, 11, 13}},
      {TargetAndSide, 10, 12, {}, {12, 7, 17}},
      // If the attacker is in the target's cell, all cells around it are covered.
      {TargetAndSide, 12, 12, {}, {12, 6, 7, 8, 11, 13, 16, 17, 18}},
      {TargetAndBack, 2, 12, {}, {12, 17}},
      {TargetAndBack, 6, 12, {}, {12, 18}},
      {TargetAndBack, 12, 12, {}, {12}},
      {TargetAndBackX2, 2, 12, {}, {12, 17, 22}},
      {TargetAndBackX2, 2, 27, {}, {27}},
      {Cross, 0, 0, {}, {0, 5, 1}},
      {Cross, 12, 12, {}, {12, 17, 7, 11, 13}},
      {TargetUpperLeftSquare, 12, 12, BattleLocationType::South, {12, 11, 17, 16}},
      {TargetUpperLeftSquare, 12, 12, BattleLocationType::North, {12, 13, 7, 8}},
      {TargetUpperLeftSquare, 12, 12, {}, {12}},
      {Cross, -1, 12, {}, {}},
  };
  for (const auto& [type, from, target, side, cells] : cases)
    EXPECT_EQ(grid.GetIncludeCellIndexRangeType(from, target, type, side), cells)
        << static_cast<int>(type) << ": " << from << " on " << target;
}
