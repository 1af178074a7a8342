#include "tables/simulation_tables.h"

#include "tables/table_fields.h"

TABLE(BATTLESIMULATEDATA, ID, TeamType, CharacterID, Grade, Level, Position, SupportApply)
TABLE(BATTLESIMULATESUPPORTDATA, ID, CardID, Grade, Level)
TABLE(AUTOBATTLESIMULATEDATA, ID, RedTeamList, RedTeamPositionList, BlueTeamList, BlueTeamPositionList, RoundCount,
    RoundLimitPlayTime)
TABLE(AUTOBATTLESIMULATECARDDATA, ID, CardID, CardGrade, CardLevel, SupportApply)
