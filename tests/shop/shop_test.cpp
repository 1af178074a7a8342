// The shop page, and purchases.
#include "engine/services_stand_ins.h"
#include "progression/mastery.h"
#include "progression/season_pass_buy_popup.h"
#include "protocol/account_generated.h"
#include "protocol/or_empty.h"
#include "protocol/shop_generated.h"
#include "shop/card_pack_class_info_popup.h"
#include "shop/mobile_ads_manager.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "shop/shop_buy_card_pack_popup.h"
#include "shop/shop_buy_popup.h"
#include "shop/shop_change_list_popup.h"
#include "shop/shop_manager.h"
#include "shop/shop_package_item.h"
#include "shop/shop_packets.h"
#include "shop/shop_page.h"
#include "shop/shop_product_group_item.h"
#include "shop/shop_product_slot.h"
#include "tables/card_pack_tables.h"
#include "tests/lobby/screens.h"
#include "ui/countdown.h"
#include "ui/popup_manager.h"
#include "ui/ticker.h"
#include "ui/window_opener.h"

using namespace NetworkVeltrane;
using tests::RunFrames;

struct ShopTest : tests::Screens {
  struct Offers {
    std::vector<Record<PackageShopInfo>> packages;
    std::vector<Record<BonusShopSlotInfo>> bonus;
    std::vector<int> basic;
    int season = 1;
    std::int64_t bonus_end = Now + 7'530;
  };
  static ShopManager& shop() { return ShopManager::Instance(); }
  static ShopPage& page() { return *shop().shopPage; }

  static Record<PackageShopInfo> Package(PackageType type, int slot, int bought = 0, int max = 1) {
    return Record<PackageShopInfo>({.EPackageType = type,
        .NShopID = slot,
        .NPackageSlot = slot,
        .NPackageID = 101,
        .NBuyCount = bought,
        .NBuyCountMax = max,
        .TLimitTime = Now + 93'600,
        .NRotationCountMax = 3});
  }
  static Record<BonusShopSlotInfo> Bonus(int id, int cost = 0, int bought = 0) {
    constexpr int Gold = 1, Jewels = 2;  // item ids
    return Record<BonusShopSlotInfo>({.NShopID = id,
        .NItemID = Gold,
        .NItemCount = 500,
        .NCostID = cost ? Jewels : 0,
        .NCostCount = cost,
        .NBuyCount = bought,
        .NSequenceID = 1});
  }
  static void ReceiveOffers(const Offers& offers) {
    const Record<SeasonPassShopInfo> season_pass({.NShopID = 1,
        .NPVEPlayCountPlus = 2,
        .NCoopPlayCountPlus = 2,
        .NSeasonID = offers.season,
        .TSeasonLimitTime = Now + 9'000'000});
    const Record<BonusShopInfo> bonus(
        {.StBonusShopSlotInfo = offers.bonus, .NRotationCountMax = 3, .TLimitTime = offers.bonus_end});
    RecordList<BasicShopInfo> basic;
    for (const int id : offers.basic) basic.push_back({.NShopID = id});
    Receive<S2C_User_Shop_Data>(Record<UserShopPack>(season_pass, offers.packages, bonus, basic));
  }
  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    User().InitializeCardData();
    User().InitializeEmoticonData();
    shop().InitShopManager();
  }
  void OpenShop(const Offers& offers) {
    ReceiveOffers(offers);
    Open();
    lobby().OnClick(PanelHolder::Shop, /*skips_motion=*/true);
    RunFrames(5);
  }
  static std::vector<std::string> Shelves() {
    std::vector<std::string> names;
    for (const SceneObject* shelf : page().Contents->children())
      if (shelf->active()) names.push_back(shelf->name);
    return names;
  }
  static ShopProductSlot& Slot(ShopProductGrop group, size_t index) { return *page().shopDic[group]->slotList[index]; }
  static bool IsOpen(Ref<UIPopupBase> popup) { return popup && popup->object().active() && !popup->IsClosing(); }
};

