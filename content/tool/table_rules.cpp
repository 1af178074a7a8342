// Rules for the tables that are more than a reference from one field to a row.
#include <cmath>
#include <sstream>

#include <fmt/format.h>

#include "content/tool/tables.h"
#include "tables/avatar_tables.h"
#include "tables/battle_tables.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/item_tables.h"
#include "tables/mission_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/shop_tables.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"

using namespace TBL;

namespace content {
namespace {

// The rows of GAMECONSTANTDATA that the game reads by name.
constexpr std::string_view Constants =
    "BattleRound_LimitSec BurningTime_Second BurningTime_ApplyBuffID PVP_SG_Value PVE_SG_Value Coop_SG_Value "
    "SoulCharging_Max CardCreateDelaytime SoulChargingDelaytime MaxLevel MAX_CARD_GRADE CoopClearRoundRewardID "
    "EnableRecvCoopRewardClearRound MaxCoopTotalClearRound NickNameChangeCostID NickNameChangeCostCount "
    "PackageRotationItemID PackageRotationItemAmount BonusRotationItemID BonusRotationItemAmount MasteryRefreshCostID "
    "MasteryRefreshCostCount SeasonPassBonusOpenTime CardPackOpenADCount CardPack_Open_CashTime "
    "CardPack_Open_CashAmount";

constexpr int LastClass = 22, LastPlayerLevel = 45;

class Rules {
 public:
  explicit Rules(std::vector<std::string>& faults) : faults_(faults) {}

  void CheckAll() {
    std::istringstream names{std::string(Constants)};
    for (std::string name; names >> name;) Need(bool(Constant(name)), "GAMECONSTANTDATA has no {}", name);
    if (const auto highest = Constant("MAX_CARD_GRADE")) grades_ = highest->IntValue;
    if (const auto highest = Constant("MaxLevel")) levels_ = highest->IntValue;
    for (const auto& card : CARDDATA_TABLE::RowsRef()) Card(*card);
    for (const auto& round : BATTLEROUNDDATA_TABLE::RowsRef()) Round(*round);
    for (const auto& item : ITEMDATA_TABLE::RowsRef()) Item(*item);
    Packs();
    Mazes();
    Progress();
    for (const auto& skill : SKILLDATA_TABLE::RowsRef()) Erased(*skill);
    Parallel();
  }

 private:
  static Shared<const GAMECONSTANTDATA> Constant(std::string_view name) {
    const auto& rows = GAMECONSTANTDATA_TABLE::RowsRef();
    const auto found = std::ranges::find(rows, name, [](const auto& row) -> std::string_view { return row->Name; });
    return found == rows.end() ? nullptr : *found;
  }
  template <class... Args>
  void Need(bool fulfilled, fmt::format_string<Args...> fault, Args&&... args) {
    if (!fulfilled) faults_.push_back(fmt::format(fault, std::forward<Args>(args)...));
  }
  template <class Table>
  void Row(std::string_view name, int key) {
    Need(bool(Table::FindById(key)), "{} has no row {}", name, key);
  }
  // Keys must count up without gaps, since screens use them as positions in the table.
  template <class Table, class Row>
  void Gapless(std::string_view name, int Row::* key, int first, size_t at_least = 1) {
    const auto& rows = Table::RowsRef();
    Need(rows.size() >= at_least, "{} has {} rows instead of {}", name, rows.size(), at_least);
    for (size_t i = 0; i < rows.size(); ++i)
      Need((*rows[i]).*key == first + static_cast<int>(i), "{}: row {} has the key {}", name, i, (*rows[i]).*key);
  }

  // The rows that a character of that grade and level needs in a fight.
  void Fighter(int card, int grade, int level) {
    const auto base = CHARACTERGRADEDATA_TABLE::FindById(GradeKey(card, grade));
    Need(bool(base), "CHARACTERGRADEDATA has no row {}", GradeKey(card, grade));
    if (level > 1) Row<CHARACTERLEVELDATA_TABLE>("CHARACTERLEVELDATA", LevelKey(card, level));
    const int key = StatsKey(card, grade, level);
    if (base && base->MaxSp > 0) Row<SKILLDATA_TABLE>("SKILLDATA", key);
    const auto shown = STATSDATA_TABLE::FindById(key);
    Need(!base || !shown || std::abs(base->CriticalDamage - 1 - shown->CriticalDamage) < 0.001f,
        "STATSDATA {}: shows another critical damage than its hits have", key);
  }

