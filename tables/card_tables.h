#pragma once
#include "engine/clamped_int.h"
#include "tables/table.h"

enum class E_CARDTYPE { Character, Support, Monster, Trap, Util };
enum class E_SUPPORTTYPE { None, Buff, CharacterUpgrade };
enum class E_APPLYSTATTYPE {
  None = 0,
  SkillDamage_INT = 1,
  SkillDamage_PER = 2,
  AttackDamage_INT = 3,
  AttackDamage_PER = 4,
  AttackSpeed_INT = 5,
  AttackSpeed_PER = 6,
  CriticalStrikeChance_INT = 7,
  CriticalStrikeChance_PER = 8,
  CriticalDamage_INT = 9,
  CriticalDamage_PER = 10,
  HP_INT = 11,
  HP_PER = 12,
  SP_INT = 13,
  SP_PER = 14,
  Armor_INT = 15,
  Armor_PER = 16,
  SkillArmor_INT = 17,
  SkillArmor_PER = 18
};

namespace TBL {

struct CARDDATA {
  int CardID = 0;
  int OnOff = 0;  // 1 if players can own the card
  E_CARDTYPE CardType{};
  E_SUPPORTTYPE SupportType{};
  std::string CardName;
  int CardRating = 0;     // 1 C, 2 R, 3 SR, 4 SSR
  int CardClassType = 0;  // CARDCLASSDATA id
  int CharacterType = 0;
  int Gender = 0;  // 1 male, 2 female
  std::string CardSkillName;
  std::string CardSkillInfo;  // STRINGTABLEDATA id; in the text, {0} to {3} stand for the bonuses that the card gives
  std::string CardProfile, VideoPath;
  int StartCardLv = 0;                 // the level of a new card
  std::string AddSupportEffectPrefab;  // effect that is shown when a character gets this support card; may be empty
};

// The stats of a card as players see them. Fights use CHARACTERGRADEDATA and CHARACTERLEVELDATA instead.
struct STATSDATA {
  int ID = 0;  // StatsKey(card, grade, level)
  int MaxHP = 0, StartSp = 0, MaxSp = 0, AttackDamage = 0, Armor = 0, SkillArmor = 0;
  int Range = 0;                 // cells
  float MoveSpeed = 0;           // seconds per cell
  float AttackSpeed = 0;         // seconds per attack
  int CriticalStrikeChance = 0;  // percent
  float CriticalDamage = 0;      // additional damage of a critical hit: 0.5 for 50% more damage
  ::List<int> List;              // PLUSSTATSDATA ids
};

struct CARDUPGRADEDATA {
  int ID = 0;  // UpgradeKey(CardRating, CardLv); the row describes the upgrade from CardLv to the next level
  int CardRating = 0, CardLv = 0;
  int UpgradeCount = 0;  // total number of copies that this upgrade and all earlier ones need
  int ItemID = 0;        // ITEMDATA id of the currency for UpgradeCost
  int UpgradeCost = 0, Exp = 0;
};

struct CARDRATINGFRAMEDATA {
  int ID = 0;  // the card's rating
  std::string CardRatingFrame, CardRatingBG, BattleCardRatingFrame, BattleCardRatingBG, RatingTypeFrame;
  std::string SupportRatingTypeFrame, Ratingicon, nfo_Ratingicon, Result_CardRatingBG;
};

struct CARDCLASSDATA {
  int CardClassID = 0;
  std::string ClassName, Tooltip, ImagePath;
};

struct PLUSSTATSDATA {
  int ID = 0;
  std::string ApplyText;  // text that shows the bonus, such as "120" or "15%"; empty if the bonus is not shown
  std::string ApplyNext;  // what the next level adds to the bonus; "0" for nothing
  std::string CardSkillName;
  E_APPLYSTATTYPE ApplyStatType{};
  int ApplyStatVarType = 0;  // 0 raises the stat, anything else lowers it
  std::string IconPath;
};

struct CARDPRICEDATA {
  int ID = 0, BuyCost = 0, SellCost = 0;
};

using CARDDATA_TABLE = Table<CARDDATA, &CARDDATA::CardID>;
using STATSDATA_TABLE = Table<STATSDATA, &STATSDATA::ID>;
using CARDUPGRADEDATA_TABLE = Table<CARDUPGRADEDATA, &CARDUPGRADEDATA::ID>;
using CARDRATINGFRAMEDATA_TABLE = Table<CARDRATINGFRAMEDATA, &CARDRATINGFRAMEDATA::ID>;
using CARDCLASSDATA_TABLE = Table<CARDCLASSDATA, &CARDCLASSDATA::CardClassID>;
using PLUSSTATSDATA_TABLE = Table<PLUSSTATSDATA, &PLUSSTATSDATA::ID>;
using CARDPRICEDATA_TABLE = Table<CARDPRICEDATA, &CARDPRICEDATA::ID>;

constexpr int HighestRating = 4;  // SSR
constexpr int BossClass = 8;      // the CardClassType of bosses

// The key of a card's row in CHARACTERGRADEDATA, SUPPORTGRADEDATA, TRAPGRADEDATA or UTILGRADEDATA.
constexpr int GradeKey(int card, int grade) { return ClampedSum(card, grade); }
// The key of a card's row in CHARACTERLEVELDATA, SUPPORTLEVELDATA, TRAPLEVELDATA or UTILLEVELDATA. Level 1 has no rows
// in these tables.
constexpr int LevelKey(int card, int level) { return ClampedSum(card, level); }
// The key of a card's row in STATSDATA and SKILLDATA.
constexpr int StatsKey(int card, int grade, int level) { return ClampedSum(card, std::int64_t{grade} * 100 + level); }
// The key of the row in CARDUPGRADEDATA for the upgrade from `level` to the next level.
constexpr int UpgradeKey(int rating, int level) { return ClampedSum(std::int64_t{rating} * 100, level); }

// The frames for cards of this rating. Rating 0 uses the frames of rating 1.
Shared<const CARDRATINGFRAMEDATA> RatingFrame(int rating);

}  // namespace TBL