// The first press opens a popup. If the popup's purchase button appears right under the finger, the further presses
// must not buy the offer. So the test scrolls the shop, and presses the offers at many different places of the screen.
TEST_F(ShopTest, SeveralQuickPressesOnAnOfferDoNotBuyIt) {
  User().m_iJewel = 100'000;
  OpenShop({{}, {Bonus(1)}, {102, 101, 201, 301, 401}});
  for (const SceneObject* offer :
      {&Slot(ShopProductGrop::Cardpack, 0).object(), &Slot(ShopProductGrop::Emoticon, 0).object()}) {
    for (float scrolled = 0; scrolled < 1; scrolled += 0.02f) {
      page().scrollRect->SetVerticalPosition(scrolled);
      Run(0.5f);
      const Vector2 position = engine::Input::ScreenCenter(*offer);
      for (int press = 0; press < 4; ++press) {
        engine::Input::Press(position);
        engine::Input::Release(position);
        Run(0.2f);
      }
      ASSERT_FALSE(shop().SelectSlot) << "at " << position.y;
      while (Popups().CloseLastPopup()) Run(0.5f);
    }
  }
}

TEST_F(ShopTest, ShelvesAreInOrderAndAreReusedForNewOffers) {
  constexpr int UnknownItem = 123'456;
  const Record<BonusShopSlotInfo> unknown({.NItemID = UnknownItem, .NItemCount = 1, .NSequenceID = 1});
  OpenShop({{Package(PackageType::Class, 1, 1), Package(PackageType::All, 2), Package(PackageType::All, 1),
                Package(PackageType::LevelUP, 1, 1), Package(PackageType::Card, 1, 0, 0)},
      {Bonus(3), Bonus(1), Bonus(2, 50, 1), Bonus(4), unknown, Bonus(5), Bonus(6), Bonus(7)},
      {102, 101, 201, 301, 401}});
  EXPECT_EQ(Shelves(), (std::vector<std::string>{"SeasonPass", "PackageItemList", "PackageItemList", "PackageItemList",
                           "ItemList", "ChangeButton", "ItemList", "Info", "ItemList", "ItemList", "ItemList"}));
  // The level-up package and the class package are sold out. Only the class package stays in the shop, since the player
  // can exchange it for a new one.
  EXPECT_EQ(shop().packageDick[ShopPackageType::LevelUpPackage].size(), 0u);
  EXPECT_FALSE(shop().packageDick[ShopPackageType::ClassPackage].at(0).PossibleBuy);
  EXPECT_TRUE(shop().packageDick[ShopPackageType::CardPackage].at(0).PossibleBuy);  // has no purchase limit
  EXPECT_EQ(shop().packageDick[ShopPackageType::ALLPackage].at(0).packageSlot, 1);

  const auto& bonus = page().BonusShopItem->slotList;
  ASSERT_EQ(bonus.size(), 6u);
  EXPECT_EQ(bonus[0]->shopID, 1);
  EXPECT_TRUE(bonus[0]->FreePrice->active() && bonus[0]->FreeBG->active());
  EXPECT_TRUE(bonus[1]->BuyComplete->active());
  EXPECT_EQ(*page().BonusShopItem->Time->text, "2시간 5분 후 상품교체");
  EXPECT_EQ(shop().GetShopFreeProductRedDotCount(), 6);
  EXPECT_EQ(Slot(ShopProductGrop::Cardpack, 0).shopID, 101);

  // The shop reuses its objects for the new offers.
  const Ref<Button> old_button = page().BonusShopItem->restButton;
  User().m_bSeasonPass = true;  // the shop hides the season pass if the player has it
  const Record<PackageShopInfo> package(
      {.EPackageType = PackageType::All, .NShopID = 1, .NPackageSlot = 1, .NPackageID = 101});
  ReceiveOffers({{package}, {Bonus(1)}, {301}});
  RunFrames(2);
  EXPECT_EQ(Shelves(), (std::vector<std::string>{"PackageItemList", "ItemList", "ChangeButton", "Info", "ItemList"}));
  const SceneObject& packages = page().shopPackageDic[ShopPackageType::ALLPackage]->object();
  EXPECT_EQ(*packages.GetInChildren<ShopPackageItem>()->timeText->text, "") << "the new package has no time limit";
  // The class package is no longer on offer, so its ChangeButton now belongs to the bonus offers.
  EXPECT_EQ(page().BonusShopItem->restButton, page().ChangeButtonList[0]);
  EXPECT_NE(page().BonusShopItem->restButton, old_button);
}

TEST_F(ShopTest, TheSeasonPassIsHiddenBetweenSeasonsAndWhenThePlayerHasIt) {
  OpenShop({{}, {}, {301}});
  for (const int season : {0, 1}) {
    ReceiveOffers({{}, {}, {301}, season});
    RunFrames(2);
    EXPECT_EQ(page().seasonPassItem->active(), season > 0);
  }
  User().m_bSeasonPass = true;
  lobby().SeasonPassUpdate();
  RunFrames(2);
  EXPECT_FALSE(page().seasonPassItem->active())
      << "the shop hides the season pass once the player has it, without waiting for new offers";
}

