#include "tables/shop_tables.h"

#include "tables/item_tables.h"
#include "tables/table_fields.h"

TABLE(SHOPDATA, ShopID, ItemSlot, ItemID, ItemShopImageID, TwicePointEvent, TwicePointIDForClient, ItemCount, MoneyID,
    MoneyCount, MoneyText, ProductID, ShopNameText)
TABLE(BONUSSHOPDATA, BonusShopID, Slot_1_Value, Slot_2_Value, Slot_3_Value, Slot_4_Value, Slot_5_Value, Slot_6_Value)
TABLE(BONUSSHOPSEQDATA, SequenceID, BonusSeqID, ItemID, ItemShopImageID, ItemAmount, PriceType, PriceAmount)
TABLE(BONUSSHOPRANDOMDATA, RandomID, BonusRandomID, ItemID, ItemShopImageID, ItemAmount, PriceType, PriceAmount)
TABLE(PACKAGEDATA, PackageID, PackageName, PrefabPath, PrefabBackImage, DataLinkType, PackageImageType, ItemID,
    ItemCount, ItemShopImageID, PackageSale_1, PackageSale_2, PackageMoneyPrice, PackageMoneyPrice_Sale, ProductID)
TABLE(PACKAGESHOPDATA, PackageShopID, PackageShopText)
TABLE(ALLPACKAGEDATA, AllPackageID, PackageSlot, PackageID, StartDay, EndDay, BuyCount)
TABLE(CLASSPACKAGEDATA, ClassPackageID, ClassLv, PackageID, BuyCount, PackageTime)
TABLE(LVUPPACKAGEDATA, LvUpPackageID, ClassLv, PackageID, BuyCount, PackageTime, PackageText)
TABLE(CARDPACKAGEDATA, CardPackageID, CardID, PackageID, BuyCount, PackageTime, PackageText)
TABLE(PRODUCTDATA, ProductID, product_name, MoneyPrice, iOS_product_id, Google_product_id, OneStore_product_id)
TABLE(
    SEASONPASSSHOPDATA, SeasonID, ProductID, ShopPriceName, ShopPrice, PVEPlayCountPlus, CoopPlayCountPlus, PrefabPath)

List<Shared<const TBL::SHOPDATA>> TBL::InShopOrder(const List<int>& shop_ids) {
  List<Shared<const SHOPDATA>> offers;
  for (const int id : shop_ids)
    if (auto row = SHOPDATA_TABLE::FindById(id)) offers.push_back(row);
  std::ranges::stable_sort(offers, {}, [](const auto& row) { return row->ItemSlot; });
  return offers;
}

int TBL::BonusPictureId(int random_id, int sequence_id) {
  if (random_id != 0) {
    const auto random = BONUSSHOPRANDOMDATA_TABLE::FindById(random_id);
    return random ? random->ItemShopImageID : 0;
  }
  const auto sequence = BONUSSHOPSEQDATA_TABLE::FindById(sequence_id);
  return sequence ? sequence->ItemShopImageID : 0;
}

std::string TBL::PurchaseTitleKey(int shop_id, int item_id) {
  const bool is_in_bonus_shop = shop_id <= 10;
  if (is_in_bonus_shop) {
    const auto item = ITEMDATA_TABLE::FindById(item_id);
    return item ? item->Name : "";
  }
  const auto offer = SHOPDATA_TABLE::FindById(shop_id);
  return offer ? offer->ShopNameText : "";
}
