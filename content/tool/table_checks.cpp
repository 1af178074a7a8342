// Checks that fields of the tables only refer to rows and assets that exist, and that dates are valid.
#include <map>
#include <set>
#include <sstream>
#include <variant>

#include <fmt/format.h>

#include "content/tool/table_checks.h"
#include "tables/any_table.h"
#include "tables/date.h"

namespace content {
namespace {

using engine::AssetKind, engine::Callback, engine::Description;

// What the fields of the tables refer to.
struct {
  std::string_view target;  // a table, a kind of asset such as "picture", or "date" for fields that contain dates
  std::string_view fields;  // a field with a ? may be empty or 0
} constexpr References[] = {
    {"ACTIONDATA",
        "SKILLDATA.SkillStartActionList SKILLDATA.SkillActiveActionList BUFFDATA.ApplyActionList "
        "BUFFDATA.ExpiredActionList TRAPGRADEDATA.TrapActionList TRAPLEVELDATA.TrapActionList"},
    {"ATTENDANCEREWARDDATA", "ATTENDANCEDATA.AttenRewardID"},
    {"AUTOBATTLESIMULATECARDDATA", "AUTOBATTLESIMULATEDATA.RedTeamList AUTOBATTLESIMULATEDATA.BlueTeamList"},
    {"AVATARCARDRATINGFRAMEDATA", "AVATARINFODATA.AVTCardRating"},
    {"AVATARINFODATA", "EVENTMODEAIDATA.EventAI_AVTID?"},
    {"AVATAR_ANIMATIONDATA", "AVATARINFODATA.AVTAnimationIDList"},
    {"BATTLEMAPCOMMONDATA", "MAZEMAPDATA.CommonID COOPMAPDATA.CoopMapID EVENTMODEAIDATA.EventAI_Map?"},
    {"BATTLEROUNDDATA", "MAZEMAPDATA.RoundDataID COOPMAPDATA.RoundDataID"},
    {"BATTLESIMULATESUPPORTDATA", "BATTLESIMULATEDATA.SupportApply AUTOBATTLESIMULATECARDDATA.SupportApply"},
    {"BUFFDATA",
        "CHARACTERGRADEDATA.BuffList CHARACTERLEVELDATA.BuffList SUPPORTGRADEDATA.BuffList SUPPORTLEVELDATA.BuffList "
        "SKILLDATA.MyBuffList SKILLDATA.TargetBuffList BUFFDATA.TargetBuffList EVENTMODEAIDATA.EventAIBuffID "
        "CLASSDATA.PVPAIBuffID"},
    {"BUFF_EFFECT_PREFAB", "BUFFDATA.ApplyEffectID?"},
    {"CARDCLASSDATA", "CARDDATA.CardClassType"},
    {"CARDDATA",
        "CARDPACKPERDETAILDATA.CardID BATTLEROUNDDATA.Monster_ID MAZEMAPDATA.MazeBossID? MAZEMAPDATA.MazeMobID "
        "MAZEMAPDATA.MazeMobID_End CARDPACKAGEDATA.CardID SUBMISSIONDATA.MissionCardID EVENTMODEAIDATA.AI_DeckCard0 "
        "EVENTMODEAIDATA.AI_DeckCard1 EVENTMODEAIDATA.AI_DeckCard2 EVENTMODEAIDATA.AI_DeckCard3 "
        "EVENTMODEAIDATA.AI_DeckCard4 EVENTMODEAIDATA.AI_DeckCard5 EVENTMODEAIDATA.AI_DeckCard6 "
        "EVENTMODEAIDATA.AI_DeckCard7 CHARACTERCOMMONDATA.ID TRAPCOMMONDATA.ID UTILCOMMONDATA.ID "
        "MONSTERDATA.MonsterID BATTLESIMULATESUPPORTDATA.CardID AUTOBATTLESIMULATECARDDATA.CardID"},
    {"CARDPACKDATA", "CARDPACKHELPDATA.SlotPackID CARDPACKPERDETAILDATA.PackPerDetailID"},
    {"COOPMAPDATA", "COOPTHEMEDATA.CoopMap_1? COOPTHEMEDATA.CoopMap_2? COOPTHEMEDATA.CoopMap_3?"},
    {"COOPTHEMEDATA", "COOPMAPDATA.CoopThemeID COOPREWARDDATA.CoopThemeID"},
    {"EVENTMODEDATA",
        "EVENTMODEAIDATA.EventData_ID? DEATHMATCHREWARDDATA.EventData_ID RANDOMDECKREWARDDATA.EventData_ID"},
    {"ITEMDATA",
        "CARDUPGRADEDATA.ItemID ITEMIMAGEDATA.ItemID CARDPACKDATA.CardPackID MAZEMAPDATA.MazeRewardID "
        "MAZEREWARDDATA.RewardID COOPREWARDDATA.ItemID? EVENTMODEAIDATA.EventAI_RewardID? "
        "DEATHMATCHREWARDDATA.RewardID_0 "
        "DEATHMATCHREWARDDATA.RewardID_1 RANDOMDECKREWARDDATA.RewardID SHOPDATA.ItemID SHOPDATA.MoneyID? "
        "BONUSSHOPSEQDATA.ItemID BONUSSHOPSEQDATA.PriceType? BONUSSHOPRANDOMDATA.ItemID "
        "BONUSSHOPRANDOMDATA.PriceType? PACKAGEDATA.ItemID QUESTDATA.RewardID "
        "QUESTREFRESHDATA.ItemID? DAILYREWARDDATA.RewardID ATTENDANCEREWARDDATA.ItemID MISSIONDATA.RewardItemID "
        "SUBMISSIONDATA.RewardItemID INVITEFRIENDREWARDDATA.RewardItemID SEASONPASSDATA.BuyRewardID? "
        "SEASONPASSDATA.FreeRewardID? AVATARINFODATA.AVTCardID EMOTICONDATA.EmoID"},
    {"ITEMIMAGEDATA", "TROPHYCOLLECTREWARD.RewardID"},
    {"ITEMSHOPIMAGEDATA",
        "SHOPDATA.ItemShopImageID BONUSSHOPSEQDATA.ItemShopImageID BONUSSHOPRANDOMDATA.ItemShopImageID "
        "PACKAGEDATA.ItemShopImageID"},
    {"MASTERYDATA", "MASTERYDETAILDATA.MasteryNo MASTERYDATA.Precedent"},
    {"MAZEMAPDATA", "MAZETHEMEDATA.MazeID"},
    {"MAZEREWARDDATA", "MAZEMAPDATA.RewardID"},
    {"MISSIONDATA", "CHAPTERMISSIONDATA.MissionGroup"},
    {"PACKAGEDATA",
        "ALLPACKAGEDATA.PackageID CLASSPACKAGEDATA.PackageID LVUPPACKAGEDATA.PackageID CARDPACKAGEDATA.PackageID"},
    {"PLUSSTATSDATA", "STATSDATA.List"},
    {"PRODUCTDATA", "SHOPDATA.ProductID? PACKAGEDATA.ProductID SEASONPASSSHOPDATA.ProductID"},
    {"SEASONDATA", "SEASONPASSSHOPDATA.SeasonID"},
    {"SHOPDATA", "SHOPDATA.TwicePointIDForClient?"},
    {"SUBMISSIONDATA", "MISSIONDATA.SubMissionGroup"},
    {"STRINGTABLEDATA",
        "CARDDATA.CardName CARDDATA.CardSkillInfo? CARDCLASSDATA.ClassName CARDCLASSDATA.Tooltip "
        "PLUSSTATSDATA.CardSkillName MONSTERDATA.MonsterName MONSTERDATA.MonsterInfo MAZETHEMEDATA.MazeMapNameID "
        "MAZETHEMEDATA.InfoTooltipID MAZETHEMEDATA.BossName MAZEMAPDATA.MazeName MAZEMAPDATA.MazeComment "
        "COOPTHEMEDATA.CoopNameID? COOPTHEMEDATA.CoopToolTipID EVENTMODEDATA.TitleText EVENTMODEDATA.PlusText "
        "EVENTMODEAIDATA.EventAIBuffText? ITEMDATA.Name SHOPDATA.MoneyText? SHOPDATA.ShopNameText "
        "PACKAGEDATA.PackageName "
        "PACKAGESHOPDATA.PackageShopText QUESTDATA.QuestNameID QUESTDATA.QuestInfoID ATTENDANCEDATA.PopupTitle "
        "ATTENDANCEDATA.PopupText CHAPTERMISSIONDATA.ChapterTitleText MISSIONDATA.MissionTitleText "
        "SUBMISSIONDATA.SubTitleText SUBMISSIONDATA.SubInfoText SUBMISSIONDATA.SubTipText "
        "INVITEFRIENDREWARDDATA.RewardTitleText? SEASONDATA.NumberText SEASONDATA.TitleText "
        "RANKINGLOADINGDATA.RankingText "
        "CLASSDATA.ClassString CLASSDATA.ClassBackString CLASSDATA.ClassTextString MASTERYDATA.MasteryName "
        "MASTERYDATA.MasteryInfo MASTERYDATA.MasteryDesc_1 LOADINGTIPDATA.LoadingTipText AVATARINFODATA.AVTCardName "
        "AVATARINFODATA.AVTCardObtain AVATARINFODATA.AVTCardStory AVATAR_ANIMATIONDATA.AVTAnimationName "
        "BADGEDATA.BadgeText"},
    {"picture",
        "CARDCLASSDATA.ImagePath CARDRATINGFRAMEDATA.CardRatingFrame CARDRATINGFRAMEDATA.CardRatingBG "
        "CARDRATINGFRAMEDATA.BattleCardRatingFrame CARDRATINGFRAMEDATA.BattleCardRatingBG "
        "CARDRATINGFRAMEDATA.RatingTypeFrame? CARDRATINGFRAMEDATA.SupportRatingTypeFrame? "
        "CARDRATINGFRAMEDATA.Ratingicon "
        "CARDRATINGFRAMEDATA.nfo_Ratingicon? CARDRATINGFRAMEDATA.Result_CardRatingBG PLUSSTATSDATA.IconPath "
        "CHARACTERGRADEDATA.ImagePath CHARACTERGRADEDATA.ImagePathDeck CHARACTERGRADEDATA.ImagePathBattle "
        "SUPPORTGRADEDATA.ImagePath SUPPORTGRADEDATA.ImagePathDeck SUPPORTGRADEDATA.ImagePathHUD? "
        "SUPPORTGRADEDATA.ImagePathBox TRAPCOMMONDATA.CardImage UTILCOMMONDATA.CardImage MONSTERDATA.Small_IconPath "
        "BUFFDATA.BuffIconPath? MAZETHEMEDATA.ThemeBannerID MAZETHEMEDATA.BossImage MAZETHEMEDATA.BossImageSmall "
        "MAZETHEMEDATA.BossImageHud MAZEMAPDATA.MazeLevelImage MAZEMAPDATA.MazeLevelImageOn "
        "MAZEMAPDATA.MazeLevelImageOff "
        "MAZEMAPDATA.MazeStageImageColorOn MAZEMAPDATA.MazeStageImageColorOff MAZEMAPDATA.MazeImageOn "
        "MAZEMAPDATA.MazeImageOff COOPTHEMEDATA.CoopBannerID EVENTMODEDATA.ImagePath ITEMDATA.ImagePath "
        "ITEMIMAGEDATA.ImagePath ITEMIMAGEDATA.Classicon? SHOPDATA.TwicePointEvent? PACKAGEDATA.PrefabBackImage? "
        "PACKAGEDATA.PackageSale_1? ATTENDANCEREWARDDATA.ItemImage SUBMISSIONDATA.SubTipIconPath "
        "SUBMISSIONDATA.SubTipHelpImagePath? SEASONDATA.ImagePath SEASONDATA.RankingImagePath "
        "SEASONPASSDATA.SeasonPassIcon "
        "SEASONPASSDATA.NextSeasonPassIcon RANKINGFRAMEDATA.RankingIcon? RANKINGFRAMEDATA.RankingFrame? "
        "RANKINGLOADINGDATA.RankingGroupIcon CLASSDATA.ImagePath CLASSDATA.ClassFrameImagePath "
        "NOLLOLEVELDATA.ImagePath "
        "NOTICEDATA.ImagePath AVATARINFODATA.AVTCardImageB AVATARINFODATA.AVTCardImageD? AVATARINFODATA.AVTCardImageE? "
        "AVATARINFODATA.AVTInfoRating AVATARCARDRATINGFRAMEDATA.AVTCardRatingFrame "
        "AVATARCARDRATINGFRAMEDATA.AVTCardRatingBG "
        "AVATARCARDRATINGFRAMEDATA.AVTImageBG BADGEDATA.BadgeIconPath"},
    {"template",
        "CARDDATA.AddSupportEffectPrefab? CHARACTERCOMMONDATA.PrefabPath TRAPCOMMONDATA.TrapPrefab "
        "UTILCOMMONDATA.UtilUsePrefab? BUFF_EFFECT_PREFAB.BuffPrefabPath ITEMDATA.ShopPrefab? ITEMIMAGEDATA.CardPack? "
        "ITEMIMAGEDATA.CardPack_Lobby? ITEMIMAGEDATA.CardPack_Popup? ITEMSHOPIMAGEDATA.PrefabPath "
        "PACKAGEDATA.PrefabPath "
        "SEASONPASSSHOPDATA.PrefabPath AVATARINFODATA.AVTLobbyPrefab AVATARINFODATA.AVTpagePrefab "
        "AVATARINFODATA.AVTInfoPrefab AVATARINFODATA.AVTPlatformPrefab? AVATARINFODATA.AVTCutScenePrefab "
        "AVATARINFODATA.AVTCutScenePopUpPrefab EMOTICONDATA.PrefabPath"},
    {"sound", "SOUNDDATA.Path"},
    {"video", "CARDDATA.VideoPath?"},
    {"scene", "BATTLEMAPCOMMONDATA.BattleMapSceneName"},
    {"date",
        "ALLPACKAGEDATA.StartDay ALLPACKAGEDATA.EndDay ATTENDANCEDATA.EventStartDay ATTENDANCEDATA.EventEndDay "
        "EVENTMODEDATA.StartDay EVENTMODEDATA.EndDay SEASONDATA.StartDay SEASONDATA.EndDay"},
};

using Value = std::variant<std::int64_t, std::string>;

// Calls `on_value` with the name and value of each integer and text of a row, beginning with the row's key. For a list,
// calls `on_value` with each item and the name of the list.
class RowVisitor : public Description {
 public:
  using OnValue = Callback<std::string_view, const Value&>;
  explicit RowVisitor(OnValue on_value, std::string_view list = {}) : on_value_(on_value), list_(list) {}

