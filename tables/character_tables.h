#pragma once
#include "tables/table.h"

enum class E_CHARACTERTYPE { CharacterType, MonsterType };
enum class E_PROJECTTILETYPE { None, Damage, Buff, DragTarget, Chain, SkillAttackDamageEx };
enum class E_TRAPACTIVETYPE { Time, CellCollisionEnemyTeam, CellCollisionSameTeam, CellCollisionAny };
enum class E_TRAPACTIVEDURATIONTYPE { DurationTime, Once };
enum class E_UTILTYPE { DrawCardUP = 1, AddSoulPoint };

namespace TBL {

struct CHARACTERCOMMONDATA {
  int ID = 0;  // CardID
  E_CHARACTERTYPE CharacterType{};
  std::string PrefabPath;     // without one no character is made
  float AttackTotalTime = 0;  // seconds, as all times
  float AttackTime = 0;       // when it hits
  E_PROJECTTILETYPE ProjectTileType{};
  float ProjectTileSpeed = 0, DashDurationTime = 0, SkillTotalTime = 0;
  float SkillActiveTime = 0;  // when the skill first acts
  float SkillEffectTotalTime = 0, SkillEffectActiveTime = 0;
  int RangeType = 0;
};

struct CHARACTERGRADEDATA {
  int ID = 0;  // GradeKey
  int MaxHP = 0, StartSp = 0;
  int MaxSp = 0;  // 0: no skill
  int AttackDamage = 0, Armor = 0, SkillArmor = 0;
  int Range = 0;                 // cells
  float MoveSpeed = 0;           // seconds a cell
  float AttackSpeed = 0;         // added to 1
  int CriticalStrikeChance = 0;  // percent
  float CriticalDamage = 0;      // a factor
  std::string ImagePath;         // on the level-up screen
  std::string ImagePathDeck;     // in hand and collection
  std::string ImagePathBattle;   // in slots and small portraits
  List<int> BuffList;            // BUFFDATA, from its entry into the battle
};

struct CHARACTERLEVELDATA {
  int ID = 0;  // LevelKey
  int MaxHP = 0, StartSp = 0, MaxSp = 0, AttackDamage = 0, Armor = 0, SkillArmor = 0, Range = 0;
  float MoveSpeed = 0, AttackSpeed = 0;
  int CriticalStrikeChance = 0;
  float CriticalDamage = 0;
  List<int> BuffList;
};

struct SUPPORTGRADEDATA {
  int ID = 0;                 // GradeKey
  std::string PrefablPath;    // name of the icon in the card atlas
  std::string ImagePath;      // on the level-up screen
  std::string ImagePathDeck;  // in hand and collection
  std::string ImagePathHUD;   // joins the display above its character; may be empty
  std::string ImagePathBox;   // in item icons
  List<int> BuffList;         // BUFFDATA, for the character it joins
};

struct SUPPORTLEVELDATA {
  int ID = 0;          // LevelKey
  List<int> BuffList;  // in addition to the grade
};

struct TRAPCOMMONDATA {
  int ID = 0;  // CardID
  E_TRAPACTIVETYPE TrapActiveType{};
  E_TRAPACTIVEDURATIONTYPE TrapActiveDurationType{};
  std::string TrapPrefab, CardImage;
};

struct TRAPGRADEDATA {
  int ID = 0;                             // GradeKey
  float TrapEnableTime = 0;               // seconds until it is armed
  float TrapActiveStartTime = 0;          // from then on, for a trap that fires by time
  float TrapActiveDurationTime = 0;       // for one that stays
  float TrapActiveApplyIntervalTime = 0;  // between its acts
  List<int> TrapActionList;               // ACTIONDATA; the first also shows its reach while it is placed
};

struct TRAPLEVELDATA {
  int ID = 0;  // LevelKey
  float TrapEnableTime = 0, TrapActiveStartTime = 0, TrapActiveDurationTime = 0, TrapActiveApplyIntervalTime = 0;
  List<int> TrapActionList;
};

struct UTILCOMMONDATA {
  int ID = 0;  // CardID
  E_UTILTYPE UtilType{};
  std::string UtilUsePrefab;  // loaded ahead of a battle; may be empty
  std::string CardImage;
};

struct UTILGRADEDATA {
  int ID = 0;  // GradeKey
  float ApplyValue = 0;
};

struct UTILLEVELDATA {
  int ID = 0;  // LevelKey
  float ApplyValue = 0;
};

struct MONSTERDATA {
  int MonsterID = 0;  // CardID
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

// A card's picture, empty for one that has none: in hand and collection, small in slots and portraits, or at a new
// level.
enum class CardLook { Deck, Small, LevelUp };
std::string CardPicture(int card, CardLook look, int grade = 1);

}  // namespace TBL
