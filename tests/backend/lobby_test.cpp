#include "backend/game/account_store.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/profile_generated.h"
#include "tests/backend/game_client.h"
#include "tests/content.h"
#include "tests/support.h"

using namespace NetworkVeltrane;
using tests::Count, tests::GameClient, tests::GameServer;

struct BackendLobby : testing::Test {
  static constexpr int Gold = 1, Jewels = 2, SmallPack = 9001000;

  const tests::TemporaryFolder folder;
  const std::string accounts_folder = folder.At("accounts");
  GameServer server{accounts_folder};
  GameClient anna{server.port()}, bert{server.port()};
  const int anna_id = anna.SignIn("anna")->UAID(), bert_id = bert.SignIn("bert")->UAID();

  engine::Shared<const S2C_User_Load_Data> Load() { return anna.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(anna_id); }
  // Sends the request that a press on this card pack sends. If the pack is ready, the server opens it for free. If not,
  // the server starts the pack's countdown or, if the countdown of any pack is already running, opens the pack for
  // jewels.
  engine::Shared<const S2C_User_CardPack_Open> PressPack(int slot) {
    constexpr int WithoutAd = 1;  // 0 would mean that the player has watched an advertisement
    return anna.Ask<S2C_User_CardPack_Open, C2S_User_CardPack_Open>(slot, WithoutAd);
  }
  // `room` is the id of the room that the player joins. With 0, a friendly battle opens a new room, and all other
  // battles search for an opponent.
  static engine::Shared<const S2C_Matching_Enter> EnterMatchmaking(
      GameClient& player, BattleZoneType type, int room = 0) {
    return player.Ask<S2C_Matching_Enter, C2S_Matching_Enter>(static_cast<int>(type), room);
  }
};

TEST_F(BackendLobby, ANewPlayerHasNoNameAndWinsACardPackInTheFirstBattle) {
  enum { HasName = 1, Skipped = 2, FirstBattle = 4, NextStep = 8 };  // bits of the player's tutorial progress
  // By default, new accounts have already completed the tutorial. After this order, they begin with its first step.
  server.Order("begin 0");
  for (const bool skips : {false, true}) {
    GameClient newcomer(server.port());
    const int id = newcomer.SignIn(skips ? "nora" : "nils")->UAID();
    const auto account = newcomer.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(id);
    EXPECT_EQ(account->NTutorial(), 0);
    EXPECT_TRUE(account->NickName().empty());
    for (const st_cardpack_info* slot : account->CardpackInfos()) EXPECT_EQ(slot->NID(), 0);
    if (skips) newcomer.Send<C2S_User_Tutorial_Update>(HasName | Skipped);
    // Reports the victory in the first battle. Players who skip the tutorial get no card pack for it.
    newcomer.Send<C2S_User_Tutorial_Update>(HasName | FirstBattle | (skips ? Skipped : 0));
    newcomer.Send<C2S_User_Tutorial_Update>(HasName | FirstBattle | NextStep);  // must not give another card pack
    const auto later = newcomer.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(id);
    EXPECT_EQ(later->CardpackInfos()[0]->NID(), skips ? 0 : 9013000);
    EXPECT_EQ(later->CardpackInfos()[1]->NID(), 0);
  }
}

TEST_F(BackendLobby, ANewAccountIsComplete) {
  const auto account = Load();
  EXPECT_EQ(account->NTutorial(), 65) << "all steps are done";
  ASSERT_EQ(account->DeckInfos().size(), 6u);
  for (const st_deck_info* deck : account->DeckInfos()) {
    ASSERT_EQ(deck->Deck().size(), 8u);
    for (const int card : deck->Deck())
      EXPECT_TRUE(std::ranges::any_of(account->CardInfos(), [&](const auto* owned) { return owned->Index() == card; }));
  }
  const auto sub_data = anna.Next<S2C_User_Load_SubData>();
  EXPECT_FALSE(sub_data->StUserSubMissionInfoList().empty());
  EXPECT_FALSE(sub_data->StUserQuestPack()->StQuestInfoList().empty());
  EXPECT_FALSE(sub_data->StUserShopPack()->StBasicShopList().empty());
}

