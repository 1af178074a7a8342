// Makes the rows of the data tables about classes, card packs, upgrades, masteries and seasons. Reads JSON files, whose
// contents are described by the structs named …Plan. A list "by rating" has an item for each of the ratings C, R, SR
// and SSR.
#include <chrono>
#include <cmath>

#include <fmt/format.h>

#include "content/tool/buffs_and_actions.h"
#include "content/tool/json_files.h"
#include "content/tool/rows.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"
#include "tables/date.h"
#include "tables/item_tables.h"
#include "tables/progress_tables.h"
#include "tables/shop_tables.h"
#include "tables/text_tables.h"

namespace content {

struct PackPlan {
  int id = 0;
  std::string name;
  std::string look;           // file name of the pack's pictures and models; several packs can share a look
  float hours = 0;            // the player must wait this long before opening the pack
  int gold = 0;               // gold for players of the first class, which is the lowest; each further class adds 12%
  int cards = 0;              // number of cards for players of the first class
  float cards_per_class = 0;  // added to `cards` for each class above the first
  List<int> guaranteed;       // number of guaranteed cards, by rating
  List<float> chance;         // by rating: the chance for each card that is not guaranteed, in percent
  int win_weight = 0;         // the higher, the more often winners of duels get the pack; 0: never
};

// A rank that players reach with trophies.
struct ClassPlan {
  int trophy = 0;           // the number of trophies at which the class begins
  std::string group;        // several classes form a group, which has a name and pictures
  int stars = 0;            // shown with the group's picture, to tell its classes apart
  List<List<int>> rewards;  // item and amount of each reward on the way to the next class
};

// The levels of players.
struct PlayerPlan {
  int levels = 0;             // the highest level
  int first_level_exp = 0;    // experience that completes the first level
  float exp_growth = 0;       // each level needs this many times the experience of the level before
  int mastery_points = 0;     // mastery points for each level
  int extra_point_every = 0;  // 5: every fifth level gives one more mastery point
};

struct UpgradePlan {
  List<int> gold;          // the price of upgrading a card from level 1, from level 2, and so on
  List<int> exp;           // the experience that the player gets for each of these upgrades
  List<List<int>> copies;  // by rating: copies needed for each upgrade, beginning at the level of new cards
  PlayerPlan player;
};

// A lasting advantage in battles, which players buy with mastery points.
struct MasteryPlan {
  int id = 0;
  std::string name;
  Named<E_MASTERYTYPE> type;
  float per_level = 0;  // added to the effect by each level; the unit depends on `type` (see TBL::MasteryEffectOf)
};

struct MasteryPlans {
  List<int> prices;  // the mastery points that each level costs
  List<MasteryPlan> masteries;
};

// A step of the season pass, which players complete by collecting points.
struct TierPlan {
  List<int> free;       // item and amount of the reward for all players
  List<int> pass;       // item and amount of another reward, only for owners of the season pass
  bool marked = false;  // whether the season pass page highlights the tier
};

struct SeasonPassPlan {
  int points = 0;       // points that complete the first tier
  int more_points = 0;  // how many more points each tier needs than the tier before
  int jewels = 0;       // the price for completing the first tier at once
  int more_jewels = 0;  // how many more jewels each tier costs than the tier before
  List<TierPlan> tiers;
};

// Describes all seasons together. AddSeasons makes a row for each season.
struct SeasonPlan {
  List<std::string> first_season;  // the first and the last day of the first season, as YYYY-MM-DD
  int months = 0;                  // length of all other seasons
  int last_year = 0;               // the year in which the last season ends
  int design_count = 0;            // after this many seasons, their titles and pictures repeat
  std::string Korean, English;     // names of the seasons, in which {} stands for the season's number
  TBL::SEASONPASSSHOPDATA pass;    // the shop's offer of the season pass, which is the same in all seasons
};

}  // namespace content

