// Tests of the functions in tables/ that find rows or calculate values by the rules of the game.
#include "tables/card_pack_tables.h"
#include "tables/item_tables.h"
#include "tables/mission_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/shop_tables.h"
#include "tables/text_tables.h"
#include "tests/support.h"

using namespace TBL;

struct TableLookups : testing::Test {
  template <class Table>
  void Load(std::string_view text) {
    Table::Clear();
    Table::LoadFromJson(text);
    clear_functions_.push_back(Table::Clear);
  }
  ~TableLookups() override {
    for (auto clear : clear_functions_) clear();
  }
  template <class Row>
  static std::vector<int> Keys(const List<Shared<const Row>>& rows, int Row::* key) {
    std::vector<int> keys;
    for (const auto& row : rows) keys.push_back((*row).*key);
    return keys;
  }

 private:
  std::vector<void (*)()> clear_functions_;
};

TEST_F(TableLookups, TrophiesDetermineTheClassAndItsRewards) {
  EXPECT_EQ(ClassOfTrophies(0), 1);  // while the table is still empty
  Load<CLASSDATA_TABLE>(R"([{"ClassID": 1}, {"ClassID": 2, "Trophy": 100}, {"ClassID": 3, "Trophy": 300}])");
  for (auto [trophies, expected] : {std::pair{-5, 1}, {0, 1}, {99, 1}, {100, 2}, {299, 2}, {300, 3}, {5000, 3}})
    EXPECT_EQ(ClassOfTrophies(trophies), expected) << trophies;
  EXPECT_EQ(ClassGauge(2, 150), 0.25f);
  EXPECT_EQ(ClassGauge(3, 300), 1);
  EXPECT_EQ(ClassGauge(0, 300), 0);

  Load<TROPHYCOLLECTREWARD_TABLE>(R"([{"ID": 101, "Trophy": 5}, {"ID": 105, "Trophy": 80}, {"ID": 106}, {"ID": 201}])");
  // The rewards of class 1 have the ids 101 to 105. Row 106 belongs to no class, so it is never returned.
  EXPECT_EQ(Keys(ReachedClassRewards(1, 50), &TROPHYCOLLECTREWARD::ID), (std::vector{101}));
  EXPECT_EQ(Keys(ReachedClassRewards(2, 100), &TROPHYCOLLECTREWARD::ID), (std::vector{101, 105, 201}));
}

TEST_F(TableLookups, ATextThatTheTableLacksIsFoundInTheProgram) {
  Load<STRINGTABLEDATA_TABLE>(R"([{"ID": "Lobby_PageSoon", "Description": "Soon"}])");
  EXPECT_EQ(Text("Lobby_PageSoon"), "Soon");
  for (const char* key : {"Matching_Refused", "Popup_SkipLessons_Info", "PVP_Alert_MaxSC"})
    EXPECT_NE(Text(key), "") << key;
}

TEST_F(TableLookups, ARankBelongsToTheFirstRangeThatContainsIt) {
  Load<RANKINGLOADINGDATA_TABLE>(R"([{"RankingID": 10}, {"RankingID": 100}, {"RankingID": 1000}])");
  for (auto [rank, range] : {std::pair{1, 10}, {10, 10}, {11, 100}, {1000, 1000}})
    EXPECT_EQ(RankRange(rank)->RankingID, range);
  EXPECT_EQ(RankRange(5000), nullptr);
}

TEST_F(TableLookups, TheSeasonPassShortensTheTimeUntilAPackOpens) {
  EXPECT_EQ(ShortenedTime(3600, 0.25f), 2700);
  EXPECT_EQ(ShortenedTime(3600, 0), 3600);
}

TEST_F(TableLookups, OpeningAPackAtOnceCostsAPriceForEachStartedPeriod) {
  // Fractions of a second are ignored.
  for (auto [seconds, price] : {std::pair{7200., 20}, {7200.5, 20}, {7201., 30}, {0.5, 0}, {-3., 0}})
    EXPECT_EQ(OpeningPrice(seconds, 3600, 10), price) << seconds;
  EXPECT_EQ(OpeningPrice(100, 0, 10), 10) << "without a period, the price does not depend on the time";
}

