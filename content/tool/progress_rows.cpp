// Rows for the players' progress, from packs.json, classes.json, upgrades.json, masteries.json, season_pass.json and
// seasons.json.
#include <chrono>
#include <cmath>

#include <fmt/format.h>

#include "content/tool/described.h"
#include "content/tool/effects.h"
#include "content/tool/rows.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"
#include "tables/item_tables.h"
#include "tables/progress_tables.h"
#include "tables/shop_tables.h"
#include "tables/text_tables.h"

namespace content {

struct PackPlan {
  int id = 0;
  std::string name;
  std::string look;  // names its pictures and model, which several packs can share
  float hours = 0;   // of waiting until it can be opened
  int gold = 0, cards = 0;
  float more = 0;      // cards added by each class of the player above the first
  List<int> sure;      // guaranteed cards, by rating
  List<float> chance;  // percent, by rating, for the other cards
  int won = 0;         // of 50 won duels, this many bring it
};

struct ClassPlan {
  int trophy = 0;
  std::string group;
  int stars = 0;
  List<List<int>> rewards;  // item and amount of each reward up to the next class
};

struct PlayerPlan {
  int levels = 0, exp = 0;
  float growth = 0;
  int mastery = 0, more_every = 0;  // mastery points per level, and one more at every so many levels
};

struct UpgradePlan {
  List<int> gold, exp;     // by the level that the card leaves
  List<List<int>> copies;  // cards needed for each level, by rating, from its start level on
  PlayerPlan player;
};

struct MasteryPlan {
  int id = 0;
  std::string name;
  Named<E_MASTERYTYPE> type;
  float step = 0;  // effect of each level
};

struct MasteryPlans {
  List<int> points;  // cost of each level
  List<MasteryPlan> masteries;
};

struct TierPlan {
  List<int> free, pass;  // item and amount
  bool marked = false;   // highlighted
};

struct SeasonPassPlan {
  int points = 0, more = 0;         // points for the first tier, and how many more each further tier needs
  int jewels = 0, more_jewels = 0;  // the same for the price of a tier
  List<TierPlan> tiers;
};

// Rules for all seasons. Their titles and pictures repeat after `looks` seasons.
struct SeasonPlan {
  List<std::string> first;  // first and last day of the first season
  int months = 0;           // length of each further season
  int last_year = 0, looks = 0;
  std::string Korean, English;  // format of the names, with the season's number
  TBL::SEASONPASSSHOPDATA pass;
};

}  // namespace content

RECORD(content::PackPlan, id, name, look, hours, gold, cards, more, sure, chance, won)
RECORD(content::ClassPlan, trophy, group, stars, rewards)
RECORD(content::PlayerPlan, levels, exp, growth, mastery, more_every)
RECORD(content::UpgradePlan, gold, exp, copies, player)
RECORD(content::MasteryPlan, id, name, type, step)
RECORD(content::MasteryPlans, points, masteries)
RECORD(content::TierPlan, free, pass, marked)
RECORD(content::SeasonPassPlan, points, more, jewels, more_jewels, tiers)
RECORD(content::SeasonPlan, first, months, last_year, looks, Korean, English, pass)

