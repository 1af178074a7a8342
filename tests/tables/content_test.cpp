// Checks the tables that are packed by the build.
#include <regex>
#include <set>

#include <gmock/gmock.h>

#include "app/veltrane_app.h"
#include "content/tool/table_checks.h"
#include "core/asset_bundle_manager.h"
#include "core/resource_manager.h"
#include "lobby/forbidden_word_manager.h"
#include "tables/any_table.h"
#include "tables/card_tables.h"
#include "tables/cipher.h"
#include "tables/progress_tables.h"
#include "tables/quest_tables.h"
#include "tables/simulation_tables.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"
#include "tests/content.h"
#include "tests/support.h"

using engine::AssetKind;

// A value that is not read, since the test only needs the names of the fields.
struct AnyValue {};
void Describe(AnyValue&, engine::Description&) {}

struct TableContent : testing::Test {
  TableContent() { app.UseLanguageType = SystemLanguage::Korean; }
  ~TableContent() override {
    for (const AnyTable& table : AnyTable::All()) table.clear();
    VeltraneApp::Reset();
  }

  static std::set<std::string> FieldNames(std::string_view rows) {
    std::set<std::string> names;
    for (const auto& row : engine::FromJson<List<StringMap<AnyValue>>>(rows))
      for (const auto& [name, _] : row) names.insert(name);
    return names;
  }

  tests::PackedContent content;
  VeltraneApp& app = VeltraneApp::Instance();
};

TEST_F(TableContent, PackedTablesHaveTheSameFieldsAsTheirStructs) {
  size_t checked = 0;
  for (const AnyTable& table : AnyTable::All()) {
    const std::string name(table.name);
    if (!ResourceManager::Instance().LoadAsset(name, AssetKind::Text)) continue;  // not packed, since it is unused
    const std::string default_row = engine::WriteJson([&](engine::Description& list) {
      list.Each("", 1, [&](engine::Description& row) {
        row.Record("", [&](engine::Description& members) { table.describe(0, members); });
      });
    });
    const std::string packed_rows = VeltraneApp::LoadTable(name);
    EXPECT_EQ(FieldNames(packed_rows), FieldNames(default_row)) << name;
    table.load(packed_rows);
    EXPECT_GT(table.size(), 0u) << name;
    ++checked;
  }
  EXPECT_GE(checked, 82u);  // the client loads 81 tables and the list of forbidden words
}

TEST_F(TableContent, TablesCanBeLoadedAgainInAnotherLanguage) {
  ASSERT_EQ(app.TableLoad(), "");
  std::vector<size_t> sizes;
  for (const AnyTable& table : AnyTable::All()) sizes.push_back(table.size());
  EXPECT_EQ(TBL::Text("Button_Ok"), "확인");
  EXPECT_EQ(app.GetGameConstantDataIntValue("MaxLevel"), 15);
  EXPECT_EQ(app.GetGameConstantDataFloatValue("no such constant"), 0);
  const auto korean = TBL::STRINGTABLEDATA_TABLE::Rows();

  app.UseLanguageType = SystemLanguage::English;
  ASSERT_EQ(app.TableLoad(), "");
  for (size_t i = 0; i < sizes.size(); ++i) EXPECT_EQ(AnyTable::All()[i].size(), sizes[i]) << AnyTable::All()[i].name;
  EXPECT_EQ(TBL::Text("Button_Ok"), "OK");

  // The texts of both languages have the same placeholders, such as {0}.
  const auto placeholders = [](const std::string& text) {
    static const std::regex placeholder(R"(\{\d[^}]*\})");
    return std::set<std::string>(std::sregex_token_iterator(text.begin(), text.end(), placeholder), {});
  };
  for (const auto& row : korean) EXPECT_EQ(placeholders(TBL::Text(row->ID)), placeholders(row->Description)) << row->ID;
}