RECORD(content::PackPlan, id, name, look, hours, gold, cards, cards_per_class, guaranteed, chance, win_weight)
RECORD(content::ClassPlan, trophy, group, stars, rewards)
RECORD(content::PlayerPlan, levels, first_level_exp, exp_growth, mastery_points, extra_point_every)
RECORD(content::UpgradePlan, gold, exp, copies, player)
RECORD(content::MasteryPlan, id, name, type, per_level)
RECORD(content::MasteryPlans, prices, masteries)
RECORD(content::TierPlan, free, pass, marked)
RECORD(content::SeasonPassPlan, points, more_points, jewels, more_jewels, tiers)
RECORD(content::SeasonPlan, first_season, months, last_year, design_count, Korean, English, pass)

namespace content {
namespace {

void AddClasses(const List<ClassPlan>& plans, Rows& rows) {
  // The rewards of a class are spread over the trophies up to the next class. The rewards of the last class are spread
  // over this number of trophies.
  constexpr int LastClassSpan = 200;
  List<TBL::CLASSDATA> classes;
  List<TBL::TROPHYCOLLECTREWARD> rewards;
  ForEachPlan(plans, [&](const ClassPlan& plan) {
    const int number = static_cast<int>(classes.size()) + 1;
    TBL::CLASSDATA row;
    row.ClassID = number;
    row.Trophy = plan.trophy;
    row.StarCount = plan.stars;
    row.ClassString = row.ClassBackString = "Class_" + plan.group;
    row.ClassTextString = fmt::format("Class_{}", number);
    row.ImagePath = row.ImagePathBack = "Picture/Class/" + plan.group;
    row.ClassFrameImagePath = "Picture/ClassFrame/" + plan.group;
    row.CoopRatingMin = std::max(0, plan.trophy - 600);
    row.CoopRatingMax = plan.trophy + 600;
    // How much the allowed difference between two players' trophies grows with each second of waiting.
    row.CoopRatingSearch = 150;
    row.PVPRatingSearch = 60 + number * 10;
    // If no other player is found within this number of seconds, the computer plays instead. Beginners wait less.
    row.PVPAIMatching = number < 4 ? 4 : 15;
    row.CoopMatching = 15;
    classes.push_back(row);

    const int span = number < static_cast<int>(plans.size()) ? plans[number].trophy - plan.trophy : LastClassSpan;
    // The rewards divide the way to the next class into equal parts. The last part follows the last reward.
    const int part_count = static_cast<int>(plan.rewards.size()) + 1;
    for (size_t i = 0; i < plan.rewards.size(); ++i) {
      const int reward_number = static_cast<int>(i) + 1;
      const int distance = span * reward_number / part_count / 5 * 5;  // rounded down to a multiple of 5
      // Players can earn a marked reward again in each season if it needs more than 4,000 trophies, since a season
      // begins with at most 4,000. On other rewards, such as those of class 13, the mark has no effect.
      const bool is_season_reward = number > 12;
      rewards.push_back({TBL::ClassRewardKey(number, reward_number), plan.trophy + distance, plan.rewards[i][0],
          plan.rewards[i][1], is_season_reward});
    }
  });
  rows.Add("CLASSDATA", classes);
  rows.Add("TROPHYCOLLECTREWARD", rewards);
}

// Returns the pack as players of this class get it.
TBL::CARDPACKDATA MakePack(const PackPlan& plan, int player_class) {
  const auto classes_above_first = static_cast<float>(player_class - 1);
  TBL::CARDPACKDATA pack;
  pack.PackOpenID = TBL::PackKey(plan.id, player_class);
  pack.CardPackID = plan.id;
  pack.Class = player_class;
  pack.UnpackingTime = static_cast<int>(plan.hours * 3600);
  pack.GoldAmount = static_cast<int>(static_cast<float>(plan.gold) * (1 + 0.12f * classes_above_first));
  pack.MaxCardAmount = plan.cards + static_cast<int>(plan.cards_per_class * classes_above_first);
  pack.GuaranteeCardC = plan.guaranteed[0];
  pack.GuaranteeCardR = plan.guaranteed[1];
  pack.GuaranteeCardSR = plan.guaranteed[2];
  pack.GuaranteeCardSSR = plan.guaranteed[3];
  pack.CardCPer = plan.chance[0];
  pack.CardRPer = plan.chance[1];
  pack.CardSRPer = plan.chance[2];
  pack.CardSSRPer = plan.chance[3];
  const auto cards_in_10000 = [&](int rating) { return static_cast<int>(std::lround(plan.chance[rating] * 100)); };
  pack.CardCRatio = cards_in_10000(0);
  pack.CardRRatio = cards_in_10000(1);
  pack.CardSRRatio = cards_in_10000(2);
  pack.CardSSRRatio = cards_in_10000(3);
  if (pack.CardCRatio + pack.CardRRatio + pack.CardSRRatio + pack.CardSSRRatio != 10000)
    throw std::runtime_error("the chances must add up to 100");
  pack.CardCMax = pack.CardRMax = pack.CardSRMax = pack.CardSSRMax = pack.MaxCardAmount;
  return pack;
}

// Returns the chances for each SSR card in the pack.
TBL::CARDPACKPERDETAILDATA MakePackDetail(const PackPlan& plan, int pack_key, const List<int>& ssr_cards) {
  TBL::CARDPACKPERDETAILDATA detail;
  detail.PackPerDetailID = pack_key;
  if (plan.chance[3] > 0) {
    detail.CardID = ssr_cards;
    const float chance_per_card = std::floor(plan.chance[3] / static_cast<float>(ssr_cards.size()) * 1000) / 1000;
    for (size_t i = 0; i < ssr_cards.size(); ++i) detail.SSRDetailPer.push_back(chance_per_card);
  }
  return detail;
}

void AddPacks(
    const List<PackPlan>& plans, int class_count, const List<int>& ssr_cards, const List<int>& sold_items, Rows& rows) {
  List<TBL::CARDPACKDATA> packs;
  List<TBL::CARDPACKPERDETAILDATA> details;
  List<TBL::CARDPACKHELPDATA> helps;  // for each class, the packs that players can win in duels or buy in the shop
  List<TBL::ROTATIONCARDPACKDATA> packs_for_winners;
  List<TBL::ITEMDATA> items;
  List<TBL::ITEMIMAGEDATA> images;
  List<TBL::ITEMSHOPIMAGEDATA> shop_images;
  for (int player_class = 1; player_class <= class_count; ++player_class)
    helps.emplace_back().PackHelpID = player_class;
  ForEachPlan(plans, [&](const PackPlan& plan) {
    const std::string picture = "Picture/Bag/" + plan.look;
    items.push_back({plan.id, UserItemType::CardPack, picture, "Pack_" + plan.name, "Bag/Info/" + plan.look});
    shop_images.push_back({plan.id, "Shop/Bag/" + plan.look});
    images.push_back({.ItemID = plan.id,
        .ImagePath = picture,
        .CardPack = "Bag/Open/" + plan.look,
        .LobbyCardPack_SpineSkin = "Bag_" + plan.look,
        .CardPack_Lobby = "Bag/Lobby/" + plan.look,
        .CardPack_Popup = "Bag/Popup/" + plan.look,
        .Classicon = picture});
    // The winner of a duel gets the pack of a random row of `packs_for_winners`.
    for (int i = 0; i < plan.win_weight; ++i)
      packs_for_winners.push_back({static_cast<int>(packs_for_winners.size()) + 1, 1, plan.id});
    for (int player_class = 1; player_class <= class_count; ++player_class) {
      const TBL::CARDPACKDATA pack = MakePack(plan, player_class);
      packs.push_back(pack);
      details.push_back(MakePackDetail(plan, pack.PackOpenID, ssr_cards));
      if (plan.win_weight || std::ranges::count(sold_items, plan.id))
        helps[player_class - 1].SlotPackID.push_back(pack.PackOpenID);
    }
  });
  rows.Add("CARDPACKDATA", packs);
  rows.Add("CARDPACKPERDETAILDATA", details);
  rows.Add("CARDPACKHELPDATA", helps);
  rows.Add("ROTATIONCARDPACKDATA", packs_for_winners);
  rows.Add("ITEMDATA", items);
  rows.Add("ITEMIMAGEDATA", images);
  rows.Add("ITEMSHOPIMAGEDATA", shop_images);
}

void AddUpgrades(const UpgradePlan& plan, const Growth& growth, Rows& rows) {
  constexpr int GoldItem = 1;  // ITEMDATA id
  List<TBL::CARDUPGRADEDATA> upgrades;
  for (int rating = 1; rating <= static_cast<int>(plan.copies.size()); ++rating) {
    int level = growth.start_levels[rating - 1];
    int total_copies = 0;
    if (level + static_cast<int>(plan.copies[rating - 1].size()) != growth.levels)
      throw std::runtime_error(fmt::format("the copies for rating {} must lead up to level {}", rating, growth.levels));
    for (const int needed : plan.copies[rating - 1]) {
      total_copies += needed;
      upgrades.push_back({.ID = TBL::UpgradeKey(rating, level),
          .CardRating = rating,
          .CardLv = level,
          .UpgradeCount = total_copies,
          .ItemID = GoldItem,
          .UpgradeCost = plan.gold[level - 1],
          .Exp = plan.exp[level - 1]});
      ++level;
    }
  }
  rows.Add("CARDUPGRADEDATA", upgrades);
}

void AddPlayerLevels(const PlayerPlan& plan, Rows& rows) {
  if (plan.extra_point_every < 1) throw std::runtime_error("extra_point_every must be at least 1");
  List<TBL::NOLLOLEVELDATA> levels;
  int total_exp = 0;
  for (int level = 1; level <= plan.levels; ++level) {
    const double exp = plan.first_level_exp * std::pow(plan.exp_growth, level - 1);
    TBL::NOLLOLEVELDATA row;
    row.ID = level;
    row.Exp = static_cast<int>(std::lround(exp / 5)) * 5;
    row.AccumulateExp = total_exp;
    row.MasteryPoint = plan.mastery_points + (level % plan.extra_point_every == 0 ? 1 : 0);
    row.ImagePath = fmt::format("Picture/Level/{}", (level - 1) / 5 + 1);
    total_exp += row.Exp;
    levels.push_back(row);
  }
  rows.Add("NOLLOLEVELDATA", levels);
}

void AddMasteries(const MasteryPlans& plans, Rows& rows) {
  List<TBL::MASTERYDATA> masteries;
  List<TBL::MASTERYDETAILDATA> levels;
  for (const auto& plan : plans.masteries) {
    const std::string text = "Mastery_" + plan.name;
    TBL::MASTERYDATA row;
    row.ID = plan.id;
    row.MasteryNo = plan.id;
    row.MasteryMaxLevel = static_cast<int>(plans.prices.size());
    row.MasteryType = plan.type;
    row.MasteryName = text;
    row.MasteryInfo = text + "_Effect";
    row.MasteryDesc_1 = text + "_Text";
    row.ImagePath = "Picture/Mastery/" + plan.name;
    masteries.push_back(row);
    for (int level = 1; level <= row.MasteryMaxLevel; ++level)
      levels.push_back({TBL::MasteryKey(plan.id, level), plan.id, level, plans.prices[level - 1],
          plan.per_level * static_cast<float>(level), plan.per_level});
  }
  rows.Add("MASTERYDATA", masteries);
  rows.Add("MASTERYDETAILDATA", levels);
}

void AddSeasonPass(const SeasonPassPlan& plan, Rows& rows) {
  List<TBL::SEASONPASSDATA> tiers;
  ForEachPlan(plan.tiers, [&](const TierPlan& tier) {
    const int number = static_cast<int>(tiers.size());
    TBL::SEASONPASSDATA row;
    row.SeasonPassTier = number;
    row.SeasonPassPoint = plan.points + plan.more_points * number;
    row.SeasonPassOpenCash = plan.jewels + plan.more_jewels * number;
    row.BuyRewardID = tier.pass[0];
    row.BuyRewardAmount = tier.pass[1];
    row.FreeRewardID = tier.free[0];
    row.FreeRewardAmount = tier.free[1];
    row.RewardCheck = tier.marked;
    row.SeasonPassIcon = row.NextSeasonPassIcon = fmt::format("Picture/Pass/Tier{}", number);
    tiers.push_back(row);
  });
  rows.Add("SEASONPASSDATA", tiers);
}

void AddSeasons(const SeasonPlan& plan, Rows& rows) {
  using namespace std::chrono;
  List<TBL::SEASONDATA> seasons;
  List<TBL::SEASONPASSSHOPDATA> passes;
  List<TBL::STRINGTABLEDATA> korean, english;
  std::string start = plan.first_season.at(0), end = plan.first_season.at(1);
  const auto end_day = TBL::ReadDate(end);
  if (!end_day || plan.months < 1 || plan.design_count < 1)
    throw std::runtime_error("the last day of the first season must be a date, and months and design_count at least 1");
  const year_month_day first_season_end = *end_day;
  year_month end_month = first_season_end.year() / first_season_end.month();  // the month in which the season ends
  for (int number = 1; end_month.year() <= year(plan.last_year); ++number) {
    const int look = (number - 1) % plan.design_count + 1;
    const std::string name = fmt::format("Season_{}", number);
    seasons.push_back({number, start, end, fmt::format("Picture/Season/{}", look),
        fmt::format("Picture/SeasonRanking/{}", look), name, fmt::format("Season_{}_Title", look)});
    passes.push_back(plan.pass);
    passes.back().SeasonID = number;
    korean.push_back({name, fmt::format(fmt::runtime(plan.Korean), number)});
    english.push_back({name, fmt::format(fmt::runtime(plan.English), number)});

    const auto to_text = [](year_month month, unsigned day) {
      return fmt::format("{}-{:02}-{:02}", static_cast<int>(month.year()), static_cast<unsigned>(month.month()), day);
    };
    start = to_text(end_month + months(1), 1);
    end_month += months(plan.months);
    end = to_text(end_month, static_cast<unsigned>(year_month_day(end_month / last).day()));
  }
  rows.Add("SEASONDATA", seasons);
  rows.Add("SEASONPASSSHOPDATA", passes);
  rows.Add("STRINGTABLEDATA", korean);
  rows.Add("STRINGTABLEDATA_ENGLISH", english);
}

}  // namespace

void AddProgress(const std::string& folder, Rows& rows) {
  int class_count = 0;
  ReadJsonFileAs<List<ClassPlan>>(folder + "/classes.json", [&](const auto& classes) {
    AddClasses(classes, rows);
    class_count = static_cast<int>(classes.size());
  });
  List<int> ssr_cards;
  for (const auto& card : engine::FromJson<List<TBL::CARDDATA>>(rows.TableAsJson("CARDDATA")))
    if (card.OnOff && card.CardRating == TBL::HighestRating) ssr_cards.push_back(card.CardID);
  List<int> sold_items;
  WithNameInErrors("SHOPDATA", [&] {
    for (const auto& offer : engine::FromJson<List<TBL::SHOPDATA>>(rows.TableAsJson("SHOPDATA")))
      sold_items.push_back(offer.ItemID);
  });
  ReadJsonFileAs<List<PackPlan>>(
      folder + "/packs.json", [&](const auto& packs) { AddPacks(packs, class_count, ssr_cards, sold_items, rows); });
  const auto growth = ReadJsonFileAs<Growth>(folder + "/growth.json");
  ReadJsonFileAs<UpgradePlan>(folder + "/upgrades.json", [&](const auto& upgrades) {
    AddUpgrades(upgrades, growth, rows);
    AddPlayerLevels(upgrades.player, rows);
  });
  AddMasteries(ReadJsonFileAs<MasteryPlans>(folder + "/masteries.json"), rows);
  ReadJsonFileAs<SeasonPassPlan>(folder + "/season_pass.json", [&](const auto& pass) { AddSeasonPass(pass, rows); });
  ReadJsonFileAs<SeasonPlan>(folder + "/seasons.json", [&](const auto& seasons) { AddSeasons(seasons, rows); });
}

}  // namespace content