TEST_F(BackendLobby, RewardsAreKeptAfterARestart) {
  const auto account = Load();
  const auto sub_data = anna.Next<S2C_User_Load_SubData>();
  ASSERT_EQ(sub_data->StAttenInfoList().size(), 2u);
  int expected_gold = Count(account->Iteminfos(), Gold);
  for (const AttenInfo* board : sub_data->StAttenInfoList()) {
    EXPECT_EQ(board->NGetReward(), 1);
    expected_gold += Count(board->StChangedItemInfoList(), Gold);
  }

  const int mail = sub_data->StPostInfoList()[0]->PostID();
  const auto taken = anna.Ask<S2C_User_Post_Get, C2S_User_Post_Get>(mail);
  EXPECT_EQ(taken->Result(), 0);
  ASSERT_EQ(taken->StPostGetCardPackInfoList().size(), 1u);
  expected_gold += Count(taken->ChangedItemInfoList(), Gold);
  expected_gold += Count(taken->StPostGetCardPackInfoList()[0]->StChangedItemInfoList(), Gold);
  EXPECT_NE((anna.Ask<S2C_User_Post_Get, C2S_User_Post_Get>(mail)->Result()), 0);

  server.Order("give 1 25");
  expected_gold += Count(anna.Next<S2C_User_Data_Changed>()->StChangedItemInfoList(), Gold);
  server.Kill();
  server.Start();
  GameClient returned_anna(server.port());
  returned_anna.SignIn("anna");
  EXPECT_EQ(Count(returned_anna.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0)->Iteminfos(), Gold), expected_gold);
  EXPECT_EQ(returned_anna.Next<S2C_User_Load_SubData>()->StAttenInfoList()[0]->NGetReward(), 0);
}

TEST_F(BackendLobby, ANameMustBeReadableAndLookLikeNoOther) {
  enum { Accepted = 0, WrongLength = 1, Taken = 2, Unusable = 5 };
  const auto rename = [](GameClient& player, const std::string& name) {
    return player.Ask<S2C_User_Nickname_Change, C2S_User_Nickname_Change>(name);
  };
  server.Order("give 2 9000");  // jewels, to pay for new names
  bert.Next<S2C_User_Data_Changed>();
  EXPECT_EQ(rename(anna, "한é")->NResult(), Accepted);
  const std::pair<const char*, int> cases[] = {{"한é", Taken}, {"한É", Taken},
      {"\u1112\u1161\u11abe\u0301", Taken},  // also "한é", but written with a character for each part
      // These names contain characters that are invisible or look like a space.
      {"한\u200bé", Unusable}, {"\u3164\u3164", Unusable}, {"\u2800\u2800", Unusable}, {"Bert\u00a0", Unusable},
      {"Bert\ufe0f", Unusable}, {"Be\trt", Unusable}, {"ad\u00admin", Unusable},
      {"\u0301Bert", Unusable},  // begins with an accent without a letter
      {"", WrongLength}, {"Tom", WrongLength}, {"가나다라마바사아자", WrongLength}, {"🦊", Accepted},
      {"Bert", Accepted}};
  for (const auto& [name, result] : cases) EXPECT_EQ(rename(bert, name)->NResult(), result) << name;
  EXPECT_EQ(rename(bert, "\u1100\u1161\u1102\u1161")->SNickname(), "가나");
}

