#pragma once
#include "tables/table.h"

enum class BattleRoundType { Normal, Hard, Boss };

namespace TBL {

// The size and position of a battle's board. Fields whose names contain "EnemySlotPos" or "SoulStone" are not used.
struct BATTLEMAPCOMMONDATA {
  int ID = 0;
  std::string BattleMapSceneName;
  int RowCount = 0, ColumnCount = 0;
  int BattleSlotCount = 0;  // number of cells on each player's side of the board
  float CellWidth = 0, CellHeight = 0, OriginPos_X = 0, OriginPos_Y = 0, OriginPos_Z = 0, SlotPos_X = 0;
  float SlotPos_Y = 0, SlotPos_Z = 0, EnemySlotPos_X = 0, EnemySlotPos_Y = 0, EnemySlotPos_Z = 0;
  float SlotSizeWidth = 0, SlotSizeHeight = 0, SlotSpacing_X = 0, SlotSpacing_Y = 0, MySoulStonePox_X = 0;
  float MySoulStonePox_Y = 0, MySoulStonePox_Z = 0, MySoulStoneRot_X = 0, MySoulStoneRot_Y = 0;
  float MySoulStoneRot_Z = 0, EnemySoulStonePox_X = 0, EnemySoulStonePox_Y = 0, EnemySoulStonePox_Z = 0;
  float EnemySoulStoneRot_X = 0, EnemySoulStoneRot_Y = 0, EnemySoulStoneRot_Z = 0;
};

struct BATTLEROUNDDATA {
  int Round = 0;  // the id of this row, not the number of a round
  int DropCardCount = 0;
  List<int> Monster_ID;  // CARDDATA ids; Grade[i] and Level[i] belong to Monster_ID[i]
  List<int> Grade, Level;
  int RewardID = 0;      // not used
  int RewardAmount = 0;  // amount of gold for winning the round
};

// The rules of a round in duels (PVP), mazes (PVE) and co-op battles (COOP). In duels and mazes, players can buy soul
// charges. When a player wins a hard round, each of the player's soul charges does additional damage to the loser:
// PVP_LifeDamagePerSoul or PVE_LifeDamagePerSoul.
struct BATTLEROUNDRESULTDATA {
  int Round = 0;                 // the number of the round, from 1
  bool PVP_BattleRound = false;  // true for a hard round
  float PVP_LifeDamagePerUnit = 0;
  int PVP_BaseLifeDamage = 0;
  float PVP_LifeDamagePerSoul = 0, PVP_CardSetupTime = 0;
  int PVP_SoulPointPerCard = 0, PVP_BaseSoulPoint = 0;
  int PVP_SoulPointPerPawn = 0;  // soul points that a player gets when one of the player's own units dies
  bool PVE_BattleRound = false;  // true for a hard round
  // PVE_LifeDamagePerUnit, PVE_BossLifeDamage and PVE_LifeDamagePerSoul are fractions of the boss's health.
  float PVE_LifeDamagePerUnit = 0, PVE_BossLifeDamage = 0;
  int PVE_BaseLifeDamage = 0;
  float PVE_LifeDamagePerSoul = 0, PVE_CardSetupTime = 0;
  int PVE_SoulPointPerCard = 0, PVE_BaseSoulPoint = 0;
  int PVE_SoulPointPerPawn = 0;   // soul points that a player gets when one of the player's own units dies
  bool COOP_BattleRound = false;  // true for a hard round
  // The three COOP_ fields for life damage have no effect, since a lost round ends a co-op battle.
  float COOP_LifeDamagePerUnit = 0;
  int COOP_BaseLifeDamage = 0;
  float COOP_LifeDamagePerSoul = 0, COOP_CardSetupTime = 0;
  int COOP_SoulPointPerCard = 0, COOP_BaseSoulPoint = 0, COOP_SoulPointPerPawn = 0, COOP_SoulPointMonster = 0;
};

struct BATTLEAIDATA {
  int ID = 0;
};

struct PVPMAPDATA {
  int PVPMapID = 0, ClassLv = 0, MapID = 0;
};

struct PVPREWARDDATA {
  int PVPRewardID = 0, Trophy = 0, WinTrophy = 0, LoseTrophy = 0, RewardID = 0, RewardAmount = 0;
  int PVPRewardPoint = 0;
};

struct RANDOMCARDDATA {
  int CharacterCardCount = 0;
  float ApplyValue = 0;
};

using BATTLEMAPCOMMONDATA_TABLE = Table<BATTLEMAPCOMMONDATA, &BATTLEMAPCOMMONDATA::ID>;
using BATTLEROUNDDATA_TABLE = Table<BATTLEROUNDDATA, &BATTLEROUNDDATA::Round>;
using BATTLEROUNDRESULTDATA_TABLE = Table<BATTLEROUNDRESULTDATA, &BATTLEROUNDRESULTDATA::Round>;
using BATTLEAIDATA_TABLE = Table<BATTLEAIDATA, &BATTLEAIDATA::ID>;
using PVPMAPDATA_TABLE = Table<PVPMAPDATA, &PVPMAPDATA::PVPMapID>;
using PVPREWARDDATA_TABLE = Table<PVPREWARDDATA, &PVPREWARDDATA::PVPRewardID>;
using RANDOMCARDDATA_TABLE = Table<RANDOMCARDDATA, &RANDOMCARDDATA::CharacterCardCount>;

}  // namespace TBL
