#include "tables/battle_tables.h"

#include "tables/table_fields.h"

TABLE(BATTLEMAPCOMMONDATA, ID, BattleMapSceneName, RowCount, ColumnCount, BattleSlotCount, CellWidth, CellHeight,
    OriginPos_X, OriginPos_Y, OriginPos_Z, SlotPos_X, SlotPos_Y, SlotPos_Z, EnemySlotPos_X, EnemySlotPos_Y,
    EnemySlotPos_Z, SlotSizeWidth, SlotSizeHeight, SlotSpacing_X, SlotSpacing_Y, MySoulStonePox_X, MySoulStonePox_Y,
    MySoulStonePox_Z, MySoulStoneRot_X, MySoulStoneRot_Y, MySoulStoneRot_Z, EnemySoulStonePox_X, EnemySoulStonePox_Y,
    EnemySoulStonePox_Z, EnemySoulStoneRot_X, EnemySoulStoneRot_Y, EnemySoulStoneRot_Z)
TABLE(BATTLEROUNDDATA, Round, DropCardCount, Monster_ID, Grade, Level, RewardID, RewardAmount)
TABLE(BATTLEROUNDRESULTDATA, Round, PVP_BattleRound, PVP_LifeDamagePerUnit, PVP_BaseLifeDamage, PVP_LifeDamagePerSoul,
    PVP_CardSetupTime, PVP_SoulPointPerCard, PVP_BaseSoulPoint, PVP_SoulPointPerPawn, PVE_BattleRound,
    PVE_LifeDamagePerUnit, PVE_BossLifeDamage, PVE_BaseLifeDamage, PVE_LifeDamagePerSoul, PVE_CardSetupTime,
    PVE_SoulPointPerCard, PVE_BaseSoulPoint, PVE_SoulPointPerPawn, COOP_BattleRound, COOP_LifeDamagePerUnit,
    COOP_BaseLifeDamage, COOP_LifeDamagePerSoul, COOP_CardSetupTime, COOP_SoulPointPerCard, COOP_BaseSoulPoint,
    COOP_SoulPointPerPawn, COOP_SoulPointMonster)
TABLE(BATTLEAIDATA, ID)
TABLE(PVPMAPDATA, PVPMapID, ClassLv, MapID)
TABLE(PVPREWARDDATA, PVPRewardID, Trophy, WinTrophy, LoseTrophy, RewardID, RewardAmount, PVPRewardPoint)
TABLE(RANDOMCARDDATA, CharacterCardCount, ApplyValue)
