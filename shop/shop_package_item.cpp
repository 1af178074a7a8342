#include "shop/shop_package_item.h"

#include "core/system_def.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "protocol/enums.h"
#include "shop/shop_change_list_popup.h"
#include "shop/shop_product_slot.h"
#include "tables/item_tables.h"
#include "tables/text_tables.h"
#include "ui/countdown.h"

COMPONENT(ShopPackageItem, Component) {
  FIELDS(packageBG, valueImage, packageItemPos, SoldOut, packageName, timeText, BuyCountText)
  CALLS(OnClick)
}

void ShopPackageItem::SetPackage(const ShopPackageItemInfoData& data) {
  const TBL::PACKAGEDATA& row = *data.packageData;
  info = data;
  shopID = data.shopID;
  PackageType = data.packageType;
  packageName->text = TBL::Text(row.PackageName);
  if (!row.PrefabBackImage.empty()) packageBG->sprite = row.PrefabBackImage;
  valueImage->SetObjectActive(!row.PackageSale_1.empty());
  valueImage->sprite = row.PackageSale_1;

  prefabs.resize(packageItemPos.size());
  for (size_t i = 0; i < prefabs.size(); ++i) {
    prefabs[i] = ShopItemPrefab::ReplacePicture(row.ItemShopImageID[i], *packageItemPos[i], prefabs[i]);
    const auto item = TBL::ITEMDATA_TABLE::FindById(row.ItemID[i]);
    if (!item || !prefabs[i]) continue;
    if (const Ref picture = prefabs[i]->GetInChildren<ShopItemPrefab>()) picture->Show(*item, row.ItemCount[i]);
  }
  BuyCountText->text = data.PossibleBuy && data.buyCountMax != 0
                           ? engine::Format("{0}/{1} {2}", ClampedDifference(data.buyCountMax, data.buyCount),
                                 data.buyCountMax, TBL::Text("Shop_BuyOk"))
                           : "";

  Countdown::Stop(timeText->object());
  timeText->text = "";  // removes the time of the package that this object showed before
  if (data.time == 0) return;
  productTime = SystemDef::ConvertFromUnixTimestamp(data.time);
  Countdown::Start(timeText->object(), productTime, {this, [this](TimeSpan left) {
    timeText->text = engine::Format(TBL::Text("Shop_Package_ExchangeTime"), Countdown::Text(left));
  }});
}

void ShopPackageItem::OnClick() {
  // Packages can't be bought yet: they cost real money, which the game does not accept.
  if (info.PossibleBuy) ShopManager::RefuseMoneyPurchase();
}

void ShopPackageItem::OnClickRotation() {
  const ShopChangeListPopup::Exchange exchange{.count = info.RotationCount,
      .maxCount = info.RotationMaxCount,
      .shopType = ShopType::Package,
      .packageType = ::PackageType::Class};
  ShopChangeListPopup::ShowIfExchangesLeft(exchange, "PackageRotation");
}