// Accounts may contain quests, offers, missions and card packs that were removed from the data tables.
TEST_F(BackendLobby, AnAccountWithIdsThatWereRemovedFromTheTablesCanSignIn) {
  const std::string copy = folder.At("copy");
  std::filesystem::copy(accounts_folder, copy);
  {
    backend::AccountStore store(copy);
    const auto account = store.Find(anna_id);
    store.BeginChange(*account);
    account->quests.slots.at(0).id = account->quests.offered_pack = account->guide_mission.subs.at(0).id = 9'999;
    account->packs.at(0) = {.id = 9'999, .player_class = 1, .earliest_start = 1};
    // Each bonus offer comes from one of two tables, so only one of its two ids is set.
    for (backend::BonusOffer& offer : account->shop.bonus)
      (offer.random_id ? offer.random_id : offer.sequence_id) = 9'999;
    store.Commit();
    store.Save();
  }
  const GameServer next(copy);
  GameClient returned_anna(next.port());
  returned_anna.SignIn("anna");
  const auto data = returned_anna.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0);
  EXPECT_EQ(data->Result(), 0);
  EXPECT_EQ(data->CardpackInfos()[0]->NID(), SmallPack) << "in place of the card pack that the tables lack";
  const auto sub_data = returned_anna.Next<S2C_User_Load_SubData>();
  for (const QuestInfo* quest : sub_data->StUserQuestPack()->StQuestInfoList()) EXPECT_NE(quest->NID(), 9'999);
  EXPECT_EQ((returned_anna.Ask<S2C_Time_Sync, C2S_Time_Sync>(0, 0)->Result()), 0)
      << "this request starts the countdown of the reserved card pack, which must not fail";
}

TEST_F(BackendLobby, ACardPackOpensAfterItsTimeOrForJewels) {
  server.Order("give 9001000 1");
  const int slot = 0, other_slot = anna.Next<S2C_User_Data_Changed>()->StChangedCardPackInfoList()[0]->NSlot();
  const auto started = PressPack(slot);
  const auto& pack = *started->StChangedCardPackInfo();
  EXPECT_EQ(pack.NID(), SmallPack);
  EXPECT_EQ(pack.TWaitTime() - pack.TOpenTime(), 3600);

  const auto bought = PressPack(other_slot);
  EXPECT_EQ(bought->StChangedCardPackInfo()->NID(), 0);
  EXPECT_EQ(Count(bought->StUsedItemInfoList(), Jewels), -18);

  server.Order("advance 3600");
  const auto opened = PressPack(slot);
  EXPECT_EQ(opened->StChangedCardPackInfo()->NID(), 0);
  EXPECT_TRUE(opened->StUsedItemInfoList().empty());
  EXPECT_FALSE(opened->StChangedCardInfoList().empty());
  EXPECT_NE(PressPack(slot)->NResult(), 0);
}

// The server rounds its time down. So when a card pack is ready, the server may still calculate that one second is
// left. Players must not pay for this second.
TEST_F(BackendLobby, TheLastSecondBeforeACardPackIsReadyIsFree) {
  const std::int64_t ready = PressPack(0)->StChangedCardPackInfo()->TWaitTime();
  server.Order("stand " + std::to_string(ready - 1));  // sets the server's clock and stops it
  const auto opened = PressPack(0);
  EXPECT_EQ(opened->StChangedCardPackInfo()->NID(), 0);
  EXPECT_TRUE(opened->StUsedItemInfoList().empty());
}

TEST_F(BackendLobby, AReservedCardPackStartsWhenThePackBeforeItIsOpenedEarly) {
  server.Order("give 204 1");  // the season pass, with which players can reserve a card pack
  for (int i = 0; i < 2; ++i) server.Order("give 9001000 1");
  const auto reserve = [&](int slot) {
    return anna.Ask<S2C_User_CardPack_ReserveOpen, C2S_User_CardPack_ReserveOpen>(slot)->NResult();
  };
  PressPack(0);
  server.Order("advance 3600");  // the first pack is now ready, and stays in its slot
  EXPECT_EQ(reserve(1), 0)
      << "the client may still show the countdown of the first pack, and lets players reserve the next one meanwhile";
  EXPECT_NE(anna.Next<S2C_User_CardPack_Update>()->StCardPackInfoList()[1]->TOpenTime(), 0) << "starts at once";
  EXPECT_EQ(reserve(2), 0);
  server.Order("advance 600");
  const std::int64_t now = anna.Ask<S2C_User_Now, C2S_User_Now>(0)->TTime();
  EXPECT_FALSE(PressPack(1)->StUsedItemInfoList().empty());
  EXPECT_GE(anna.Next<S2C_User_CardPack_Update>()->StCardPackInfoList()[2]->TOpenTime(), now);
}

TEST_F(BackendLobby, ASecondPressBuysNothingUnlessTheOfferHasChanged) {
  constexpr int Emoticon = 7000007, FirstBonus = 1;
  Load();
  const auto first = anna.Next<S2C_User_Load_SubData>();
  // Returns whether anything was bought. The second request of a double press also succeeds, but buys nothing.
  const auto buy = [&](ShopType shop, int offer, int item) {
    const auto answer = anna.Ask<S2C_User_Shop_Buy, C2S_User_Shop_Buy>(shop, PackageType::None, offer, item);
    EXPECT_EQ(answer->NResult(), 0) << item;
    return !answer->StChangedItemInfoList().empty();
  };
  const auto first_bonus_item = [](const auto& offers) {
    return offers->StUserShopPack()->StBonusShop()->StBonusShopSlotInfo()[0]->NItemID();
  };
  const int bonus = first_bonus_item(first);
  EXPECT_TRUE(buy(ShopType::Basic, 401, Emoticon));
  EXPECT_FALSE(buy(ShopType::Basic, 401, Emoticon)) << "an emoticon is sold only once";
  EXPECT_TRUE(buy(ShopType::Bonus, FirstBonus, bonus));
  EXPECT_FALSE(buy(ShopType::Bonus, FirstBonus, bonus));
  anna.Ask<S2C_User_Shop_Rotate, C2S_User_Shop_Rotate>(ShopType::Bonus, PackageType::None, 0);
  EXPECT_TRUE(buy(ShopType::Bonus, FirstBonus, first_bonus_item(anna.Next<S2C_User_Shop_Data>())));
}

// The player has the greatest possible number of both free and bought jewels. Their sum doesn't fit into an int, so the
// server must add them without an overflow.
TEST_F(BackendLobby, APlayerWithTheMostPossibleJewelsCanSpendThem) {
  constexpr int GoldOffer = 301;
  Load();
  for (const char* jewels : {"give 2 2147483647", "give 3 2147483647"}) server.Order(jewels);
  const auto purchase =
      anna.Ask<S2C_User_Shop_Buy, C2S_User_Shop_Buy>(ShopType::Basic, PackageType::None, GoldOffer, Gold);
  EXPECT_EQ(purchase->NResult(), 0);
}

TEST_F(BackendLobby, ImpossiblePurchasesAreRefused) {
  enum { NotForSale = 1, TooExpensive = 4 };
  Load();  // gives the player the day's gold, which the answer doesn't contain yet
  const int gold = Count(Load()->Iteminfos(), Gold);
  const auto buy = [&](int offer, int item) {
    return anna.Ask<S2C_User_Shop_Buy, C2S_User_Shop_Buy>(ShopType::Basic, PackageType::None, offer, item)->NResult();
  };
  EXPECT_EQ(buy(105, 9014000), TooExpensive) << "costs 1200 jewels, more than the player has";
  EXPECT_EQ(buy(101, 9014000), NotForSale) << "offer 101 sells something else";
  EXPECT_EQ(buy(201, Jewels), NotForSale) << "sold only for real money";
  EXPECT_NE((anna.Ask<S2C_User_Mastery_Refresh, C2S_User_Mastery_Refresh>(0)->NResult()), 0)
      << "there are no levels to reset";
  EXPECT_EQ(Count(Load()->Iteminfos(), Gold), gold);
}

TEST_F(BackendLobby, PurchasesUpgradesAndDailyRewardsChangeTheGold) {
  constexpr int Tumble = 1008000, GoldOffer = 301;
  const int gold = Count(Load()->Iteminfos(), Gold);
  const auto sub_data = anna.Next<S2C_User_Load_SubData>();
  const auto upgrade = anna.Ask<S2C_User_Card_Upgrade, C2S_User_Card_Upgrade>(Tumble);
  EXPECT_EQ(upgrade->StChangedCardInfo()->Level(), 1);
  const int gold_change = Count(upgrade->StChangedItemInfoList(), Gold);
  EXPECT_LT(gold_change, 0);
  EXPECT_NE((anna.Ask<S2C_User_Card_Upgrade, C2S_User_Card_Upgrade>(Tumble)->NResult()), 0);  // too few copies

  const int bought =
      Count(anna.Ask<S2C_User_Shop_Buy, C2S_User_Shop_Buy>(ShopType::Basic, PackageType::None, GoldOffer, Gold)
                ->StChangedItemInfoList(),
          Gold);
  EXPECT_GT(bought, 0);

  const auto daily = [&](int slot) {
    return anna.Ask<S2C_User_Quest_GetDailyReward, C2S_User_Quest_GetDailyReward>(slot);
  };
  EXPECT_NE(daily(1)->NResult(), 0);
  const auto first = daily(0);
  EXPECT_EQ(first->NResult(), 0);
  EXPECT_NE(daily(0)->NResult(), 0);
  EXPECT_NE(daily(1)->NResult(), 0);

  server.Order("advance 86400");
  anna.Send<C2S_Time_Sync>(0, 0);
  EXPECT_EQ(anna.Next<S2C_User_Quest_Data>()->StUserQuestPack()->StDailyRewardInfoList()[0]->TOpenTime(), 0);
  int expected_gold = gold + gold_change + bought + Count(first->StChangedItemInfoList(), Gold);
  for (const AttenInfo* board : sub_data->StAttenInfoList())
    expected_gold += Count(board->StChangedItemInfoList(), Gold);
  const auto attendance = anna.Next<S2C_User_AttenInfo_Data>();
  EXPECT_EQ(attendance->StAttenInfoList()[0]->NRewardCursor(), 1);
  for (const AttenInfo* board : attendance->StAttenInfoList())
    expected_gold += Count(board->StChangedItemInfoList(), Gold);
  EXPECT_EQ(Count(Load()->Iteminfos(), Gold), expected_gold);
}

TEST_F(BackendLobby, TheCountdownToADailyRewardEndsAtMidnight) {
  Load();
  const std::int64_t midnight = anna.Next<S2C_User_Load_SubData>()->StUserQuestPack()->TResetTime();
  server.Order("stand " + std::to_string(midnight - 60));  // sets the server's clock and stops it
  const auto taken = anna.Ask<S2C_User_Quest_GetDailyReward, C2S_User_Quest_GetDailyReward>(0);
  EXPECT_EQ(taken->StChangedDailyRewardInfo()->TWaitTime(), midnight);
}

// If an account was stored while the server's clock was ahead, its times lie in the future. The server must correct
// them when its clock is right again. Here, the order "advance" makes the clock wrong, and the restart makes it right.
TEST_F(BackendLobby, TimesThatWereStoredWithAWrongClockAreCorrected) {
  Load();
  server.Order("advance 86400");
  server.Order("give 204 1");  // the season pass, with which players can reserve a card pack
  server.Order("give 9001000 1");
  PressPack(0);
  EXPECT_EQ((anna.Ask<S2C_User_CardPack_ReserveOpen, C2S_User_CardPack_ReserveOpen>(1)->NResult()), 0);
  Load();
  server.Kill();
  server.Start();
  GameClient returned_anna(server.port());
  returned_anna.SignIn("anna");
  const std::int64_t now = returned_anna.Ask<S2C_User_Now, C2S_User_Now>(0)->TTime();
  const auto account = returned_anna.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0);
  EXPECT_LE(account->CardpackInfos()[0]->TWaitTime(), now + 3600);
  EXPECT_LE(account->CardpackInfos()[1]->TReserveTime(), now);
  const auto sub_data = returned_anna.Next<S2C_User_Load_SubData>();
  EXPECT_LE(sub_data->StUserQuestPack()->TResetTime(), now + 86400);
  EXPECT_LE(sub_data->StUserShopPack()->StBonusShop()->TLimitTime(), now + 86400);
}