TEST_F(ShopTest, ACardsBackgroundShowsItsRating) {
  constexpr int Posy = 1002000, Bramble = 1001000;
  using Offer = Record<BonusShopSlotInfo>;
  OpenShop({{}, {Offer(1, Posy, 20, 1, 200, 0, 0, 5), Offer(2, Bramble, 5, 1, 500, 0, 0, 9)}, {}});
  List<std::string> backgrounds;
  for (const auto& slot : page().BonusShopItem->slotList)
    backgrounds.push_back(slot->prefab->GetInChildren<ShopItemPrefab>()->CardBack->sprite);
  EXPECT_EQ(backgrounds, (List<std::string>{"Picture/FrameBack/C", "Picture/FrameBack/R"}));
}

TEST_F(ShopTest, PlayersCanLookUpTheChancesOfAllSoldCardPacks) {
  Open();
  const CardPackClassInfoPopup& popup = *CardPackClassInfoPopup::ShowCardPackClassInfoPopup();
  const List<int>& packs = popup.cardPackHelpData->SlotPackID;
  EXPECT_LE(packs.size(), popup.Slots.size()) << "the popup needs a slot for each card pack";
  for (const auto& offer : TBL::SHOPDATA_TABLE::RowsRef())
    if (TBL::ITEMDATA_TABLE::FindById(offer->ItemID)->ItemType == UserItemType::CardPack)
      EXPECT_EQ(std::ranges::count(packs, TBL::PackKey(offer->ItemID, popup.SelectClass)), 1) << offer->ShopID;
}

TEST_F(ShopTest, OffersReceivedOnAnotherPageAreShownOnReturn) {
  OpenShop({{}, {Bonus(1)}, {101}});
  UI().LobbyUICanvas->SetObjectActive(false);
  ReceiveOffers({{}, {}, {101, 102}});
  ReceiveOffers({{}, {}, {101, 102, 103}});
  RunFrames(3);
  EXPECT_EQ(page().shopDic[ShopProductGrop::Cardpack]->slotList.size(), 1u);
  UI().LobbyUICanvas->SetObjectActive(true);
  RunFrames(3);
  EXPECT_EQ(page().shopDic[ShopProductGrop::Cardpack]->slotList.size(), 3u);
  EXPECT_EQ(*page().shopDic[ShopProductGrop::Cardpack]->Name->text, TBL::Text("Shop_ItemBox"));
  EXPECT_EQ(*page().BonusShopItem->Name->text, TBL::Text("Shop_Bonus"));
}

TEST_F(ShopTest, AnOwnedEmoticonIsNotForSale) {
  OpenShop({{}, {}, {401, 402}});
  ShopProductSlot &owned = Slot(ShopProductGrop::Emoticon, 0), &other = Slot(ShopProductGrop::Emoticon, 1);
  Receive<S2C_User_Data_Changed>(0, std::vector{Record<ItemInfo>(owned.shopData->ItemID, 1)}, nullptr, nullptr);
  RunFrames(2);
  EXPECT_TRUE(owned.BuyComplete->active() && !owned.GoodsObj->active());
  EXPECT_FALSE(other.BuyComplete->active());
}