static bool HasAsset(const std::string& name, AssetKind kind) {
  if (kind == AssetKind::Template || kind == AssetKind::Scene) return true;  // checked by other tests
  if (kind != AssetKind::Video) return bool(ResourceManager::Instance().LoadAsset(name, kind));
  // Videos are separate files, not assets in a bundle, so only their paths are checked.
  return !AssetBundles::AssetBundleManager::Instance().Core.GetFullPathWithExt_By_PathKey(name, kind).empty();
}

TEST_F(TableContent, AllReferencesAreValid) {
  ASSERT_EQ(app.TableLoad(), "");
  for (const std::string& fault : content::CheckTables(HasAsset)) ADD_FAILURE() << fault;
}

// A label whose text is missing in the table would stay Korean in all languages, and a button whose sound is missing
// would be silent.
TEST_F(TableContent, TheTextsAndSoundsOfTemplatesExist) {
  ASSERT_EQ(app.TableLoad(), "");
  static const std::regex reference(R"re("(TableID|SoundID)": *"?(\w+))re");
  size_t found = 0;
  const auto check = [&](std::string_view path, const engine::AssetRef& asset) {
    ASSERT_TRUE(asset) << path;
    const std::string text(asset->bytes);
    for (std::sregex_iterator match(text.begin(), text.end(), reference), end; match != end; ++match, ++found) {
      const std::string id = (*match)[2];
      const bool exists = (*match)[1] == "TableID" ? bool(TBL::STRINGTABLEDATA_TABLE::FindById(id))
                                                   : id == "0" || TBL::SOUNDDATA_TABLE::FindById(std::stoi(id));
      EXPECT_TRUE(exists) << path << " names " << id;
    }
  };
  AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
  for (const auto& [path, entries] : core.mAssetDatabase.PathKeyDic)
    for (const auto& entry : entries.PathDatas)
      if (entry->AssetTypeExt() == ".template") check(path, core.LoadAsset(path, AssetKind::Template));
  for (const std::string_view path : engine::Resources::BuiltInBundle()->paths())
    if (path.ends_with(".template"))
      check(path, engine::Resources::Load(path.substr(0, path.rfind('.')), AssetKind::Template));
  EXPECT_GT(found, 0u);
}

TEST_F(TableContent, TheCheckReportsInvalidReferencesAndValues) {
  ASSERT_EQ(app.TableLoad(), "");
  AnyTable::Named("CARDCLASSDATA").clear();
  AnyTable::Named("SUPPORTGRADEDATA").clear();
  TBL::SOUNDDATA_TABLE::LoadFromJson(R"([{"SoundID": 1, "Path": "Sound/None"}])");
  for (const char* table : {"ACTIONDATA", "MASTERYDETAILDATA", "STATSDATA"}) AnyTable::Named(table).clear();
  TBL::ACTIONDATA_TABLE::LoadFromJson(R"([{"ID": 400, "ActionType": 6, "TargetRangeType": 1}])");
  TBL::MASTERYDETAILDATA_TABLE::LoadFromJson(R"([{"ID": 101, "ApplyValue": 5}, {"ID": 901, "ApplyValue": -0.03}])");
  TBL::STATSDATA_TABLE::LoadFromJson(R"([{"ID": 1001101, "CriticalDamage": 1.5}])");
  TBL::AUTOBATTLESIMULATEDATA_TABLE::LoadFromJson(R"([{"ID": 1000}])");
  TBL::QUESTDATA_TABLE::LoadFromJson(R"([{"QuestID": 1000, "QuestCount": 300}])");
  TBL::ATTENDANCEDATA_TABLE::LoadFromJson(
      R"([{"AttenID": 1000, "EventStartDay": "2026-13-40", "EventEndDay": "31.12.2099"}, {"AttenID": 1001}])");
  const std::vector<std::string> faults = content::CheckTables(HasAsset);
  for (const char* fault : {"CARDDATA .*: CardClassType leads to no CARDCLASSDATA 1", "^SUPPORTGRADEDATA has no row",
           "^SOUNDDATA 1: Path leads to no sound Sound/None$", "SKILLDATA .*: its action 400 reaches",
           "MASTERYDETAILDATA 101: mistakes", "MASTERYDETAILDATA 901: mistakes", "STATSDATA 1001101: shows",
           "AUTOBATTLESIMULATEDATA: row .* has the key 1000", "QUESTDATA 1000: QuestCount is 300",
           "ATTENDANCEDATA 1000: EventStartDay leads to no date 2026-13-40",
           "ATTENDANCEDATA 1000: EventEndDay leads to no date 31.12.2099", "ATTENDANCEDATA 1000: has no rewards",
           "ATTENDANCEDATA 1001 has no EventEndDay"})
    EXPECT_THAT(faults, testing::Contains(testing::ContainsRegex(fault)));
}