TEST_F(BackendLobby, ANewDayChangesTheMazeAndTheThirdDayGivesCards) {
  constexpr int Bramble = 1001000, RewardedCopies = 5;
  const auto count_copies = [](const auto& cards) {
    int count = 0;
    for (const st_card_info* card : cards) count += card->Index() == Bramble ? card->Count() : 0;
    return count;
  };
  int theme = Load()->NMazeThemeID();
  int expected_copies = count_copies(Load()->CardInfos());
  for (int day = 2; day <= 3; ++day) {
    // Anna asks for two battles, but the server refuses both. So she is still in the lobby, and the new day must begin
    // at once. For players in a battle, the new day begins only after the battle.
    EXPECT_NE(
        (anna.Ask<S2C_Battle_Zone_Create, C2S_Battle_Zone_Create>(0, 0, BattleZoneType::AIEventMode)->Result()), 0);
    EXPECT_NE((anna.Ask<S2C_Battle_Zone_Enter, C2S_Battle_Zone_Enter>(0, 99, 0)->Result()), 0);
    server.Order("advance 86400");
    anna.Send<C2S_Time_Sync>(0, 0);
    const auto attendance = anna.Next<S2C_User_AttenInfo_Data>();
    for (const AttenInfo* board : attendance->StAttenInfoList())
      expected_copies += count_copies(board->StChangedCardInfoList());
    if (day == 3) EXPECT_EQ(anna.Next<S2C_User_Data_Changed>()->StChangedCardInfoList()[0]->Count(), RewardedCopies);
    const auto maze = anna.Next<S2C_User_MazeTheme_Change>();
    EXPECT_EQ(maze->NAutoUpdate(), 1);
    EXPECT_NE(maze->NThemeID(), theme);
    theme = maze->NThemeID();
  }
  EXPECT_EQ(count_copies(Load()->CardInfos()), expected_copies);
}

