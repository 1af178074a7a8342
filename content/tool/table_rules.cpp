// Checks that the data tables contain all rows and values that the game needs, such as a row for each level of a card.
// table_checks.cpp checks something else: that the fields of the tables refer to existing rows and assets.
#include <cmath>
#include <ranges>
#include <sstream>

#include <fmt/format.h>

#include "content/tool/table_checks.h"
#include "tables/avatar_tables.h"
#include "tables/battle_tables.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/item_tables.h"
#include "tables/mission_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/quest_tables.h"
#include "tables/shop_tables.h"
#include "tables/simulation_tables.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"

using namespace TBL;

namespace content {
namespace {

// The rows of GAMECONSTANTDATA that the game reads by name.
constexpr std::string_view ConstantNames =
    "BattleRound_LimitSec BurningTime_Second BurningTime_ApplyBuffID PVP_SG_Value PVE_SG_Value Coop_SG_Value "
    "SoulCharging_Max CardCreateDelaytime SoulChargingDelaytime MaxLevel MAX_CARD_GRADE CoopClearRoundRewardID "
    "EnableRecvCoopRewardClearRound MaxCoopTotalClearRound NickNameChangeCostID NickNameChangeCostCount "
    "PackageRotationItemID PackageRotationItemAmount BonusRotationItemID BonusRotationItemAmount MasteryRefreshCostID "
    "MasteryRefreshCostCount SeasonPassBonusOpenTime CardPackOpenADCount CardPack_Open_CashTime "
    "CardPack_Open_CashAmount";

constexpr int LastPlayerClass = 22, LastPlayerLevel = 45;

class Requirements {
 public:
  explicit Requirements(std::vector<std::string>& faults) : faults_(faults) {}

  void CheckAll() {
    std::istringstream names{std::string(ConstantNames)};
    for (std::string name; names >> name;) Require(bool(FindConstant(name)), "GAMECONSTANTDATA has no {}", name);
    if (const auto highest = FindConstant("MAX_CARD_GRADE")) max_grade_ = highest->IntValue;
    if (const auto highest = FindConstant("MaxLevel")) max_level_ = highest->IntValue;
    for (const char* price :
        {"NickNameChangeCostID", "PackageRotationItemID", "BonusRotationItemID", "MasteryRefreshCostID"})
      if (const auto item = FindConstant(price); item && item->IntValue)
        Require(bool(ITEMDATA_TABLE::FindById(item->IntValue)), "GAMECONSTANTDATA: {} leads to no ITEMDATA {}", price,
            item->IntValue);
    for (const auto& card : CARDDATA_TABLE::RowsRef()) CheckCard(*card);
    for (const auto& round : BATTLEROUNDDATA_TABLE::RowsRef()) CheckRound(*round);
    for (const auto& item : ITEMDATA_TABLE::RowsRef()) CheckItem(*item);
    CheckPacks();
    CheckMazesAndCoops();
    CheckProgress();
    CheckEmoticons();
    CheckNews();
    RequireConsecutiveKeys<AUTOBATTLESIMULATEDATA_TABLE>(
        "AUTOBATTLESIMULATEDATA", &AUTOBATTLESIMULATEDATA::ID, /*first_key=*/1, /*min_rows=*/0);
    for (const auto& skill : SKILLDATA_TABLE::RowsRef()) CheckErasingActions(*skill);
    CheckParallelLists();
    CheckBuffsOfActions();
  }

 private:
  static Shared<const GAMECONSTANTDATA> FindConstant(std::string_view name) {
    const auto rows = std::views::reverse(GAMECONSTANTDATA_TABLE::RowsRef());  // of equal names, the last one counts
    const auto found = std::ranges::find(rows, name, [](const auto& row) -> std::string_view { return row->Name; });
    return found == rows.end() ? nullptr : *found;
  }
  template <class... Args>
  void Require(bool fulfilled, fmt::format_string<Args...> fault, Args&&... args) {
    if (!fulfilled) faults_.push_back(fmt::format(fault, std::forward<Args>(args)...));
  }
  template <class Table>
  void RequireRow(std::string_view name, int key) {
    Require(bool(Table::FindById(key)), "{} has no row {}", name, key);
  }
  // The keys must be `first_key`, `first_key` + 1, and so on, since they are levels, ranks or similar numbers.
  template <class Table, class Row>
  void RequireConsecutiveKeys(std::string_view name, int Row::* key, int first_key, size_t min_rows = 1) {
    const auto& rows = Table::RowsRef();
    Require(rows.size() >= min_rows, "{} has {} rows, but needs {}", name, rows.size(), min_rows);
    for (size_t i = 0; i < rows.size(); ++i)
      Require(
          (*rows[i]).*key == first_key + static_cast<int>(i), "{}: row {} has the key {}", name, i, (*rows[i]).*key);
  }

