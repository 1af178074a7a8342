#include "tables/progress_tables.h"

#include <cmath>

#include "engine/format.h"
#include "tables/table_fields.h"
#include "tables/text_tables.h"

TABLE(SEASONDATA, SeasonID, StartDay, EndDay, ImagePath, RankingImagePath, NumberText, TitleText)
TABLE(SEASONPASSDATA, SeasonPassTier, SeasonPassPoint, SeasonPassOpenCash, BuyRewardID, BuyRewardAmount, FreeRewardID,
    FreeRewardAmount, RewardCheck, SeasonPassIcon, NextSeasonPassIcon)
TABLE(RANKINGFRAMEDATA, RankingID, RankingIcon, RankingFrame, RankingColor)
TABLE(RANKINGLOADINGDATA, RankingID, RankingGroupIcon, RankingStarCount, RankingText)
TABLE(CLASSDATA, ClassID, Trophy, StarCount, EffectBack, ClassString, ClassBackString, ClassTextString, ImagePath,
    ImagePathBack, ClassFrameImagePath, CoopRatingMin, CoopRatingMax, CoopRatingSearch, PVPRatingSearch, PVPAIMatching,
    CoopMatching, PVPAIBuffID)
TABLE(CLASSPOINTDATA, ClassPointID, ClassPoint)
TABLE(TROPHYCOLLECTREWARD, ID, Trophy, RewardID, RewardAmount, SeasonReward)
TABLE(ADDTROPHYDATA, ID, AddTrophyRate, AddTrophyCount)
TABLE(MASTERYDATA, ID, MasteryNo, MasteryMaxLevel, MasteryType, MasteryName, MasteryInfo, MasteryInfo_2, MasteryDesc_1,
    MasteryDesc_2, Precedent, ImagePath)
TABLE(MASTERYDETAILDATA, ID, MasteryNo, MasteryLevel, MasteryPoint, ApplyValue, ApplyAddValue)
TABLE(MASTERYREFRESHDATA, ID, ItemID, QuestRefreshCost)
TABLE(NOLLOLEVELDATA, ID, Exp, AccumulateExp, MasteryPoint, ImagePath)

std::string TBL::ClassName(int player_class) {
  const auto row = CLASSDATA_TABLE::FindById(player_class);
  return row ? engine::Format(Text("Class_Name"), Text(row->ClassString), Text(row->ClassTextString)) : "";
}
std::string TBL::ClassTitle(int player_class) {
  const auto row = CLASSDATA_TABLE::FindById(player_class);
  return row ? Text(row->ClassTextString) : "";
}

int TBL::ClassOfTrophies(int trophies) {
  const auto& classes = CLASSDATA_TABLE::RowsRef();
  const auto next = std::ranges::find_if(classes, [&](const auto& row) { return trophies < row->Trophy; });
  return trophies <= 0 ? 1 : static_cast<int>(next - classes.begin());
}

float TBL::ClassGauge(int player_class, int trophies) {
  const auto current = CLASSDATA_TABLE::FindById(player_class);
  if (player_class <= 0 || !current) return 0;
  if (player_class >= static_cast<int>(CLASSDATA_TABLE::RowsRef().size())) return 1;
  const auto next = CLASSDATA_TABLE::FindById(player_class + 1);
  if (!next || next->Trophy == current->Trophy) return 0;
  const auto begin = static_cast<float>(current->Trophy);
  return (static_cast<float>(trophies) - begin) / (static_cast<float>(next->Trophy) - begin);
}

List<Shared<const TBL::TROPHYCOLLECTREWARD>> TBL::ReachedClassRewards(int player_class, int trophies) {
  List<Shared<const TROPHYCOLLECTREWARD>> reached;
  // The server could send a huge `player_class`, for which the loop would take very long. The number of rewards is a
  // safe limit: each class has several rewards, so there are fewer classes than rewards.
  const int last_class =
      static_cast<int>(std::min<std::int64_t>(player_class, TROPHYCOLLECTREWARD_TABLE::RowsRef().size()));
  for (int reward_class = 1; reward_class <= last_class; ++reward_class)
    for (int number = 1; number <= ClassRewardCount(reward_class); ++number) {
      const auto row = TROPHYCOLLECTREWARD_TABLE::FindById(ClassRewardKey(reward_class, number));
      if (row && trophies >= row->Trophy) reached.push_back(row);
    }
  return reached;
}

TBL::MasteryEffect TBL::MasteryEffectOf(E_MASTERYTYPE type, float value) {
  using enum E_MASTERYTYPE;
  switch (type) {
    case CharacterCard_Amor_UP:
    case CharacterCard_SkillAmor_UP:
    case SoulPointPerPawn_Plus: return {value, false};
    case MonsterDefense_Decrease:
    case BossMonsterDefense_Decrease: return {value * 0.01f, true};  // for these two types, `value` is in percent
    default: return {value, true};
  }
}

std::string TBL::MasteryEffect::Text() const {
  if (!is_fraction) return engine::ToText(value);
  // The factor 1e5 is 100 * 1000: 100 converts the fraction to percent. Multiplying by 1000 before std::round, and
  // dividing by 1000 afterwards, keeps three decimals.
  return engine::ToText(std::round(std::abs(value) * 1e5f) / 1e3f) + "%";
}

Shared<const TBL::RANKINGLOADINGDATA> TBL::RankRange(int rank) {
  const auto& ranges = RANKINGLOADINGDATA_TABLE::RowsRef();  // the RankingID of each row is the last rank of its range
  const auto range = std::ranges::find_if(ranges, [&](const auto& row) { return row->RankingID >= rank; });
  return range == ranges.end() ? nullptr : *range;
}