  void Card(const CARDDATA& card) {
    const int id = card.CardID;
    if (card.CardType == E_CARDTYPE::Monster) {
      Row<MONSTERDATA_TABLE>("MONSTERDATA", id);
      Row<CHARACTERCOMMONDATA_TABLE>("CHARACTERCOMMONDATA", id);
      return;
    }
    const auto item = ITEMDATA_TABLE::FindById(id);
    Need(item && item->ItemType == UserItemType::Card, "ITEMDATA has no card {}", id);
    Row<CARDRATINGFRAMEDATA_TABLE>("CARDRATINGFRAMEDATA", card.CardRating);
    for (int level = card.StartCardLv; level < levels_; ++level)
      Row<CARDUPGRADEDATA_TABLE>("CARDUPGRADEDATA", UpgradeKey(card.CardRating, level));
    for (int grade = 1; grade <= grades_; ++grade)
      for (int level = 1; level <= levels_; ++level) {
        Row<STATSDATA_TABLE>("STATSDATA", StatsKey(id, grade, level));
        if (card.CardType == E_CARDTYPE::Character) Fighter(id, grade, level);
      }
    for (int grade = 1; grade <= grades_; ++grade) {
      if (card.CardType == E_CARDTYPE::Support) Row<SUPPORTGRADEDATA_TABLE>("SUPPORTGRADEDATA", GradeKey(id, grade));
      if (card.CardType == E_CARDTYPE::Trap) Row<TRAPGRADEDATA_TABLE>("TRAPGRADEDATA", GradeKey(id, grade));
    }
    if (card.CardType == E_CARDTYPE::Trap) Row<TRAPCOMMONDATA_TABLE>("TRAPCOMMONDATA", id);
    if (card.CardType == E_CARDTYPE::Util) Row<UTILCOMMONDATA_TABLE>("UTILCOMMONDATA", id);
    if (card.CardType != E_CARDTYPE::Character) return;
    const auto common = CHARACTERCOMMONDATA_TABLE::FindById(id);
    Need(common && common->CharacterType == E_CHARACTERTYPE::CharacterType, "CHARACTERCOMMONDATA has no character {}",
        id);
  }

  void Round(const BATTLEROUNDDATA& round) {
    const size_t count = round.Monster_ID.size();
    Need(count == round.Grade.size() && count == round.Level.size(), "BATTLEROUNDDATA {}: lists differ", round.Round);
    for (size_t i = 0; i < std::min({count, round.Grade.size(), round.Level.size()}); ++i)
      Fighter(round.Monster_ID[i], round.Grade[i], round.Level[i]);
  }

  void Item(const ITEMDATA& item) {
    const int type = static_cast<int>(item.ItemType);
    const bool drawn_large = (type >= 11 && type <= 15) || type == 21 || type == 22 || (type >= 201 && type <= 207);
    if (drawn_large || item.ItemType == UserItemType::CardPack) Row<ITEMIMAGEDATA_TABLE>("ITEMIMAGEDATA", item.ItemID);
    if (item.ItemType == UserItemType::Card) Row<CARDDATA_TABLE>("CARDDATA", item.ItemID);
    if (item.ItemType == UserItemType::Emoticon) Row<EMOTICONDATA_TABLE>("EMOTICONDATA", item.ItemID);
    if (item.ItemType == UserItemType::Avatar) Row<AVATARINFODATA_TABLE>("AVATARINFODATA", item.ItemID);
    if (item.ItemType == UserItemType::CardPack)
      for (int player_class = 1; player_class <= LastClass; ++player_class)
        Row<CARDPACKDATA_TABLE>("CARDPACKDATA", PackKey(item.ItemID, player_class));
  }

  void Packs() {
    for (const auto& pack : CARDPACKDATA_TABLE::RowsRef())
      Need(pack->PackOpenID == PackKey(pack->CardPackID, pack->Class), "CARDPACKDATA {}: is not class {} of pack {}",
          pack->PackOpenID, pack->Class, pack->CardPackID);
    Gapless<CARDPACKHELPDATA_TABLE>("CARDPACKHELPDATA", &CARDPACKHELPDATA::PackHelpID, 1, LastClass);
  }

  void Mazes() {
    for (const auto& maze : MAZEMAPDATA_TABLE::RowsRef()) {
      const int id = maze->MazeID;
      const auto theme = MAZETHEMEDATA_TABLE::FindById(MazeTheme(id));
      Need(id % 100 == maze->Lv, "MAZEMAPDATA {}: is not stage {}", id, maze->Lv);
      Need(theme && std::ranges::count(theme->MazeID, id) == 1, "MAZEMAPDATA {}: is not in its theme", id);
      Rounds("MAZEMAPDATA", id, maze->MaxRound, maze->RoundDataID);
      const auto last = maze->RoundDataID.empty() ? nullptr : BATTLEROUNDDATA_TABLE::FindById(maze->RoundDataID.back());
      Need(!last || !maze->MazeBossID || std::ranges::count(last->Monster_ID, maze->MazeBossID),
          "MAZEMAPDATA {}: the last round lacks the boss {}", id, maze->MazeBossID);
      const auto is_boss = [](int monster) {
        const auto card = CARDDATA_TABLE::FindById(monster);
        return card && card->CardClassType == BossClass;
      };
      Need(!last || std::ranges::count_if(last->Monster_ID, is_boss) <= 1,
          "MAZEMAPDATA {}: its last round has two bosses, and the screen one gauge", id);
    }
    for (const auto& map : COOPMAPDATA_TABLE::RowsRef())
      Rounds("COOPMAPDATA", map->CoopMapID, map->MaxRound, map->RoundDataID);
  }
  void Rounds(std::string_view table, int map, int count, const List<int>& rounds) {
    Need(static_cast<int>(rounds.size()) == count, "{} {}: has {} rounds, not {}", table, map, rounds.size(), count);
    for (int round = 1; round <= count; ++round) Row<BATTLEROUNDRESULTDATA_TABLE>("BATTLEROUNDRESULTDATA", round);
  }