// The ids 101 to 199 are card packs, 201 to 299 jewels, 301 to 399 gold, and all others emoticons.
TEST_F(TableLookups, AnOffersIdDeterminesItsGroup) {
  using enum ShopProductGrop;
  for (auto [id, group] : {std::pair{150, Cardpack}, {101, Cardpack}, {199, Cardpack}, {250, Cash}, {350, Gold},
           {100, Emoticon}, {200, Emoticon}, {300, Emoticon}, {450, Emoticon}, {0, Emoticon}})
    EXPECT_EQ(ShopGroup(id), group) << id;
}

TEST_F(TableLookups, OffersAreSortedByTheirSlotAndBonusOffersHaveTheItemsTitle) {
  Load<SHOPDATA_TABLE>(R"([{"ShopID": 101, "ItemSlot": 3}, {"ShopID": 102, "ItemSlot": 1, "ShopNameText": "Offer"},
                           {"ShopID": 5, "ItemSlot": 3}])");
  EXPECT_EQ(Keys(InShopOrder({101, 7, 5, 102}), &SHOPDATA::ShopID), (std::vector{102, 101, 5}));

  Load<ITEMDATA_TABLE>(R"([{"ItemID": 9, "Name": "Item"}])");
  EXPECT_EQ(PurchaseTitleKey(102, 9), "Offer");
  EXPECT_EQ(PurchaseTitleKey(5, 9), "Item");
}

TEST_F(TableLookups, ABonusOffersPictureComesFromTheRandomOrTheSequenceTable) {
  Load<BONUSSHOPSEQDATA_TABLE>(R"([{"SequenceID": 1, "ItemShopImageID": 11}])");
  Load<BONUSSHOPRANDOMDATA_TABLE>(R"([{"RandomID": 1, "ItemShopImageID": 12}])");
  EXPECT_EQ(BonusPictureId(0, 1), 11);
  EXPECT_EQ(BonusPictureId(1, 1), 12);
  EXPECT_EQ(BonusPictureId(2, 1), 0);
}

// The ids 200 to 299 are rewards for inviting friends, 400 to 499 rewards for the classes that these friends reach.
TEST_F(TableLookups, InvitationRewardsAreSelectedByTheirIds) {
  Load<INVITEFRIENDREWARDDATA_TABLE>(
      R"([{"InviteRewardID": 205}, {"InviteRewardID": 402}, {"InviteRewardID": 201}, {"InviteRewardID": 300},
          {"InviteRewardID": 401}, {"InviteRewardID": 230}])");
  EXPECT_EQ(Keys(FriendRewards(), &INVITEFRIENDREWARDDATA::InviteRewardID), (std::vector{201, 205, 230}));
  EXPECT_EQ(Keys(FriendClassRewards(), &INVITEFRIENDREWARDDATA::InviteRewardID), (std::vector{402, 401}));
}

TEST_F(TableLookups, APackWithoutASkinHasTheDefaultBag) {
  Load<ITEMIMAGEDATA_TABLE>(R"([{"ItemID": 1, "LobbyCardPack_SpineSkin": "Bag_03"}, {"ItemID": 2}])");
  EXPECT_EQ(LobbyPackSkin(1), "Bag_03");
  for (int pack_item : {0, 2, 3}) EXPECT_EQ(LobbyPackSkin(pack_item), "Bag_00") << pack_item;
}

TEST_F(TableLookups, WinsBeyondTheTableGetItsLastDeathMatchReward) {
  Load<DEATHMATCHREWARDDATA_TABLE>(R"([{"DeathMatchData_ID": 1}, {"DeathMatchData_ID": 2}])");
  EXPECT_EQ(NextDeathMatchReward(0)->DeathMatchData_ID, 1);
  for (int wins : {7, std::numeric_limits<int>::max()}) EXPECT_EQ(NextDeathMatchReward(wins)->DeathMatchData_ID, 2);
}
