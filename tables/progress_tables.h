#pragma once
#include "engine/clamped_int.h"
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
  int SeasonPassPoint = 0;     // points that the player must gain in this tier
  int SeasonPassOpenCash = 0;  // price in jewels for completing the tier at once
  int BuyRewardID = 0;         // reward for owners of the season pass
  int BuyRewardAmount = 0, FreeRewardID = 0, FreeRewardAmount = 0;
  int RewardCheck = 0;  // 1 if the season pass page highlights the tier
  std::string SeasonPassIcon, NextSeasonPassIcon;
};

struct RANKINGFRAMEDATA {
  int RankingID = 0;         // a rank, from 1 without gaps
  std::string RankingIcon;   // may be empty
  std::string RankingFrame;  // may be empty
  List<int> RankingColor;    // red, green, blue, 0 to 255
};

struct RANKINGLOADINGDATA {
  int RankingID = 0;  // last rank of a range: 100 for the ranks 51 to 100
  std::string RankingGroupIcon;
  int RankingStarCount = 0;
  std::string RankingText;
};

struct CLASSDATA {
  int ClassID = 0;  // from 1, without gaps
  int Trophy = 0;   // trophies at which the class begins
  int StarCount = 0;
  std::string EffectBack, ClassString, ClassBackString, ClassTextString, ImagePath, ImagePathBack;
  std::string ClassFrameImagePath;
  int CoopRatingMin = 0, CoopRatingMax = 0, CoopRatingSearch = 0, PVPRatingSearch = 0;
  float PVPAIMatching = 0, CoopMatching = 0;  // seconds of search after which a computer becomes the second player
  List<int> PVPAIBuffID;
};

struct CLASSPOINTDATA {
  int ClassPointID = 0, ClassPoint = 0;
};

struct TROPHYCOLLECTREWARD {
  int ID = 0;  // ClassRewardKey(player_class, number)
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
  int ID = 0;  // MasteryKey(MasteryNo, MasteryLevel)
  int MasteryNo = 0, MasteryLevel = 0;
  int MasteryPoint = 0;  // price of this level
  float ApplyValue = 0;  // strength of the effect, in a unit that depends on the mastery; MasteryEffectOf converts it
  float ApplyAddValue = 0;  // difference to the ApplyValue of the previous level
};

struct MASTERYREFRESHDATA {
  int ID = 0, ItemID = 0, QuestRefreshCost = 0;
};

struct NOLLOLEVELDATA {
  int ID = 0;             // level of the player
  int Exp = 0;            // experience that the player must gain in this level
  int AccumulateExp = 0;  // total experience at which the level begins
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

std::string ClassName(int player_class);   // such as "Quill (Class 4)"; "" for an unknown class
std::string ClassTitle(int player_class);  // such as "Class 4"; "" for an unknown class
// The class of a player with this number of trophies.
int ClassOfTrophies(int trophies);
// Returns how far the player has come in this class: 0 at its beginning, 1 at the beginning of the next class.
float ClassGauge(int player_class, int trophies);

// The experience gained since the level began, but at most `level.Exp`. Only players at the highest level can exceed
// this limit, since they still gain experience, but can't reach another level.
constexpr int ExpInLevel(const NOLLOLEVELDATA& level, int total_exp) {
  return std::min(ClampedDifference(total_exp, level.AccumulateExp), level.Exp);
}

// How many rewards the table TROPHYCOLLECTREWARD contains for this class.
constexpr int ClassRewardCount(int player_class) {
  if (player_class <= 12) return 5;
  return player_class <= 21 ? 3 : 4;
}
// The ID of a reward in TROPHYCOLLECTREWARD. `number` is the position of the reward in its class, from 1.
constexpr int ClassRewardKey(int player_class, int number) {
  return ClampedSum(std::int64_t{player_class} * 100, number);
}
// The rewards that the player has reached in this class and all lower ones, whether collected or not.
List<Shared<const TROPHYCOLLECTREWARD>> ReachedClassRewards(int player_class, int trophies);

constexpr int MasteryKey(int mastery, int level) { return ClampedSum(std::int64_t{mastery} * 100, level); }

// By how much a mastery changes a stat.
struct MasteryEffect {
  float value = 0;
  bool is_fraction = false;  // true: `value` is a fraction of the stat; false: `value` is an amount

  float AmountFor(float stat) const { return is_fraction ? stat * value : value; }
  std::string Text() const;  // a fraction becomes a percentage without plus or minus: "5%" for 0.05 and for -0.05
};
MasteryEffect MasteryEffectOf(E_MASTERYTYPE type, float value);

// The row for the range that contains the rank; null if the rank is beyond the last range.
Shared<const RANKINGLOADINGDATA> RankRange(int rank);

}  // namespace TBL