  bool sets_fields() const override { return false; }
  void Field(std::string_view name, std::int64_t& value) override { on_value_(list_.empty() ? name : list_, value); }
  void Field(std::string_view name, std::string& value) override { on_value_(list_.empty() ? name : list_, value); }
  void Each(std::string_view name, size_t count, Callback<Description&> each) override {
    for (RowVisitor items(on_value_, name); count > 0; --count) each(items);
  }

 private:
  const OnValue on_value_;
  const std::string_view list_;  // name of the list whose items are visited; empty for a row
};

std::string ToText(const Value& value) {
  return std::visit([](const auto& content) { return fmt::format("{}", content); }, value);
}

std::set<std::string> FieldNames(const AnyTable& table) {
  struct NameCollector : Description {
    bool sets_fields() const override { return false; }
    void Field(std::string_view name, std::int64_t&) override { names.emplace(name); }
    void Field(std::string_view name, std::string&) override { names.emplace(name); }
    void Each(std::string_view name, size_t, Callback<Description&>) override { names.emplace(name); }
    std::set<std::string> names;
  } collector;
  table.DescribeBlankRow(collector);
  return collector.names;
}

struct Reference {
  std::string_view target;
  bool may_be_empty = false;
};
using FieldReferences = std::map<std::string, Reference, std::less<>>;  // the key is the field's name

std::map<std::string_view, FieldReferences> ReferencesByTable() {
  std::map<std::string_view, FieldReferences> tables;
  for (const auto& [target, fields] : References) {
    std::istringstream words{std::string(fields)};
    for (std::string word; words >> word;) {
      const bool may_be_empty = word.ends_with('?');
      if (may_be_empty) word.pop_back();
      const size_t dot = word.find('.');
      const AnyTable& table = AnyTable::Named(word.substr(0, dot));
      const std::string field = word.substr(dot + 1);
      if (!FieldNames(table).contains(field)) throw std::logic_error("there is no field " + word);
      tables[table.name][field] = {target, may_be_empty};
    }
  }
  return tables;
}

const std::map<std::string_view, AssetKind> AssetKinds = {{"picture", AssetKind::Sprite},
    {"template", AssetKind::Template}, {"sound", AssetKind::Audio}, {"video", AssetKind::Video},
    {"scene", AssetKind::Scene}};

// For each table, its keys. For each kind of asset, the paths that were already looked up and found.
using ExistingTargets = std::map<std::string_view, std::set<Value>>;

ExistingTargets KeysOfTables() {
  ExistingTargets keys;
  for (const AnyTable& table : AnyTable::All())
    for (size_t row = 0; row < table.size(); ++row) {
      bool is_key = true;  // the first value of a row is its key
      auto add_key = [&](std::string_view, const Value& value) {
        if (std::exchange(is_key, false)) keys[table.name].insert(value);
      };
      RowVisitor visitor(add_key);
      table.describe(row, visitor);
    }
  return keys;
}

void CheckReferences(std::vector<std::string>& faults, const HasAsset& has_asset) {
  ExistingTargets existing = KeysOfTables();
  const auto exists = [&](std::string_view target, const Value& value) {
    if (target == "date") return TBL::ReadDate(std::get<std::string>(value)).has_value();
    if (existing[target].contains(value)) return true;
    const auto kind = AssetKinds.find(target);
    if (kind == AssetKinds.end() || !has_asset(std::get<std::string>(value), kind->second)) return false;
    existing[target].insert(value);
    return true;
  };
  for (const auto& [name, references] : ReferencesByTable()) {
    const AnyTable& table = AnyTable::Named(name);
    std::set<std::pair<std::string_view, Value>> missing;
    for (size_t row = 0; row < table.size(); ++row) {
      std::optional<Value> key;
      auto check_reference = [&](std::string_view field, const Value& value) {
        if (!key) key = value;
        const auto reference = references.find(field);
        if (reference == references.end()) return;
        const auto& [target, may_be_empty] = reference->second;
        const bool is_empty = value == Value() || value == Value("");
        if (is_empty && !may_be_empty) faults.push_back(fmt::format("{} {} has no {}", name, ToText(*key), field));
        if (is_empty || exists(target, value)) return;
        const bool is_first_report = missing.emplace(field, value).second;
        if (is_first_report)
          faults.push_back(
              fmt::format("{} {}: {} leads to no {} {}", name, ToText(*key), field, target, ToText(value)));
      };
      RowVisitor visitor(check_reference);
      table.describe(row, visitor);
    }
  }
}

}  // namespace

std::vector<std::string> CheckTables(const HasAsset& has_asset) {
  std::vector<std::string> faults;
  CheckRequirements(faults);
  CheckReferences(faults, has_asset);
  return faults;
}

}  // namespace content
