#pragma once
#include "tables/table.h"

enum class E_MASTERYTYPE {
  None = 0,
  CharacterCard_HP_UP = 1,
  CharacterCard_Amor_UP = 2,
  CharacterCard_Attack_UP = 3,
  CharacterCard_SkillAmor_UP = 4,
  CharacterCard_AttackSpeed_UP = 5,
  CharacterCard_CriticalChance_UP = 6,
  ShieldValue_UP = 7,
  CharacterCard_SkillDamage_UP = 8,
  CharacterCard_CriticalDamage_UP = 9,
  Life_Plus = 10,
  LifeDamagePerSoul_Plus = 11,
  LifeDamagePerUnit_Plus = 12,
  SoulPointPerPawn_Plus = 13,
  BaseSoulPoint_Plus = 14,
  SoulPointPerCard_Plus = 15,
  MonsterDefense_Decrease = 16,
  BossMonsterDefense_Decrease = 17,
  SoulPointMonster_Plus = 18
};

namespace TBL {

struct SEASONDATA {
  int SeasonID = 0;
  std::string StartDay, EndDay, ImagePath, RankingImagePath, NumberText, TitleText;
};

struct SEASONPASSDATA {
  int SeasonPassTier = 0;      // from 0, without gaps
  int SeasonPassPoint = 0;     // that fill the tier
  int SeasonPassOpenCash = 0;  // jewels that open the next one
  int BuyRewardID = 0;         // for holders of the pass
  int BuyRewardAmount = 0, FreeRewardID = 0, FreeRewardAmount = 0;
  int RewardCheck = 0;  // 1: highlighted
  std::string SeasonPassIcon, NextSeasonPassIcon;
};

struct RANKINGFRAMEDATA {
  int RankingID = 0;         // a rank, from 1 without gaps
  std::string RankingIcon;   // may be empty
  std::string RankingFrame;  // may be empty
  List<int> RankingColor;    // red, green, blue, 0 to 255
};

struct RANKINGLOADINGDATA {
  int RankingID = 0;  // the last rank of the band
  std::string RankingGroupIcon;
  int RankingStarCount = 0;
  std::string RankingText;
};

struct CLASSDATA {
  int ClassID = 0;  // from 1, without gaps
  int Trophy = 0;   // with which it begins
  int StarCount = 0;
  std::string EffectBack, ClassString, ClassBackString, ClassTextString, ImagePath, ImagePathBack;
  std::string ClassFrameImagePath;
  int CoopRatingMin = 0, CoopRatingMax = 0, CoopRatingSearch = 0, PVPRatingSearch = 0;
  float PVPAIMatching = 0, CoopMatching = 0;
  List<int> PVPAIBuffID;
};

struct CLASSPOINTDATA {
  int ClassPointID = 0, ClassPoint = 0;
};

struct TROPHYCOLLECTREWARD {
  int ID = 0;  // class * 100 + number from 1
  int Trophy = 0, RewardID = 0, RewardAmount = 0;
  bool SeasonReward = false;
};

struct ADDTROPHYDATA {
  int ID = 0;
  float AddTrophyRate = 0;
  int AddTrophyCount = 0;
};

struct MASTERYDATA {
  int ID = 0, MasteryNo = 0, MasteryMaxLevel = 0;
  E_MASTERYTYPE MasteryType{};
  std::string MasteryName, MasteryInfo, MasteryInfo_2, MasteryDesc_1, MasteryDesc_2;
  List<int> Precedent;
  std::string ImagePath;
};

struct MASTERYDETAILDATA {
  int ID = 0;  // mastery * 100 + level
  int MasteryNo = 0, MasteryLevel = 0;
  int MasteryPoint = 0;     // cost
  float ApplyValue = 0;     // what it means depends on the type: see EffectOf
  float ApplyAddValue = 0;  // more than the previous level
};

struct MASTERYREFRESHDATA {
  int ID = 0, ItemID = 0, QuestRefreshCost = 0;
};

struct NOLLOLEVELDATA {
  int ID = 0;             // level of the player
  int Exp = 0;            // that fill it
  int AccumulateExp = 0;  // with which it begins
  int MasteryPoint = 0;
  std::string ImagePath;
};

using SEASONDATA_TABLE = Table<SEASONDATA, &SEASONDATA::SeasonID>;
using SEASONPASSDATA_TABLE = Table<SEASONPASSDATA, &SEASONPASSDATA::SeasonPassTier>;
using RANKINGFRAMEDATA_TABLE = Table<RANKINGFRAMEDATA, &RANKINGFRAMEDATA::RankingID>;
using RANKINGLOADINGDATA_TABLE = Table<RANKINGLOADINGDATA, &RANKINGLOADINGDATA::RankingID>;
using CLASSDATA_TABLE = Table<CLASSDATA, &CLASSDATA::ClassID>;
using CLASSPOINTDATA_TABLE = Table<CLASSPOINTDATA, &CLASSPOINTDATA::ClassPointID>;
using TROPHYCOLLECTREWARD_TABLE = Table<TROPHYCOLLECTREWARD, &TROPHYCOLLECTREWARD::ID>;
using ADDTROPHYDATA_TABLE = Table<ADDTROPHYDATA, &ADDTROPHYDATA::ID>;
using MASTERYDATA_TABLE = Table<MASTERYDATA, &MASTERYDATA::ID>;
using MASTERYDETAILDATA_TABLE = Table<MASTERYDETAILDATA, &MASTERYDETAILDATA::ID>;
using MASTERYREFRESHDATA_TABLE = Table<MASTERYREFRESHDATA, &MASTERYREFRESHDATA::ID>;
using NOLLOLEVELDATA_TABLE = Table<NOLLOLEVELDATA, &NOLLOLEVELDATA::ID>;

// The two names of a class, as "group(title)", and the second alone. Empty for an unknown one.
std::string ClassName(int player_class);
std::string ClassTitle(int player_class);
// The class of a number of trophies, which is also how many rows it has reached; 1 without any.
int ClassOfTrophies(int trophies);
// How much of the way to the next class is done, 0 ... 1.
float ClassGauge(int player_class, int trophies);

constexpr int ClassRewardCount(int player_class) { return player_class <= 12 ? 5 : player_class < 22 ? 3 : 4; }
constexpr int ClassRewardKey(int player_class, int number) { return player_class * 100 + number; }  // from 1
// The rewards of all classes so far that the trophies suffice for, whether collected or not.
List<Shared<const TROPHYCOLLECTREWARD>> ReachedClassRewards(int player_class, int trophies);

constexpr int MasteryKey(int mastery, int level) { return mastery * 100 + level; }

// What a mastery's value brings, to a battle and to who reads it.
struct MasteryEffect {
  float value = 0;
  bool is_part = false;  // of what it raises; else an amount

  float On(float stat) const { return is_part ? stat * value : value; }
  std::string Text() const;  // without a sign, since the sentence around it says "less"
};
MasteryEffect EffectOf(E_MASTERYTYPE type, float value);

// Null for a rank behind all bands.
Shared<const RANKINGLOADINGDATA> BandOfRank(int rank);

}  // namespace TBL
