#include "tables/text_tables.h"
#include "tests/support.h"

using TBL::GAMECONSTANTDATA_TABLE, TBL::STRINGTABLEDATA_TABLE;

struct TableTest : testing::Test {
  ~TableTest() override {
    GAMECONSTANTDATA_TABLE::Clear();
    STRINGTABLEDATA_TABLE::Clear();
  }
  static std::vector<int> Ids() {
    std::vector<int> ids;
    for (const auto& row : GAMECONSTANTDATA_TABLE::Rows()) ids.push_back(row->ID);
    return ids;
  }
};

TEST_F(TableTest, FindsRowsByKeyAndKeepsTheirOrder) {
  EXPECT_EQ(GAMECONSTANTDATA_TABLE::FindById(0), nullptr);
  GAMECONSTANTDATA_TABLE::LoadFromJson(
      R"([{"ID": 7, "Unknown": 1}, {"ID": -2, "FloatValue": 0.1}, {"Name": "no id"}])");
  EXPECT_EQ(Ids(), (std::vector{7, -2, 0}));
  EXPECT_EQ(GAMECONSTANTDATA_TABLE::FindById(-2)->FloatValue, 0.1f);
  EXPECT_EQ(GAMECONSTANTDATA_TABLE::FindById(0)->Name, "no id");
  EXPECT_EQ(GAMECONSTANTDATA_TABLE::FindById(1), nullptr);
}

TEST_F(TableTest, LoadingTheSameKeysAgainFailsUntilTheTableIsCleared) {
  const char* text = R"([{"ID": 1}, {"ID": 2}])";
  GAMECONSTANTDATA_TABLE::LoadFromJson(text);
  EXPECT_THROW(GAMECONSTANTDATA_TABLE::LoadFromJson(text), std::runtime_error);
  EXPECT_EQ(Ids(), (std::vector{1, 2, 1, 2}));  // LoadFromJson adds all rows before it finds the repeated keys
  EXPECT_TRUE(GAMECONSTANTDATA_TABLE::FindById(2));
  GAMECONSTANTDATA_TABLE::Clear();
  GAMECONSTANTDATA_TABLE::LoadFromJson(text);
  EXPECT_EQ(Ids(), (std::vector{1, 2}));
}

TEST_F(TableTest, LoadingInvalidTablesFails) {
  for (const char* text : {"", "null", "{}", "[{]", R"([{"ID": "one"}])", R"([{"ID": 3000000000}])"}) {
    EXPECT_ANY_THROW(GAMECONSTANTDATA_TABLE::LoadFromJson(text)) << text;
    EXPECT_TRUE(GAMECONSTANTDATA_TABLE::RowsRef().empty()) << text;
  }
  // These two faults are found only after the row was added, so the table isn't empty then.
  EXPECT_ANY_THROW(GAMECONSTANTDATA_TABLE::LoadFromJson("[null]"));
  EXPECT_ANY_THROW(STRINGTABLEDATA_TABLE::LoadFromJson(R"([{"Description": "a text without a key"}])"));
  EXPECT_EQ(STRINGTABLEDATA_TABLE::FindById(""), nullptr);  // the row without a key can't be found
}
