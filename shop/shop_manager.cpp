#include "shop/shop_manager.h"

#include "core/system_def.h"
#include "lobby/panel_holder.h"
#include "protocol/or_empty.h"
#include "protocol/shop_generated.h"
#include "shop/shop_buy_card_pack_popup.h"
#include "shop/shop_buy_popup.h"
#include "shop/shop_change_list_popup.h"
#include "shop/shop_page.h"
#include "shop/shop_product_slot.h"
#include "tables/item_tables.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

COMPONENT(ShopManager, Component) {}

using namespace NetworkVeltrane;

static constexpr ShopPackageType PackageTypes[] = {ShopPackageType::ALLPackage, ShopPackageType::ClassPackage,
    ShopPackageType::LevelUpPackage, ShopPackageType::CardPackage};
static constexpr ShopProductGrop BasicGroups[] = {
    ShopProductGrop::Cardpack, ShopProductGrop::Emoticon, ShopProductGrop::Cash, ShopProductGrop::Gold};

static DateTime ToDate(std::int64_t seconds) { return SystemDef::ConvertFromUnixTimestamp(seconds); }

void ShopManager::InitShopManager() {
  packageDick.clear();
  for (const ShopPackageType type : PackageTypes) packageDick[type];  // creates an empty list
  BasicShopItemDic.clear();
}

void ShopManager::SetProduct(const UserShopPack& pack) {
  SetShopData(pack);
  CloseConfirmationPopups();  // the product in the popup may no longer be on offer
  DisplayShopUI();
}

template <class Popup>
static void CloseIfOpen() {
  if (const Ref<Popup> popup = Popup::GetPopup(); popup && popup->object().active()) popup->OnClickClose();
}

void ShopManager::CloseConfirmationPopups() {
  CloseIfOpen<ShopBuyPopup>();
  CloseIfOpen<ShopBuyCardPackPopup>();
  CloseIfOpen<ShopChangeListPopup>();
}

// ---- the server's list of offers ----

static ShopPackageItemInfoData ReadPackage(const PackageShopInfo& info) {
  const bool is_limited = info.NBuyCountMax() != 0;
  return {.packageType = static_cast<ShopPackageType>(info.EPackageType()),
      .shopID = info.NShopID(),
      .shopValue = info.NShopValue(),
      .packageSlot = info.NPackageSlot(),
      .packageID = info.NPackageID(),
      .buyCount = info.NBuyCount(),
      .buyCountMax = info.NBuyCountMax(),
      .time = info.TLimitTime(),
      .RotationCount = info.NRotationCount(),
      .RotationMaxCount = info.NRotationCountMax(),
      .PossibleBuy = !is_limited || info.NBuyCount() < info.NBuyCountMax(),
      .packageData = TBL::PACKAGEDATA_TABLE::FindById(info.NPackageID())};
}

static BonusShopItemData ReadBonus(const BonusShopSlotInfo& info) {
  return {.shopID = info.NShopID(),
      .PossiblePurchase = info.NBuyCount() == 0,
      .free = info.NCostID() == 0,
      .itemID = info.NItemID(),
      .itemCount = info.NItemCount(),
      .itemGoodsType = info.NCostID(),
      .needGoodsCount = info.NCostCount(),
      .sequenceID = info.NSequenceID(),
      .randomID = info.NRandomID()};
}

static ShopSeasonPassData ReadSeasonPass(const SeasonPassShopInfo& info) {
  return {.ShopID = info.NShopID(),
      .PVEPlayCountPlus = info.NPVEPlayCountPlus(),
      .CoopPlayCountPlus = info.NCoopPlayCountPlus(),
      .BuyCount = info.NBuyCount(),
      .SeasonID = info.NSeasonID(),
      .SeasonEndTime = ToDate(info.TSeasonLimitTime())};
}

void ShopManager::SetShopData(const UserShopPack& pack) {
  seasonPassData = std::make_shared<ShopSeasonPassData>(ReadSeasonPass(OrEmpty(pack.StSeasonPass())));

  InitShopManager();
  for (const PackageShopInfo* info : pack.StPackageList()) {
    const ShopPackageItemInfoData package = ReadPackage(*info);
    // Leaves out sold-out packages, except for class packages, which the player can exchange for other packages.
    if (package.PossibleBuy || package.packageType == ShopPackageType::ClassPackage)
      packageDick[package.packageType].push_back(package);
  }
  for (auto& [_, packages] : packageDick) std::ranges::stable_sort(packages, {}, &ShopPackageItemInfoData::packageSlot);

  const BonusShopInfo& bonus = OrEmpty(pack.StBonusShop());
  BonusShopData = std::make_shared<BonusShopInfoData>(bonus.NRotationCount(), bonus.NRotationCountMax());
  for (const BonusShopSlotInfo* info : bonus.StBonusShopSlotInfo())
    if (TBL::ITEMDATA_TABLE::FindById(info->NItemID()))  // leaves out items that this client does not know
      BonusShopData->bonusShopList.push_back(ReadBonus(*info));
  std::ranges::stable_sort(BonusShopData->bonusShopList, {}, &BonusShopItemData::shopID);
  ShopEndTime = ToDate(bonus.TLimitTime());

  for (const ShopProductGrop group : BasicGroups) BasicShopItemDic[group];  // creates an empty list
  for (const BasicShopInfo* info : pack.StBasicShopList())
    BasicShopItemDic[TBL::ShopGroup(info->NShopID())].push_back(info->NShopID());
}

int ShopManager::GetShopFreeProductRedDotCount() const {
  if (!BonusShopData) return 0;
  return static_cast<int>(std::ranges::count_if(BonusShopData->bonusShopList,
      [](const BonusShopItemData& offer) { return offer.free && offer.PossiblePurchase; }));
}

void ShopManager::RefuseMoneyPurchase() { Popups().ShowRefusal(TBL::Text("Shop_NoStore")); }

Ref<SceneObject> ShopManager::Select() const { return SelectSlot ? &SelectSlot->object() : nullptr; }

// ---- filling the shop page ----

void ShopManager::DisplayShopUI() {
  if (shopCo) shopCo->Stop();
  shopCo = StartRoutine(SetShop());
}

Routine ShopManager::SetShop() {
  while (!seasonPassData || !shopPage || !shopPage->shown()) co_await NextFrame{};
  shopPage->Refresh();
  shopPage->SetSeasonPass();
  shopPage->SetShopPackage();
  shopPage->SetBonusShop();
  for (const ShopProductGrop group : BasicGroups)
    shopPage->SetShopGroup(group, TBL::InShopOrder(BasicShopItemDic[group]));
}

void ShopManager::OnShopButtonMoveChecker(Action<> callback) { StartRoutine(ShopButtonMoveChecker(callback)); }

Routine ShopManager::ShopButtonMoveChecker(Action<> callback) {
  const auto lobby = [] { return UI().LobbyUIPanelHolder; };
  do {
    co_await NextFrame{};
    if (!lobby() || lobby()->curIndex != PanelHolder::Shop) co_return;  // the player has turned to another page
  } while (lobby()->ButtonPanelMoveOn);
  callback();
}
