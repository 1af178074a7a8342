// These tests check that the client's values always match the server's account. The client loads the account only when
// the player signs in. After that, it adds up the changes in the server's answers.
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/user_post_info.h"
#include "engine/input.h"
#include "lobby/collection_packets.h"
#include "lobby/deck_name_change_popup.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "lobby/profile_packets.h"
#include "login/loading_packets.h"
#include "net/network_manager.h"
#include "progression/invite_packets.h"
#include "progression/mail_packets.h"
#include "progression/mission_packets.h"
#include "progression/quest_packets.h"
#include "progression/season_packets.h"
#include "protocol/enums.h"
#include "protocol/progression_generated.h"
#include "shop/card_pack_packets.h"
#include "shop/shop_manager.h"
#include "shop/shop_packets.h"
#include "shop/shop_page.h"
#include "shop/shop_product_group_item.h"
#include "shop/shop_product_slot.h"
#include "tables/text_tables.h"
#include "tests/backend/game_client.h"
#include "tests/journeys/journey.h"
#include "ui/ui_manager.h"

using namespace NetworkVeltrane;
using tests::ClientAccountValues, tests::AccountValues;

struct AccountJourney : tests::Journey {
  static LobbyDeckInfo& editor() { return *UI().lobbyDeckInfo; }
};

// Compares the client's values with the server's after each kind of request that changes the account. If you add such a
// request to the game, add it here, too.
TEST_F(AccountJourney, TheClientsAmountsMatchTheServersAfterEachRequest) {
  game_server.Order("give 2 3000");  // 3000 jewels
  const auto buy = [&](int offer_id) {
    SendUserShopBuyItem(offer_id, TBL::SHOPDATA_TABLE::FindById(offer_id)->ItemID, ShopType::Basic, PackageType::None);
  };
  const std::pair<const char*, std::function<void()>> requests[] = {
      {"a gift", [&] { game_server.Order("give 9002000 1"); }},
      {"too many copies", [&] { game_server.Order("give 1008000 5000"); }},
      {"an emoticon that is owned", [&] { game_server.Order("give 7000001 1"); }},
      {"a card pack begins to unlock", [&] { SendOpenCardPack(0, 1); }},
      {"a card pack for jewels", [&] { SendOpenCardPack(1, 1); }},  // costs jewels while another pack is unlocking
      {"the first card pack, when it is ready",
          [&] {
    game_server.Order("advance 3600");
    SendOpenCardPack(0, 1);
  }},
      {"gold", [&] { buy(301); }},
      {"a card pack of the shop", [&] { buy(104); }},
      {"an emoticon", [&] { buy(401); }},
      {"the same emoticon again", [&] { buy(401); }},
      {"jewels that were not paid for", [&] { buy(201); }},
      {"bonus offers",
          [&] {
    for (const BonusShopItemData& offer : ShopManager::Instance().BonusShopData->bonusShopList) {
      SendUserShopBuyItem(offer.shopID, offer.itemID, ShopType::Bonus, PackageType::None);
      Network().EndRequest<C2S_User_Shop_Buy>();  // so that the next purchase doesn't wait for the answer
    }
  }},
      {"other bonus offers", [&] { SendUserShopRotate(ShopType::Bonus, PackageType::None, 1); }},
      // This 201 is the season pass in the app store. It has nothing to do with the offer in buy(201) above.
      {"the season pass", [&] { game_server.Order("sold 201"); }},
      {"a card's next level", [&] { SendCardUpgrade(1008000); }},
      {"a card for the deck",
          [&] {
    const auto& deck = User().GetCurDeckCardList();
    for (const auto& [id, card] : User().CardDataDic)
      if (card->CardCount > 0 && !std::ranges::count(deck, card)) return UpdateUserDeck(0, 7, id);
  }},
      {"a card that the deck already has", [&] { UpdateUserDeck(0, 7, User().GetCurDeckCardList()[0]->CardID); }},
      {"another deck", [&] { editor().DeckListToggle[2]->Set(true); }},
      {"the name of this deck",
          [&] {
    editor().OnClickDeckNameChange();
    UI().DeckNameChangePopup->NewDeckNameInputField->Set("가시 많은 고슴도치");
    UI().DeckNameChangePopup->OnClickDeckNameChange();
  }},
      {"an emoticon for battles", [&] { SendEmoticonSetUse(7000007, User().UsedEmoticonList[1]->EmoticonID); }},
      {"an avatar that is not owned",
          [&] {
    editor().ClickNollo();  // opens the tab of the avatars
    SendChangeAvatar(8000300);
  }},
      {"another avatar",
          [&] {
    game_server.Order("give 8000300 1");
    SendChangeAvatar(8000300);
  }},
      {"another portrait", [&] { SendUserPreferCardID(1008000); }},
      {"another name", [&] { SendChangeNickname("Marigold"); }},
      {"a forbidden name", [&] { SendChangeNickname("admin"); }},
      {"a reward of the day", [&] { SendGetDailyReward(0); }},
      {"the next reward of the day, when it is due",
          [&] {
    game_server.Order("advance 1800");
    SendGetDailyReward(1);
  }},
      {"another quest", [&] { SendGetChangeQuest(0); }},
      {"a quest's reward",
          [&] {
    game_server.Order("finish");
    SendGetQuestReward(0);
  }},
      {"a new quest in its place", [&] { SendGetAddQuest(0); }},
      {"a card pack for quest points",
          [&] {
    game_server.Order("give 11 100");  // 100 quest points
    SendGetCardPack();
  }},
      {"the next tier of the pass", [&] { SendSeasonPassUnlock(); }},
      {"a tier's free reward", [&] { SendSeasonPassGet(0, /*free=*/true, /*paid=*/false); }},
      {"the next tier's free reward, a card pack", [&] { SendSeasonPassGet(1, /*free=*/true, /*paid=*/false); }},
      {"the reward for holders of the pass", [&] { SendSeasonPassGet(1, /*free=*/false, /*paid=*/true); }},
      {"the same reward again", [&] { SendSeasonPassGet(1, /*free=*/false, /*paid=*/true); }},
      {"pass points for more than all tiers", [&] { game_server.Order("give 13 7000"); }},
      {"the gold box", [&] { SendSeasonPassGetGold(); }},
      {"trophies for some classes", [&] { game_server.Order("give 21 1000"); }},
      {"a class's gold", [&] { SendCollrectRewardGet(101); }},
      {"this class's card pack", [&] { SendCollrectRewardGet(102); }},
      {"this class's cards", [&] { SendCollrectRewardGet(103); }},
      {"the contents of a mail", [&] { GetMailItem(User().UserPostInfoList.at(0)->PostID); }},
      {"a guide mission",
          [&] {
    for (const int step : {101, 102, 103, 104}) {
      game_server.Order("step");
      SendSubMissionReward(step);
    }
    SendMissionReward();
  }},
      {"the rewards for an invited friend",
          [&] {
    tests::GameClient guest(game_server.port());
    guest.SignIn("guest");
    guest.Ask<S2C_User_InviteFriend_SetFriend, C2S_User_InviteFriend_SetFriend>(User().UserUID);
    for (const int reward : {101, 201}) SendInviteFriendReward("", reward);
  }},
  };
  for (const auto& [description, send] : requests) {
    SCOPED_TRACE(description);
    send();
    ASSERT_TRUE(player->CloseRewards());
    while (player->program.Shows("SystemPopup")) {
      player->program.Tap("SystemPopup/OkBtn");
      tests::RunFrames(20);
    }
    const AccountValues added_up = ClientAccountValues();
    NetworkVeltrane::LoadUserData();  // replaces the client's values with the server's
    ASSERT_TRUE(player->CloseRewards());
    for (const auto& [name, value] : ClientAccountValues()) EXPECT_EQ(added_up.at(name), value) << name;
  }
}