  // Checks the rows that a character or monster of this grade and level needs in a fight.
  void CheckFighter(int card, int grade, int level) {
    const auto base = CHARACTERGRADEDATA_TABLE::FindById(GradeKey(card, grade));
    Require(bool(base), "CHARACTERGRADEDATA has no row {}", GradeKey(card, grade));
    if (level > 1) RequireRow<CHARACTERLEVELDATA_TABLE>("CHARACTERLEVELDATA", LevelKey(card, level));
    const int key = StatsKey(card, grade, level);
    if (base && base->MaxSp > 0) RequireRow<SKILLDATA_TABLE>("SKILLDATA", key);
    const auto shown = STATSDATA_TABLE::FindById(key);
    // If a critical hit multiplies the damage by 1.5, base->CriticalDamage is 1.5, but shown->CriticalDamage is 0.5.
    Require(!base || !shown || std::abs(base->CriticalDamage - 1 - shown->CriticalDamage) < 0.001f,
        "STATSDATA {}: shows another critical damage than the character has in fights", key);
  }

  void CheckCard(const CARDDATA& card) {
    const int id = card.CardID;
    if (card.CardType == E_CARDTYPE::Monster) {
      RequireRow<MONSTERDATA_TABLE>("MONSTERDATA", id);
      RequireRow<CHARACTERCOMMONDATA_TABLE>("CHARACTERCOMMONDATA", id);
      return;
    }
    const auto item = ITEMDATA_TABLE::FindById(id);
    Require(item && item->ItemType == UserItemType::Card, "ITEMDATA has no card {}", id);
    RequireRow<CARDRATINGFRAMEDATA_TABLE>("CARDRATINGFRAMEDATA", card.CardRating);
    for (int level = card.StartCardLv; level < max_level_; ++level)
      RequireRow<CARDUPGRADEDATA_TABLE>("CARDUPGRADEDATA", UpgradeKey(card.CardRating, level));
    for (int grade = 1; grade <= max_grade_; ++grade)
      for (int level = 1; level <= max_level_; ++level)
        RequireRow<STATSDATA_TABLE>("STATSDATA", StatsKey(id, grade, level));
    switch (card.CardType) {
      case E_CARDTYPE::Character: CheckCharacter(id); break;
      case E_CARDTYPE::Support: RequireRowForEachGrade<SUPPORTGRADEDATA_TABLE>("SUPPORTGRADEDATA", id); break;
      case E_CARDTYPE::Trap:
        RequireRow<TRAPCOMMONDATA_TABLE>("TRAPCOMMONDATA", id);
        RequireRowForEachGrade<TRAPGRADEDATA_TABLE>("TRAPGRADEDATA", id);
        break;
      case E_CARDTYPE::Util: RequireRow<UTILCOMMONDATA_TABLE>("UTILCOMMONDATA", id); break;
      case E_CARDTYPE::Monster: break;
    }
  }
  template <class Table>
  void RequireRowForEachGrade(std::string_view name, int card) {
    for (int grade = 1; grade <= max_grade_; ++grade) RequireRow<Table>(name, GradeKey(card, grade));
  }

  void CheckCharacter(int id) {
    const auto common = CHARACTERCOMMONDATA_TABLE::FindById(id);
    Require(common && common->CharacterType == E_CHARACTERTYPE::CharacterType,
        "CHARACTERCOMMONDATA has no character {}", id);
    for (int grade = 1; grade <= max_grade_; ++grade)
      for (int level = 1; level <= max_level_; ++level) CheckFighter(id, grade, level);
  }

  void CheckRound(const BATTLEROUNDDATA& round) {
    const size_t count = round.Monster_ID.size();
    Require(count == round.Grade.size() && count == round.Level.size(),
        "BATTLEROUNDDATA {}: its lists have different lengths", round.Round);
    for (size_t i = 0; i < std::min({count, round.Grade.size(), round.Level.size()}); ++i)
      CheckFighter(round.Monster_ID[i], round.Grade[i], round.Level[i]);
  }