TEST(TableLoad, ReturnsTheNameOfTheFirstTableThatCannotBeRead) {
  using TBL::CARDDATA_TABLE;
  const auto packed = [](std::string_view text) { return TableCipher::Encrypt(text, VeltraneApp::KEY); };
  const std::string words = packed(R"([{"Words": "quark"}])");
  const std::string cards = packed(R"([{"CardID": 7}])"),
                    with_other_key = TableCipher::Encrypt("[]", "another key than ours");
  const struct {
    std::vector<engine::PackedAsset> assets;
    std::string name;
  } cases[] = {{{}, "FILTERLINGWORDDATA"}, {{{"FILTERLINGWORDDATA.bytes", "no Base64!"}}, "FILTERLINGWORDDATA"},
      {{{"FILTERLINGWORDDATA.bytes", words}}, "CARDDATA"},
      {{{"FILTERLINGWORDDATA.bytes", words}, {"CARDDATA.bytes", with_other_key}}, "CARDDATA"},
      {{{"FILTERLINGWORDDATA.bytes", words}, {"CARDDATA.bytes", packed("[{]")}}, "CARDDATA"},
      {{{"FILTERLINGWORDDATA.bytes", words}, {"CARDDATA.bytes", cards}}, "CHARACTERGRADEDATA"}};
  for (const auto& [assets, name] : cases) {
    const tests::BuiltInAssets content(assets);
    EXPECT_EQ(VeltraneApp::Instance().TableLoad(), name);
  }
  EXPECT_TRUE(CARDDATA_TABLE::FindById(7));
  CARDDATA_TABLE::Clear();
  ForbiddenWordManager::Reset();
}

TEST(TableLoad, NicknamesMustNotContainForbiddenWords) {
  const std::string words = TableCipher::Encrypt(R"([{"Words": "quark"}, {"Words": "욕"}])", VeltraneApp::KEY);
  const tests::BuiltInAssets content({{"FILTERLINGWORDDATA.bytes", words}});
  auto& forbidden = ForbiddenWordManager::Instance();
  forbidden.ReRoad_ForbiddenWordTable();
  for (const char* name : {"", "Quarky", "xQUARK", "a욕b"}) EXPECT_FALSE(forbidden.IsUse_NickName(name)) << name;
  EXPECT_TRUE(forbidden.IsUse_NickName("Quar Kyle"));
  ForbiddenWordManager::Reset();
}

TEST(TableLoad, OfTwoConstantsWithTheSameNameTheLaterIsUsed) {
  TBL::GAMECONSTANTDATA_TABLE::LoadFromJson(R"([{"ID": 1, "Name": "A", "IntValue": 1}, {"ID": 2, "Name": "B"},
                                                {"ID": 3, "Name": "A", "IntValue": 3, "FloatValue": 0.5}])");
  VeltraneApp& app = VeltraneApp::Instance();
  app.InitializeGameConstantData();
  EXPECT_EQ(app.GetGameConstantDataIntValue("A"), 3);
  EXPECT_EQ(app.GetGameConstantDataFloatValue("A"), 0.5f);
  EXPECT_EQ(TBL::GameConstant("A")->IntValue, 3);
  TBL::GAMECONSTANTDATA_TABLE::Clear();
  VeltraneApp::Reset();
}