  void Progress() {
    Gapless<CLASSDATA_TABLE>("CLASSDATA", &CLASSDATA::ClassID, 1, LastClass);
    Gapless<SEASONPASSDATA_TABLE>("SEASONPASSDATA", &SEASONPASSDATA::SeasonPassTier, 0);
    Gapless<RANKINGFRAMEDATA_TABLE>("RANKINGFRAMEDATA", &RANKINGFRAMEDATA::RankingID, 1);
    Gapless<DEATHMATCHREWARDDATA_TABLE>("DEATHMATCHREWARDDATA", &DEATHMATCHREWARDDATA::DeathMatchData_ID, 1);
    Gapless<NOLLOLEVELDATA_TABLE>("NOLLOLEVELDATA", &NOLLOLEVELDATA::ID, 1, LastPlayerLevel);
    Need(std::ranges::is_sorted(CLASSDATA_TABLE::RowsRef(), {}, [](const auto& row) { return row->Trophy; }),
        "CLASSDATA: trophies don't rise");
    Need(
        std::ranges::is_sorted(RANKINGLOADINGDATA_TABLE::RowsRef(), {}, [](const auto& row) { return row->RankingID; }),
        "RANKINGLOADINGDATA: ranks don't rise");
    for (int player_class = 1; player_class <= LastClass; ++player_class)
      for (int reward = 1; reward <= ClassRewardCount(player_class); ++reward)
        Row<TROPHYCOLLECTREWARD_TABLE>("TROPHYCOLLECTREWARD", ClassRewardKey(player_class, reward));
    for (const auto& mastery : MASTERYDATA_TABLE::RowsRef())
      for (int level = 1; level <= mastery->MasteryMaxLevel; ++level)
        Mastery(mastery->MasteryType, MasteryKey(mastery->ID, level));
    const auto& emoticons = EMOTICONDATA_TABLE::RowsRef();
    for (size_t i = 0; i < 6; ++i)
      Need(i < emoticons.size() && emoticons[i]->OnOff == 1, "EMOTICONDATA: a new player gets the first six, not {}",
          i + 1);
    for (int news = 1; news <= 6; ++news) Row<NOTICEDATA_TABLE>("NOTICEDATA", news);
    Row<NOTICEDATA_TABLE>("NOTICEDATA", 100000);
  }

  void Mastery(E_MASTERYTYPE type, int key) {
    Row<MASTERYDETAILDATA_TABLE>("MASTERYDETAILDATA", key);
    const auto row = MASTERYDETAILDATA_TABLE::FindById(key);
    if (!row) return;
    const MasteryEffect effect = EffectOf(type, row->ApplyValue);
    const float part = std::abs(effect.value);
    Need(!effect.is_fraction || (part >= 0.001f && part <= 1),
        "MASTERYDETAILDATA {}: mistakes a fraction for a percentage", key);
  }

  // An action that erases buffs must have the same targets as its skill.
  void Erased(const SKILLDATA& skill) {
    for (const int id : skill.SkillActiveActionList)
      if (const auto action = ACTIONDATA_TABLE::FindById(id); action && action->ActionType == E_ACTIONTYPE::EraseBuff)
        Need(action->TargetRangeType == skill.TargetRangeType, "SKILLDATA {}: its action {} reaches somebody else",
            skill.SkillID, id);
  }

  void Parallel() {
    for (const auto& row : CARDPACKPERDETAILDATA_TABLE::RowsRef())
      Need(row->CardID.size() == row->SSRDetailPer.size(), "CARDPACKPERDETAILDATA {}: lists differ",
          row->PackPerDetailID);
    for (const auto& row : PACKAGEDATA_TABLE::RowsRef())
      Need(row->ItemID.size() == row->ItemCount.size() && row->ItemID.size() == row->ItemShopImageID.size(),
          "PACKAGEDATA {}: lists differ", row->PackageID);
    for (const auto& row : INVITEFRIENDREWARDDATA_TABLE::RowsRef())
      Need(row->RewardItemID.size() == row->RewardItemAmount.size(), "INVITEFRIENDREWARDDATA {}: lists differ",
          row->InviteRewardID);
    for (const auto& row : ACTIONDATA_TABLE::RowsRef())
      if (row->ActionID > 0 && row->ActionType != E_ACTIONTYPE::EraseBuff)
        Row<BUFFDATA_TABLE>("BUFFDATA", row->ActionID);
  }

  std::vector<std::string>& faults_;
  int grades_ = 0, levels_ = 0;  // the highest of a card
};

}  // namespace

void CheckRules(std::vector<std::string>& faults) { Rules(faults).CheckAll(); }

}  // namespace content