  void CheckItem(const ITEMDATA& item) {
    using enum UserItemType;
    constexpr UserItemType WithLargePicture[] = {QuestPoint, HonorPoint, RoyalPassPoint, MasteryPoint, Exp, Trophy,
        MaxTrophy, CardPack, PVPTicket, PVETicket, CoopTicket, SeasonPassTicket, SeasonPassTier, SeasonPassGoldPoint,
        SeasonPassGold};
    if (std::ranges::count(WithLargePicture, item.ItemType))
      RequireRow<ITEMIMAGEDATA_TABLE>("ITEMIMAGEDATA", item.ItemID);
    if (item.ItemType == Card) RequireRow<CARDDATA_TABLE>("CARDDATA", item.ItemID);
    if (item.ItemType == Emoticon) RequireRow<EMOTICONDATA_TABLE>("EMOTICONDATA", item.ItemID);
    if (item.ItemType == Avatar) RequireRow<AVATARINFODATA_TABLE>("AVATARINFODATA", item.ItemID);
    if (item.ItemType == CardPack)
      for (int player_class = 1; player_class <= LastPlayerClass; ++player_class)
        RequireRow<CARDPACKDATA_TABLE>("CARDPACKDATA", PackKey(item.ItemID, player_class));
  }

  void CheckPacks() {
    for (const auto& pack : CARDPACKDATA_TABLE::RowsRef())
      Require(pack->PackOpenID == PackKey(pack->CardPackID, pack->Class), "CARDPACKDATA {}: is not class {} of pack {}",
          pack->PackOpenID, pack->Class, pack->CardPackID);
    RequireConsecutiveKeys<CARDPACKHELPDATA_TABLE>(
        "CARDPACKHELPDATA", &CARDPACKHELPDATA::PackHelpID, 1, LastPlayerClass);
  }

  void CheckMazesAndCoops() {
    for (const auto& maze : MAZEMAPDATA_TABLE::RowsRef()) {
      const int id = maze->MazeID;
      const auto theme = ThemeOfMaze(id);
      Require(id % 100 == maze->Lv, "MAZEMAPDATA {}: is not stage {}", id, maze->Lv);
      Require(theme && std::ranges::count(theme->MazeID, id) == 1, "MAZEMAPDATA {}: is not in its theme", id);
      CheckRounds("MAZEMAPDATA", id, maze->MaxRound, maze->RoundDataID);
      const auto last_round =
          maze->RoundDataID.empty() ? nullptr : BATTLEROUNDDATA_TABLE::FindById(maze->RoundDataID.back());
      Require(!last_round || !maze->MazeBossID || std::ranges::count(last_round->Monster_ID, maze->MazeBossID),
          "MAZEMAPDATA {}: its last round does not contain the boss {}", id, maze->MazeBossID);
      const auto is_boss = [](int monster) {
        const auto card = CARDDATA_TABLE::FindById(monster);
        return card && card->CardClassType == BossClass;
      };
      Require(!last_round || std::ranges::count_if(last_round->Monster_ID, is_boss) <= 1,
          "MAZEMAPDATA {}: its last round has several bosses, but the screen shows the health of only one", id);
    }
    for (const auto& map : COOPMAPDATA_TABLE::RowsRef())
      CheckRounds("COOPMAPDATA", map->CoopMapID, map->MaxRound, map->RoundDataID);
  }
  void CheckRounds(std::string_view table, int map, int count, const List<int>& rounds) {
    Require(static_cast<int>(rounds.size()) == count, "{} {}: has {} rounds instead of {}", table, map, rounds.size(),
        count);
    for (int round = 1; round <= count; ++round)
      RequireRow<BATTLEROUNDRESULTDATA_TABLE>("BATTLEROUNDRESULTDATA", round);
  }

  void CheckProgress() {
    RequireConsecutiveKeys<CLASSDATA_TABLE>("CLASSDATA", &CLASSDATA::ClassID, 1, LastPlayerClass);
    RequireConsecutiveKeys<SEASONPASSDATA_TABLE>("SEASONPASSDATA", &SEASONPASSDATA::SeasonPassTier, 0);
    RequireConsecutiveKeys<RANKINGFRAMEDATA_TABLE>("RANKINGFRAMEDATA", &RANKINGFRAMEDATA::RankingID, 1);
    RequireConsecutiveKeys<DEATHMATCHREWARDDATA_TABLE>(
        "DEATHMATCHREWARDDATA", &DEATHMATCHREWARDDATA::DeathMatchData_ID, 1);
    RequireConsecutiveKeys<NOLLOLEVELDATA_TABLE>("NOLLOLEVELDATA", &NOLLOLEVELDATA::ID, 1, LastPlayerLevel);
    Require(std::ranges::is_sorted(CLASSDATA_TABLE::RowsRef(), {}, [](const auto& row) { return row->Trophy; }),
        "CLASSDATA: the rows are not in the order of their trophies");
    Require(
        std::ranges::is_sorted(RANKINGLOADINGDATA_TABLE::RowsRef(), {}, [](const auto& row) { return row->RankingID; }),
        "RANKINGLOADINGDATA: the rows are not in the order of their ranks");
    for (int player_class = 1; player_class <= LastPlayerClass; ++player_class)
      for (int reward = 1; reward <= ClassRewardCount(player_class); ++reward)
        RequireRow<TROPHYCOLLECTREWARD_TABLE>("TROPHYCOLLECTREWARD", ClassRewardKey(player_class, reward));
    // Clients get a quest's progress in a byte, and offer the reward when the progress equals QuestCount. So the reward
    // of a quest with a higher count could never be taken.
    for (const auto& quest : QUESTDATA_TABLE::RowsRef())
      Require(quest->QuestCount <= 255, "QUESTDATA {}: QuestCount is {}, but can be at most 255", quest->QuestID,
          quest->QuestCount);
    for (const auto& board : ATTENDANCEDATA_TABLE::RowsRef())
      Require(!board->AttenRewardID.empty(), "ATTENDANCEDATA {}: has no rewards", board->AttenID);
    for (const auto& mastery : MASTERYDATA_TABLE::RowsRef())
      for (int level = 1; level <= mastery->MasteryMaxLevel; ++level)
        CheckMastery(mastery->MasteryType, MasteryKey(mastery->ID, level));
  }