TEST_F(BackendLobby, TheEmoticonsInTheShopChangeEachDay) {
  const auto offers = [&] {
    Load();
    const auto data = anna.Next<S2C_User_Load_SubData>();
    std::set<int> ids;
    for (const BasicShopInfo* offer : data->StUserShopPack()->StBasicShopList()) ids.insert(offer->NShopID());
    return ids;
  };
  const std::set<int> old_offers = offers();
  server.Order("advance 86400");
  EXPECT_NE(offers(), old_offers);
}

TEST_F(BackendLobby, TheMazeThemeOfTheDayBeforeCanNotBeChanged) {
  const int theme = Load()->NMazeThemeID();
  const auto change = [&] { return anna.Ask<S2C_User_MazeTheme_Change, C2S_User_MazeTheme_Change>(theme)->NResult(); };
  server.Order("advance 86400");
  EXPECT_NE(change(), 0) << "the new day would change the theme again";
  anna.Send<C2S_Time_Sync>(0, 0);
  EXPECT_EQ(anna.Next<S2C_User_MazeTheme_Change>()->NAutoUpdate(), 1);
  EXPECT_NE(change(), 0) << "the new day has already changed the theme";
}

TEST_F(BackendLobby, TheComebackAttendanceBoardDisappearsAfterItsLastDay) {
  constexpr int Comeback = 3, BoardDays = 5;
  const auto is_board_shown = [&] {
    Load();
    const auto data = anna.Next<S2C_User_Load_SubData>();
    return std::ranges::count(data->StAttenInfoList(), Comeback, &AttenInfo::NID) > 0;
  };
  server.Order("advance 1209600");  // two weeks
  for (int day = 1; day <= BoardDays; ++day) {
    EXPECT_TRUE(is_board_shown()) << day;
    EXPECT_TRUE(is_board_shown()) << "when the player loads the data again on day " << day;
    server.Order("advance 86400");
  }
  EXPECT_FALSE(is_board_shown());
}