TEST_F(AccountJourney, APurchaseIsKeptWhenItsAnswerIsLost) {
  game_server.Order("give 2 500");  // 500 jewels
  ASSERT_TRUE(player->CloseRewards());
  tests::Program& program = player->program;
  UI().LobbyUIPanelHolder->OnClick(PanelHolder::Shop, true);
  tests::RunFrames(10);
  ShopPage& page = *ShopManager::Instance().shopPage;
  const Ref<ShopProductSlot> gold_offer = page.shopDic[ShopProductGrop::Gold]->slotList[0];
  page.SetSelectUI(&gold_offer->object());
  tests::RunFrames(3);
  const int old_gold = User().m_iGold, old_jewels = User().TotalJewel();
  engine::Input::Tap(gold_offer->object());
  tests::RunFrames(10);
  game_server.Order("lose 3/124");  // the server handles the purchase (packet type 3/124), but its answer is lost
  program.Tap("ShopBuyPopup/Card/Buy");
  ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("SystemPopup"); }));
  EXPECT_EQ(User().m_iGold, old_gold);
  program.Tap("SystemPopup/OkBtn");
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton") && player->WaitForLobby());
  const auto offer = TBL::SHOPDATA_TABLE::FindById(301);
  EXPECT_EQ(User().m_iGold, old_gold + offer->ItemCount);
  EXPECT_EQ(User().TotalJewel(), old_jewels - offer->MoneyCount);
}

TEST_F(AccountJourney, ASeasonThatEndsDuringTheGameIsRewardedOnce) {
  tests::Program& program = player->program;
  game_server.Order("sold 201");      // the player buys the season pass
  game_server.Order("give 13 7000");  // 7000 pass points
  game_server.Order("give 21 5300");  // 5300 trophies
  ASSERT_TRUE(player->CloseAutomaticPopups());
  ASSERT_EQ(User().m_curSeasonPassTier, 35);  // the rewards of these 35 tiers come by mail when the season ends
  const std::string next_season = TBL::Text("Season_" + std::to_string(User().CurSeasonID + 1));
  const double hours_left = (User().SeasonEndTime - Network().ServerClock()).TotalHours();
  const int hours = static_cast<int>(hours_left) + 2;  // more than needed, since ServerClock() is only an estimate
  game_server.Order("advance " + std::to_string(hours * 3'600));
  ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("SeasonOpenPopup"); }));
  EXPECT_EQ(program.Text("SeasonOpenPopup/Season/Text"), next_season);
  EXPECT_EQ(User().m_iTrophy, 4'000) << "players keep at most 4000 trophies for a new season";
  EXPECT_EQ(User().m_curSeasonPassTier, 0);
  program.Tap("SeasonOpenPopup/Lobby");
  ASSERT_TRUE(player->CloseRewards());

  const auto season_mail = [] {
    return First(User().UserPostInfoList, &UserPostInfo::Title, TBL::Text("Mail_Season_Title"));
  };
  ASSERT_TRUE(season_mail());
  const int old_jewels = User().TotalJewel();
  GetMailItem(season_mail()->PostID);
  ASSERT_TRUE(player->CloseRewards());
  EXPECT_GT(User().TotalJewel(), old_jewels);
  const AccountValues added_up = ClientAccountValues();
  ASSERT_TRUE(RestartToLobby());
  for (const auto& [name, value] : ClientAccountValues()) EXPECT_EQ(added_up.at(name), value) << name;
  EXPECT_FALSE(season_mail());
  EXPECT_FALSE(UI().SeasonOpenRecvData);
}
