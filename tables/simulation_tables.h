#pragma once
// Tables for the battle simulator, which helps the developers to balance the game.
#include "tables/table.h"

namespace TBL {

struct BATTLESIMULATEDATA {
  int ID = 0;
  int TeamType = 0;  // 1 for the blue team, otherwise the red team
  int CharacterID = 0, Grade = 0, Level = 0;
  int Position = 0;        // the unit's cell on the board
  List<int> SupportApply;  // BATTLESIMULATESUPPORTDATA ids
};

struct BATTLESIMULATESUPPORTDATA {
  int ID = 0, CardID = 0, Grade = 0, Level = 0;
};

struct AUTOBATTLESIMULATEDATA {
  int ID = 0;
  List<int> RedTeamList;          // AUTOBATTLESIMULATECARDDATA ids
  List<int> RedTeamPositionList;  // a cell for each entry of RedTeamList
  List<int> BlueTeamList, BlueTeamPositionList;
  int RoundCount = 0;
  float RoundLimitPlayTime = 0;  // seconds
};

struct AUTOBATTLESIMULATECARDDATA {
  int ID = 0;
  int CardID = 0;  // 999: no unit
  int CardGrade = 0, CardLevel = 0;
  List<int> SupportApply;  // BATTLESIMULATESUPPORTDATA ids
};

using BATTLESIMULATEDATA_TABLE = Table<BATTLESIMULATEDATA, &BATTLESIMULATEDATA::ID>;
using BATTLESIMULATESUPPORTDATA_TABLE = Table<BATTLESIMULATESUPPORTDATA, &BATTLESIMULATESUPPORTDATA::ID>;
using AUTOBATTLESIMULATEDATA_TABLE = Table<AUTOBATTLESIMULATEDATA, &AUTOBATTLESIMULATEDATA::ID>;
using AUTOBATTLESIMULATECARDDATA_TABLE = Table<AUTOBATTLESIMULATECARDDATA, &AUTOBATTLESIMULATECARDDATA::ID>;

}  // namespace TBL
