#pragma once
#include "tables/table.h"

enum class E_CHARACTERTYPE { CharacterType, MonsterType };
enum class E_PROJECTTILETYPE { None, Damage, Buff, DragTarget, Chain, SkillAttackDamageEx };
enum class E_TRAPACTIVETYPE { Time, CellCollisionEnemyTeam, CellCollisionSameTeam, CellCollisionAny };
enum class E_TRAPACTIVEDURATIONTYPE { DurationTime, Once };
enum class E_UTILTYPE { DrawCardUP = 1, AddSoulPoint };

// The values of a card depend on its grade and its level. The tables ...GRADEDATA contain the values at each grade. The
// tables ...LEVELDATA contain the total amounts that are added at each level. The tables ...COMMONDATA contain what is
// the same for all grades and levels.
namespace TBL {

struct CHARACTERCOMMONDATA {
  int ID = 0;  // CARDDATA id
  E_CHARACTERTYPE CharacterType{};
  std::string PrefabPath;
  float AttackTotalTime = 0;  // seconds, as all times in this record
  float AttackTime = 0;       // from the start of the attack until the hit or shot
  E_PROJECTTILETYPE ProjectTileType{};
  float ProjectTileSpeed = 0, DashDurationTime = 0, SkillTotalTime = 0;
  float SkillActiveTime = 0;  // from the start of the skill until its first effect
  float SkillEffectTotalTime = 0, SkillEffectActiveTime = 0;
  int RangeType = 0;
};

struct CHARACTERGRADEDATA {
  int ID = 0;  // GradeKey(card, grade)
  int MaxHP = 0, StartSp = 0;
  int MaxSp = 0;  // skill points that the skill needs; 0 if the character has no skill
  int AttackDamage = 0, Armor = 0, SkillArmor = 0;
  int Range = 0;                 // cells
  float MoveSpeed = 0;           // seconds per cell, at most 1
  float AttackSpeed = 0;         // 0 for the normal speed, 0.2 for 20% faster attacks
  int CriticalStrikeChance = 0;  // percent
  float CriticalDamage = 0;      // the factor by which a critical hit multiplies the damage
  std::string ImagePath;         // shown on the level-up screen
  std::string ImagePathDeck;     // shown in the hand and the collection
  std::string ImagePathBattle;   // shown in slots and small portraits
  List<int> BuffList;            // BUFFDATA ids of the buffs that the character has when a fight begins
};

struct CHARACTERLEVELDATA {
  int ID = 0;  // LevelKey(card, level)
  int MaxHP = 0, StartSp = 0, MaxSp = 0, AttackDamage = 0, Armor = 0, SkillArmor = 0, Range = 0;
  float MoveSpeed = 0, AttackSpeed = 0;
  int CriticalStrikeChance = 0;
  float CriticalDamage = 0;
  List<int> BuffList;
};

struct SUPPORTGRADEDATA {
  int ID = 0;  // GradeKey(card, grade)
  // File name of the small icon that a character's card shows while the character carries this support card.
  std::string PrefablPath;
  std::string ImagePath;      // shown on the level-up screen and in tooltips
  std::string ImagePathDeck;  // shown in the hand and the collection
  std::string ImagePathHUD;   // shown above the character that carries the card; may be empty
  std::string ImagePathBox;   // shown in item icons
  List<int> BuffList;         // BUFFDATA ids, for the character that carries the card
};

struct SUPPORTLEVELDATA {
  int ID = 0;  // LevelKey(card, level)
  List<int> BuffList;
};

struct TRAPCOMMONDATA {
  int ID = 0;                         // CARDDATA id
  E_TRAPACTIVETYPE TrapActiveType{};  // what activates an armed trap: time, or a unit on the trap's cell
  E_TRAPACTIVEDURATIONTYPE TrapActiveDurationType{};
  std::string TrapPrefab, CardImage;
};

struct TRAPGRADEDATA {
  int ID = 0;                        // GradeKey(card, grade)
  float TrapEnableTime = 0;          // seconds from the start of the fight until the trap is armed
  float TrapActiveStartTime = 0;     // for TrapActiveType Time: seconds from arming the trap until it becomes active
  float TrapActiveDurationTime = 0;  // seconds for which the trap stays active; ignored for TrapActiveDurationType Once
  float TrapActiveApplyIntervalTime = 0;  // seconds between the actions of an active trap
  // ACTIONDATA ids of what the trap does. While the player places the trap, the board shows the range of the first one.
  List<int> TrapActionList;
};

struct TRAPLEVELDATA {
  int ID = 0;  // LevelKey(card, level)
  float TrapEnableTime = 0, TrapActiveStartTime = 0, TrapActiveDurationTime = 0, TrapActiveApplyIntervalTime = 0;
  List<int> TrapActionList;
};

struct UTILCOMMONDATA {
  int ID = 0;  // CARDDATA id
  E_UTILTYPE UtilType{};
  std::string UtilUsePrefab;  // visual effect that is shown when a player uses the card; may be empty
  std::string CardImage;
};

struct UTILGRADEDATA {
  int ID = 0;  // GradeKey(card, grade)
  float ApplyValue = 0;
};

struct UTILLEVELDATA {
  int ID = 0;  // LevelKey(card, level)
  float ApplyValue = 0;
};

struct MONSTERDATA {
  int MonsterID = 0;  // CARDDATA id
  std::string Small_IconPath, MonsterName, MonsterInfo;
};

using CHARACTERCOMMONDATA_TABLE = Table<CHARACTERCOMMONDATA, &CHARACTERCOMMONDATA::ID>;
using CHARACTERGRADEDATA_TABLE = Table<CHARACTERGRADEDATA, &CHARACTERGRADEDATA::ID>;
using CHARACTERLEVELDATA_TABLE = Table<CHARACTERLEVELDATA, &CHARACTERLEVELDATA::ID>;
using SUPPORTGRADEDATA_TABLE = Table<SUPPORTGRADEDATA, &SUPPORTGRADEDATA::ID>;
using SUPPORTLEVELDATA_TABLE = Table<SUPPORTLEVELDATA, &SUPPORTLEVELDATA::ID>;
using TRAPCOMMONDATA_TABLE = Table<TRAPCOMMONDATA, &TRAPCOMMONDATA::ID>;
using TRAPGRADEDATA_TABLE = Table<TRAPGRADEDATA, &TRAPGRADEDATA::ID>;
using TRAPLEVELDATA_TABLE = Table<TRAPLEVELDATA, &TRAPLEVELDATA::ID>;
using UTILCOMMONDATA_TABLE = Table<UTILCOMMONDATA, &UTILCOMMONDATA::ID>;
using UTILGRADEDATA_TABLE = Table<UTILGRADEDATA, &UTILGRADEDATA::ID>;
using UTILLEVELDATA_TABLE = Table<UTILLEVELDATA, &UTILLEVELDATA::ID>;
using MONSTERDATA_TABLE = Table<MONSTERDATA, &MONSTERDATA::MonsterID>;

enum class CardPictureKind {
  Deck,    // for the hand and the collection
  Small,   // for slots and portraits
  LevelUp  // for the level-up screen; for support cards, also for tooltips
};
// Returns the path of the card's picture, or an empty string if the card has none.
std::string CardPicture(int card, CardPictureKind kind, int grade = 1);

}  // namespace TBL