  void CheckEmoticons() {
    const auto& emoticons = EMOTICONDATA_TABLE::RowsRef();
    for (size_t i = 0; i < 6; ++i)
      Require(i < emoticons.size() && emoticons[i]->OnOff == 1,
          "EMOTICONDATA: new players get the first six emoticons, but number {} is missing or not available", i + 1);
  }

  void CheckNews() {
    for (int news_type = 1; news_type <= 6; ++news_type) RequireRow<NOTICEDATA_TABLE>("NOTICEDATA", news_type);
    RequireRow<NOTICEDATA_TABLE>("NOTICEDATA", 100000);  // ImageNewsUI takes its picture from this row
  }

  void CheckMastery(E_MASTERYTYPE type, int key) {
    RequireRow<MASTERYDETAILDATA_TABLE>("MASTERYDETAILDATA", key);
    const auto row = MASTERYDETAILDATA_TABLE::FindById(key);
    if (!row) return;
    const MasteryEffect effect = MasteryEffectOf(type, row->ApplyValue);
    const float size = std::abs(effect.value);
    Require(!effect.is_fraction || (size >= 0.001f && size <= 1),
        "MASTERYDETAILDATA {}: mistakes a fraction for a percentage: its effect must be from 0.1% to 100%", key);
  }

  // An action that erases buffs must have the same targets as its skill, since the card's text names only the skill's
  // targets.
  void CheckErasingActions(const SKILLDATA& skill) {
    for (const int id : skill.SkillActiveActionList)
      if (const auto action = ACTIONDATA_TABLE::FindById(id); action && action->ActionType == E_ACTIONTYPE::EraseBuff)
        Require(action->TargetRangeType == skill.TargetRangeType,
            "SKILLDATA {}: its action {} reaches other units than the skill", skill.SkillID, id);
  }

  void CheckParallelLists() {
    for (const auto& row : CARDPACKPERDETAILDATA_TABLE::RowsRef())
      Require(row->CardID.size() == row->SSRDetailPer.size(),
          "CARDPACKPERDETAILDATA {}: its lists have different lengths", row->PackPerDetailID);
    for (const auto& row : PACKAGEDATA_TABLE::RowsRef())
      Require(row->ItemID.size() == row->ItemCount.size() && row->ItemID.size() == row->ItemShopImageID.size(),
          "PACKAGEDATA {}: its lists have different lengths", row->PackageID);
    for (const auto& row : INVITEFRIENDREWARDDATA_TABLE::RowsRef())
      Require(row->RewardItemID.size() == row->RewardItemAmount.size(),
          "INVITEFRIENDREWARDDATA {}: its lists have different lengths", row->InviteRewardID);
  }

  // The column ActionID contains the ID of the buff that the action gives. Only for EraseBuff, it contains the type of
  // the buffs that the action removes.
  void CheckBuffsOfActions() {
    for (const auto& row : ACTIONDATA_TABLE::RowsRef())
      if (row->ActionID > 0 && row->ActionType != E_ACTIONTYPE::EraseBuff)
        RequireRow<BUFFDATA_TABLE>("BUFFDATA", row->ActionID);
  }

  std::vector<std::string>& faults_;
  int max_grade_ = 0, max_level_ = 0;  // the highest grade and level of cards
};

}  // namespace

void CheckRequirements(std::vector<std::string>& faults) { Requirements(faults).CheckAll(); }

}  // namespace content