TEST_F(ShopTest, APlayerWithTooFewJewelsIsLedToTheShelfWithJewels) {
  OpenShop({{}, {Bonus(1, 90'000)}, {101, 201, 202, 203, 204, 205, 206, 301, 302, 303}});
  User().m_iJewel = User().m_iChargedJewel = 0;
  Slot(ShopProductGrop::Cardpack, 0).OnClick();
  ASSERT_TRUE(IsOpen(ShopBuyCardPackPopup::GetPopup()));
  ShopBuyCardPackPopup::GetPopup()->OnClickOK();
  const auto popup = GetWindow<SendShopBuyGameMoneyPopup>("SendShopBuyGameMoneyPopup");
  ASSERT_TRUE(IsOpen(popup));
  EXPECT_FALSE(IsOpen(ShopBuyCardPackPopup::GetPopup()));
  EXPECT_EQ(*popup->Msg->text, TBL::Text("Popup_Shop_JewelMove"));
  lobby().OnClick(PanelHolder::Home, /*skips_motion=*/true);
  RunFrames(5);
  popup->OnClickOK();
  RunFrames(20);
  EXPECT_EQ(lobby().curIndex, PanelHolder::Shop);
  // The shelf covers the middle of the screen.
  EXPECT_TRUE(engine::Input::IsOver(page().shopDic[ShopProductGrop::Cash]->object(), {540, 1170}));
}

TEST_F(ShopTest, OffersForRealMoneySayThatTheyAreNotForSale) {
  OpenShop({{Package(PackageType::All, 1)}, {}, {201}});
  SeasonPassBuyPopup::ShowSeasonPassBuyPopup();
  const SceneObject* const offers[] = {&*GetWindow<SeasonPassBuyPopup>("SeasonPassBuyPopup")->Running,
      &Slot(ShopProductGrop::Cash, 0).object(), &page().Contents->GetInChildren<ShopPackageItem>()->object()};
  for (const SceneObject* offer : offers) {
    // The first offer is in a popup. The others must be scrolled into view.
    if (offer != offers[0]) page().SetSelectUI(const_cast<SceneObject*>(offer));
    Run(1);
    Tap(*offer);
    const Ticker& message = *Popups().TickerList[0];
    EXPECT_TRUE(message.object().active()) << offer->name;
    EXPECT_EQ(*message.text->text, TBL::Text("Shop_NoStore"));
    Popups().TickerList[0]->Disable();
  }
}

TEST_F(ShopTest, TheSeasonPassIsOfferedOnArrivalInTheShopUnlessAnotherPopupIsOpen) {
  OpenShop({{}, {}, {101}});
  for (const bool opens_mail : {false, true}) {
    lobby().OnClick(PanelHolder::Home, /*skips_motion=*/true);
    Run(1);
    SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
        UserItemType::SeasonPassTicket, /*mentions_shortage=*/true, nullptr)
        ->OnClickOK();
    if (opens_mail) UI().SetMailUI();
    Run(2);
    EXPECT_EQ(lobby().curIndex, PanelHolder::Shop);
    EXPECT_EQ(IsOpen(GetWindow<SeasonPassBuyPopup>("SeasonPassBuyPopup")), !opens_mail);
    EXPECT_TRUE(Popups().CloseLastPopup());
    Run(1);
  }
  // If the player returns to the home page while the lobby is still scrolling to the shop, the season pass is not
  // offered, not even on the next visit to the shop.
  lobby().OnClick(PanelHolder::Home, /*skips_motion=*/true);
  GoToShop(UserItemType::SeasonPassTicket, nullptr);
  lobby().OnClick(PanelHolder::Home, /*skips_motion=*/true);
  Run(1);
  lobby().OnClick(PanelHolder::Shop);
  Run(2);
  EXPECT_FALSE(IsOpen(GetWindow<SeasonPassBuyPopup>("SeasonPassBuyPopup")));
}

TEST_F(ShopTest, OneClickBuysOnceAndTheAnswerClosesThePopup) {
  OpenShop({{}, {Bonus(1), Bonus(2, 10)}, {301}});
  ShopProductSlot& slot = *page().BonusShopItem->slotList[1];
  slot.OnClick();
  const auto popup = ShopBuyPopup::GetPopup();
  ASSERT_TRUE(IsOpen(popup));
  EXPECT_EQ(*popup->GoodsCount->text, "10");
  popup->OnClickOK();
  EXPECT_EQ(shop().SelectSlot, Ref(&slot));
  shop().SelectSlot = nullptr;
  RunFrames(5);
  popup->OnClickOK();  // ignored, since it follows the last press too soon
  EXPECT_FALSE(shop().SelectSlot);
  RunFrames(12);
  popup->OnClickOK();
  EXPECT_TRUE(shop().SelectSlot);
  shop().SelectSlot = nullptr;
  RunFrames(12);

  // The two purchases above failed at once, since there is no connection. The next line makes the client behave as if
  // it had sent a purchase that the server has not answered yet.
  Network().TryBeginRequest<C2S_User_Shop_Buy>();
  popup->OnClickOK();  // sends nothing, since the simulated purchase is unanswered
  EXPECT_FALSE(shop().SelectSlot);

  const int gold = User().m_iGold, jewels = User().TotalJewel();
  Receive<S2C_User_Shop_Buy>({.EShopType = ShopType::Bonus,
      .NShopID = 2,
      .NItemID = 1,
      .StChangedItemInfoList = std::vector{Record<ItemInfo>(2, -10), Record<ItemInfo>(1, 500)}});
  EXPECT_FALSE(IsOpen(popup));
  EXPECT_EQ(User().m_iGold, gold + 500);
  EXPECT_EQ(User().TotalJewel(), jewels - 10);
  EXPECT_TRUE(Network().CanBeginRequest<C2S_User_Shop_Buy>());
  EXPECT_FALSE(slot.BuyComplete->active()) << "only new offers from the server mark it as sold out";
  EXPECT_TRUE(UI().rewardUI);

  slot.OnClick();
  Receive<S2C_User_Shop_Buy>({.NResult = 4, .EShopType = ShopType::Bonus, .NShopID = 2, .NItemID = 1});
  EXPECT_FALSE(IsOpen(popup));
  EXPECT_EQ(Notice(), TBL::Text("Popup_ShortageCost_Info"));

  Network().TryBeginRequest<C2S_User_Shop_Buy>();
  slot.OnClick();
  EXPECT_FALSE(IsOpen(popup)) << "must not open yet, since the answer to the previous purchase would close it again";
  Network().EndRequest<C2S_User_Shop_Buy>();
  slot.OnClick();
  EXPECT_TRUE(IsOpen(popup));
}

TEST_F(ShopTest, NewOffersCloseThePurchasePopup) {
  OpenShop({{}, {Bonus(1), Bonus(2, 10)}, {301}});
  ShopProductSlot& slot = *page().BonusShopItem->slotList[1];
  slot.OnClick();
  const auto popup = ShopBuyPopup::GetPopup();
  ASSERT_TRUE(IsOpen(popup));
  ReceiveOffers({{}, {Bonus(1), Bonus(2, 900)}, {301}});
  EXPECT_FALSE(IsOpen(popup)) << "the slot may show another product now";
  slot.OnClick();
  ASSERT_TRUE(IsOpen(popup));
  // When a season begins, the new offers come in a different message, whose handler calls SetProduct directly. This
  // must close the popup, too.
  shop().SetProduct(OrEmpty(Maybe<UserShopPack>()));
  EXPECT_FALSE(IsOpen(popup));
}

// Players can watch an advert to exchange the offers. The bonus offers are also replaced at the beginning of each day.
TEST_F(ShopTest, BonusOffersAreNotExchangedIfANewDayBeginsDuringTheAdvert) {
  tests::FakeServer server;
  Connect(server);
  engine::StandIns::Reset();
  MobileAdsManager::Instance().Initialize();
  OpenShop({{}, {Bonus(1)}, {101}});
  std::int64_t bonus_end = Now + 7'530;
  const auto requests_after_advert = [&](ShopType type, bool new_day_begins) {
    const size_t old_count = ReceivedRequests<C2S_User_Shop_Rotate>(server).size();
    MobileAdsManager::Instance().PrevWatchTime = 0;
    ShopChangeListPopup::ShowShopChangeListPopup({.shopType = type})->OnClickOK(1);
    if (new_day_begins) bonus_end += 86'400;
    ReceiveOffers({{}, {Bonus(1)}, {101}, 1, bonus_end});
    RunFrames(5);
    Network().EndRequest<C2S_User_Shop_Rotate>();
    return ReceivedRequests<C2S_User_Shop_Rotate>(server).size() - old_count;
  };
  EXPECT_EQ(requests_after_advert(ShopType::Bonus, /*new_day_begins=*/false), 1u);
  EXPECT_EQ(requests_after_advert(ShopType::Bonus, /*new_day_begins=*/true), 0u);
  EXPECT_EQ(requests_after_advert(ShopType::Package, /*new_day_begins=*/true), 1u)
      << "a new day doesn't change the packages";
}

TEST_F(ShopTest, ABoughtSeasonPassOpensItsPageOnlyFromTheLobby) {
  OpenShop({{}, {}, {101}});
  const auto page_after_purchase = [] {
    Receive<S2C_User_Shop_Buy>({.EShopType = ShopType::SeasonPass,
        .NShopID = 1,
        .NItemID = 204,
        .StChangedItemInfoList = std::vector{Record<ItemInfo>(204, 1)}});
    return UI().currentUI;
  };
  UI().SetMasteryUI();
  EXPECT_EQ(page_after_purchase(), CurrentUIType::Mastery);
  UI().MasteryUI->OnClickClose();
  Run(2);
  EXPECT_EQ(page_after_purchase(), CurrentUIType::SeasonPass);
}

TEST_F(ShopTest, PackageTimesShowTheTwoLargestUnits) {
  const std::pair<int, std::string> times[] = {
      {93'600, "1일 2시간"}, {86'400, "1일"}, {10'800, "3시간"}, {11'100, "3시간 5분"}, {249, "4분 9초"}, {9, "9초"}};
  for (const auto& [seconds, text] : times) EXPECT_EQ(Countdown::Text(TimeSpan::FromSeconds(seconds)), text);
}