TEST_F(BackendLobby, AnEventThatEndsAlsoEndsTheSearchForABattle) {
  server.Order("event 3 0 2");  // starts the event with random decks at once, for 2 seconds
  ASSERT_EQ(EnterMatchmaking(anna, BattleZoneType::RandomDeckMode)->Result(), 0);
  server.Order("advance 3");
  EXPECT_EQ(anna.Next<S2C_Matching_Exit>()->Result(), 0);
}

TEST_F(BackendLobby, ASearchForAnOpponentCanBeCancelledOnce) {
  const int search = EnterMatchmaking(anna, BattleZoneType::PVP_Matching)->NID();
  EXPECT_EQ((anna.Ask<S2C_Matching_Exit, C2S_Matching_Exit>(search)->Result()), 0);
  EXPECT_NE((anna.Ask<S2C_Matching_Exit, C2S_Matching_Exit>(search)->Result()), 0);
}

TEST_F(BackendLobby, AComputerReplacesAMissingOpponent) {
  EnterMatchmaking(bert, BattleZoneType::PVP_Matching);
  server.Order("match");
  EXPECT_TRUE(bert.Next<S2C_Matching_Complete>()->IsBot());
}

TEST_F(BackendLobby, FriendsMeetInARoomAndCanReturnToTheirBattle) {
  const int room = EnterMatchmaking(anna, BattleZoneType::PVP_Friendly)->NID();
  EXPECT_NE(EnterMatchmaking(bert, BattleZoneType::PVP_Friendly, room + 1)->Result(), 0);
  EXPECT_NE(EnterMatchmaking(bert, BattleZoneType::Coop_Friendly, room)->Result(), 0);
  EXPECT_EQ(EnterMatchmaking(bert, BattleZoneType::PVP_Friendly, room)->NID(), room);
  std::set<BattleTeamType> teams;
  for (GameClient* player : {&anna, &bert}) {
    EXPECT_FALSE(player->Next<S2C_Matching_Complete>()->IsBot());
    const auto zone = player->Next<S2C_Battle_Zone_Create>();
    EXPECT_NE((player->Ask<S2C_Battle_Zone_Enter, C2S_Battle_Zone_Enter>(0, zone->UniqueMapID(), 0)->Result()), 0);
    const auto entered =
        player->Ask<S2C_Battle_Zone_Enter, C2S_Battle_Zone_Enter>(0, zone->UniqueMapID(), zone->KeyNumber());
    ASSERT_EQ(entered->UserInfo().size(), 2u);
    EXPECT_EQ(entered->UserInfo()[0]->UAID(), anna_id);
    EXPECT_EQ(entered->UserInfo()[1]->UAID(), bert_id);
    EXPECT_EQ(entered->UserInfo()[1]->DeckInfo().size(), 8u);
    teams.insert(entered->TeamType());
  }
  EXPECT_EQ(teams.size(), 2u);

  GameClient returned_anna(server.port());  // Anna signs in again, as after a lost connection
  returned_anna.SignIn("anna");
  const int battle = returned_anna.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(anna_id)->UniqueMapID();
  EXPECT_EQ((returned_anna.Ask<S2C_Battle_Zone_ReEnter, C2S_Battle_Zone_ReEnter>(anna_id, battle, 0)->Result()), 0);
  EXPECT_EQ(EnterMatchmaking(bert, BattleZoneType::PVP_Matching)->Result(), 0) << "a new search gives up the battle";
}