namespace content {
namespace {

void AddClasses(const List<ClassPlan>& plans, Rows& rows) {
  constexpr int LastClassSpan = 200;  // trophies; the client's ladder goes on with marks of its own
  List<TBL::CLASSDATA> classes;
  List<TBL::TROPHYCOLLECTREWARD> rewards;
  for (const auto& plan : plans) {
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
    row.CoopRatingSearch = 150;
    row.PVPRatingSearch = 60 + number * 10;
    row.PVPAIMatching = number < 4 ? 4 : 15;
    row.CoopMatching = 15;
    classes.push_back(row);

    const int span = number < static_cast<int>(plans.size()) ? plans[number].trophy - plan.trophy : LastClassSpan;
    const int steps = static_cast<int>(plan.rewards.size()) + 1;  // the last one leads to the next class
    for (size_t i = 0; i < plan.rewards.size(); ++i) {
      const int step = static_cast<int>(i) + 1, trophy = plan.trophy + span * step / steps / 5 * 5;
      rewards.push_back(
          {TBL::ClassRewardKey(number, step), trophy, plan.rewards[i][0], plan.rewards[i][1], number > 12});
    }
  }
  rows.Add("CLASSDATA", classes);
  rows.Add("TROPHYCOLLECTREWARD", rewards);
}

void AddPacks(const List<PackPlan>& plans, int classes, const List<int>& ssr_cards, Rows& rows) {
  List<TBL::CARDPACKDATA> packs;
  List<TBL::CARDPACKPERDETAILDATA> odds;
  List<TBL::CARDPACKHELPDATA> helps;
  List<TBL::ROTATIONCARDPACKDATA> won;
  List<TBL::ITEMDATA> items;
  List<TBL::ITEMIMAGEDATA> images;
  List<TBL::ITEMSHOPIMAGEDATA> shop_images;
  for (int number = 1; number <= classes; ++number) helps.emplace_back().PackHelpID = number;
  for (const auto& plan : plans) {
    const std::string picture = "Picture/Bag/" + plan.look;
    items.push_back({plan.id, UserItemType::CardPack, picture, "Pack_" + plan.name, "Bag/Info/" + plan.look});
    shop_images.push_back({plan.id, "Shop/Bag/" + plan.look});
    images.push_back({plan.id, picture, "Bag/Open/" + plan.look, "Bag_" + plan.look, "Bag/Lobby/" + plan.look,
        "Bag/Popup/" + plan.look, picture});
    for (int i = 0; i < plan.won; ++i) won.push_back({static_cast<int>(won.size()) + 1, 1, plan.id});
    for (int number = 1; number <= classes; ++number) {
      const auto classes_above_first = static_cast<float>(number - 1);
      TBL::CARDPACKDATA pack;
      pack.PackOpenID = TBL::PackKey(plan.id, number);
      pack.CardPackID = plan.id;
      pack.Class = number;
      pack.UnpackingTime = static_cast<int>(plan.hours * 3600);
      pack.GoldAmount = static_cast<int>(static_cast<float>(plan.gold) * (1 + 0.12f * classes_above_first));
      pack.MaxCardAmount = plan.cards + static_cast<int>(plan.more * classes_above_first);
      pack.GuaranteeCardC = plan.sure[0];
      pack.GuaranteeCardR = plan.sure[1];
      pack.GuaranteeCardSR = plan.sure[2];
      pack.GuaranteeCardSSR = plan.sure[3];
      pack.CardCPer = plan.chance[0];
      pack.CardRPer = plan.chance[1];
      pack.CardSRPer = plan.chance[2];
      pack.CardSSRPer = plan.chance[3];
      const auto ratio = [&](int rating) { return static_cast<int>(std::lround(plan.chance[rating] * 100)); };
      pack.CardCRatio = ratio(0);
      pack.CardRRatio = ratio(1);
      pack.CardSRRatio = ratio(2);
      pack.CardSSRRatio = ratio(3);
      pack.CardCMax = pack.CardRMax = pack.CardSRMax = pack.CardSSRMax = pack.MaxCardAmount;
      packs.push_back(pack);

      TBL::CARDPACKPERDETAILDATA detail;
      detail.PackPerDetailID = pack.PackOpenID;
      if (plan.chance[3] > 0) {
        detail.CardID = ssr_cards;
        const float chance_per_card = std::floor(plan.chance[3] / static_cast<float>(ssr_cards.size()) * 1000) / 1000;
        for (size_t i = 0; i < ssr_cards.size(); ++i) detail.SSRDetailPer.push_back(chance_per_card);
      }
      odds.push_back(detail);
      if (plan.won) helps[number - 1].SlotPackID.push_back(pack.PackOpenID);
    }
  }
  rows.Add("CARDPACKDATA", packs);
  rows.Add("CARDPACKPERDETAILDATA", odds);
  rows.Add("CARDPACKHELPDATA", helps);
  rows.Add("ROTATIONCARDPACKDATA", won);
  rows.Add("ITEMDATA", items);
  rows.Add("ITEMIMAGEDATA", images);
  rows.Add("ITEMSHOPIMAGEDATA", shop_images);
}

void AddUpgrades(const UpgradePlan& plan, const Growth& growth, Rows& rows) {
  List<TBL::CARDUPGRADEDATA> upgrades;
  for (int rating = 1; rating <= static_cast<int>(plan.copies.size()); ++rating) {
    int level = growth.start_levels[rating - 1], copies = 0;
    if (level + static_cast<int>(plan.copies[rating - 1].size()) != growth.levels)
      throw std::runtime_error(
          fmt::format("upgrades.json: rating {} needs copies up to level {}", rating, growth.levels));
    for (const int more : plan.copies[rating - 1]) {
      copies += more;
      upgrades.push_back(
          {TBL::UpgradeKey(rating, level), rating, level, copies, 1, plan.gold[level - 1], plan.exp[level - 1]});
      ++level;
    }
  }
  rows.Add("CARDUPGRADEDATA", upgrades);

  List<TBL::NOLLOLEVELDATA> levels;
  int total_exp = 0;
  for (int level = 1; level <= plan.player.levels; ++level) {
    const double exp = plan.player.exp * std::pow(plan.player.growth, level - 1);
    TBL::NOLLOLEVELDATA row;
    row.ID = level;
    row.Exp = static_cast<int>(std::lround(exp / 5)) * 5;
    row.AccumulateExp = total_exp;
    row.MasteryPoint = plan.player.mastery + (level % plan.player.more_every == 0);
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
    row.MasteryMaxLevel = static_cast<int>(plans.points.size());
    row.MasteryType = plan.type;
    row.MasteryName = text;
    row.MasteryInfo = text + "_Effect";
    row.MasteryDesc_1 = text + "_Text";
    row.ImagePath = "Picture/Mastery/" + plan.name;
    masteries.push_back(row);
    for (int level = 1; level <= row.MasteryMaxLevel; ++level)
      levels.push_back({TBL::MasteryKey(plan.id, level), plan.id, level, plans.points[level - 1],
          plan.step * static_cast<float>(level), plan.step});
  }
  rows.Add("MASTERYDATA", masteries);
  rows.Add("MASTERYDETAILDATA", levels);
}

void AddSeasonPass(const SeasonPassPlan& plan, Rows& rows) {
  List<TBL::SEASONPASSDATA> tiers;
  for (const auto& tier : plan.tiers) {
    const int number = static_cast<int>(tiers.size());
    TBL::SEASONPASSDATA row;
    row.SeasonPassTier = number;
    row.SeasonPassPoint = plan.points + plan.more * number;
    row.SeasonPassOpenCash = plan.jewels + plan.more_jewels * number;
    row.BuyRewardID = tier.pass[0];
    row.BuyRewardAmount = tier.pass[1];
    row.FreeRewardID = tier.free[0];
    row.FreeRewardAmount = tier.free[1];
    row.RewardCheck = tier.marked;
    row.SeasonPassIcon = row.NextSeasonPassIcon = fmt::format("Picture/Pass/Tier{}", number);
    tiers.push_back(row);
  }
  rows.Add("SEASONPASSDATA", tiers);
}

void AddSeasons(const SeasonPlan& plan, Rows& rows) {
  using namespace std::chrono;
  List<TBL::SEASONDATA> seasons;
  List<TBL::SEASONPASSSHOPDATA> passes;
  List<TBL::STRINGTABLEDATA> korean, english;
  std::string start = plan.first.at(0), end = plan.first.at(1);
  int year_number = 0;
  unsigned month_number = 0;
  if (std::sscanf(end.c_str(), "%d-%u", &year_number, &month_number) != 2 || plan.months < 1)
    throw std::runtime_error("seasons.json: there is no end of the first season");
  year_month last{year(year_number), month(month_number)};
  for (int number = 1; last.year() <= year(plan.last_year); ++number) {
    const int look = (number - 1) % plan.looks + 1;
    const std::string name = fmt::format("Season_{}", number);
    seasons.push_back({number, start, end, fmt::format("Picture/Season/{}", look),
        fmt::format("Picture/SeasonRanking/{}", look), name, fmt::format("Season_{}_Title", look)});
    passes.push_back(plan.pass);
    passes.back().SeasonID = number;
    korean.push_back({name, fmt::format(fmt::runtime(plan.Korean), number)});
    english.push_back({name, fmt::format(fmt::runtime(plan.English), number)});

    const auto date = [](year_month month, unsigned day) {
      return fmt::format("{}-{:02}-{:02}", static_cast<int>(month.year()), static_cast<unsigned>(month.month()), day);
    };
    start = date(last + months(1), 1);
    last += months(plan.months);
    end = date(last, static_cast<unsigned>(year_month_day(last / std::chrono::last).day()));
  }
  rows.Add("SEASONDATA", seasons);
  rows.Add("SEASONPASSSHOPDATA", passes);
  rows.Add("STRINGTABLEDATA", korean);
  rows.Add("STRINGTABLEDATA_ENGLISH", english);
}

}  // namespace

void AddProgress(const std::string& folder, Rows& rows) {
  const auto classes = ReadDescription<List<ClassPlan>>(folder + "/classes.json");
  List<int> ssr_cards;
  for (const auto& card : engine::FromJson<List<TBL::CARDDATA>>(rows.tables().at("CARDDATA")))
    if (card.OnOff && card.CardRating == TBL::HighestRating) ssr_cards.push_back(card.CardID);
  AddClasses(classes, rows);
  AddPacks(ReadDescription<List<PackPlan>>(folder + "/packs.json"), static_cast<int>(classes.size()), ssr_cards, rows);
  AddUpgrades(
      ReadDescription<UpgradePlan>(folder + "/upgrades.json"), ReadDescription<Growth>(folder + "/growth.json"), rows);
  AddMasteries(ReadDescription<MasteryPlans>(folder + "/masteries.json"), rows);
  AddSeasonPass(ReadDescription<SeasonPassPlan>(folder + "/season_pass.json"), rows);
  AddSeasons(ReadDescription<SeasonPlan>(folder + "/seasons.json"), rows);
}

}  // namespace content
