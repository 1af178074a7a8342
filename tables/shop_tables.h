#pragma once
#include "tables/table.h"

enum class ShopProductGrop { None, Cardpack, Emoticon, Cash, Gold };
enum class ShopPackageType { None, ALLPackage, ClassPackage, LevelUpPackage, CardPackage };

namespace TBL {

struct SHOPDATA {
  int ShopID = 0;    // ShopGroup derives the group of the offer from this number
  int ItemSlot = 0;  // position in the group
  int ItemID = 0, ItemShopImageID = 0;
  std::string TwicePointEvent;    // picture of the event badge; empty if there is no event
  int TwicePointIDForClient = 0;  // during an event, the row whose ItemCount the player gets instead; otherwise 0
  int ItemCount = 0;
  int MoneyID = 0;  // ITEMDATA id of the currency; 0 if the offer costs real money
  int MoneyCount = 0;
  std::string MoneyText;  // STRINGTABLEDATA id of the price in real money
  int ProductID = 0;      // PRODUCTDATA id, or 0
  std::string ShopNameText;
};

struct BONUSSHOPDATA {
  int BonusShopID = 0, Slot_1_Value = 0, Slot_2_Value = 0, Slot_3_Value = 0, Slot_4_Value = 0, Slot_5_Value = 0;
  int Slot_6_Value = 0;
};

struct BONUSSHOPSEQDATA {
  int SequenceID = 0, BonusSeqID = 0, ItemID = 0, ItemShopImageID = 0, ItemAmount = 0, PriceType = 0;
  int PriceAmount = 0;
};

struct BONUSSHOPRANDOMDATA {
  int RandomID = 0, BonusRandomID = 0, ItemID = 0, ItemShopImageID = 0, ItemAmount = 0, PriceType = 0;
  int PriceAmount = 0;
};

struct PACKAGEDATA {
  int PackageID = 0;
  std::string PackageName;
  std::string PrefabPath;       // template of the tile in the shop
  std::string PrefabBackImage;  // may be empty
  bool DataLinkType = false;
  int PackageImageType = 0;
  List<int> ItemID;  // ITEMDATA ids; ItemCount and ItemShopImageID have one entry for each item
  List<int> ItemCount, ItemShopImageID;
  std::string PackageSale_1;  // picture of a badge; may be empty
  std::string PackageSale_2, PackageMoneyPrice, PackageMoneyPrice_Sale;
  int ProductID = 0;
};

struct PACKAGESHOPDATA {
  int PackageShopID = 0;  // a ShopPackageType
  std::string PackageShopText;
};

struct ALLPACKAGEDATA {
  int AllPackageID = 0, PackageSlot = 0, PackageID = 0;
  std::string StartDay, EndDay;
  int BuyCount = 0;
};

struct CLASSPACKAGEDATA {
  int ClassPackageID = 0, ClassLv = 0, PackageID = 0, BuyCount = 0, PackageTime = 0;
};

struct LVUPPACKAGEDATA {
  int LvUpPackageID = 0, ClassLv = 0, PackageID = 0, BuyCount = 0, PackageTime = 0;
  std::string PackageText;
};

struct CARDPACKAGEDATA {
  int CardPackageID = 0, CardID = 0, PackageID = 0, BuyCount = 0, PackageTime = 0;
  std::string PackageText;
};

struct PRODUCTDATA {
  int ProductID = 0;
  std::string product_name;
  int MoneyPrice = 0;
  std::string iOS_product_id, Google_product_id, OneStore_product_id;
};

struct SEASONPASSSHOPDATA {
  int SeasonID = 0, ProductID = 0;
  std::string ShopPriceName, ShopPrice;
  int PVEPlayCountPlus = 0, CoopPlayCountPlus = 0;
  std::string PrefabPath;  // template of the tile in the shop
};

using SHOPDATA_TABLE = Table<SHOPDATA, &SHOPDATA::ShopID>;
using BONUSSHOPDATA_TABLE = Table<BONUSSHOPDATA, &BONUSSHOPDATA::BonusShopID>;
using BONUSSHOPSEQDATA_TABLE = Table<BONUSSHOPSEQDATA, &BONUSSHOPSEQDATA::SequenceID>;
using BONUSSHOPRANDOMDATA_TABLE = Table<BONUSSHOPRANDOMDATA, &BONUSSHOPRANDOMDATA::RandomID>;
using PACKAGEDATA_TABLE = Table<PACKAGEDATA, &PACKAGEDATA::PackageID>;
using PACKAGESHOPDATA_TABLE = Table<PACKAGESHOPDATA, &PACKAGESHOPDATA::PackageShopID>;
using ALLPACKAGEDATA_TABLE = Table<ALLPACKAGEDATA, &ALLPACKAGEDATA::AllPackageID>;
using CLASSPACKAGEDATA_TABLE = Table<CLASSPACKAGEDATA, &CLASSPACKAGEDATA::ClassPackageID>;
using LVUPPACKAGEDATA_TABLE = Table<LVUPPACKAGEDATA, &LVUPPACKAGEDATA::LvUpPackageID>;
using CARDPACKAGEDATA_TABLE = Table<CARDPACKAGEDATA, &CARDPACKAGEDATA::CardPackageID>;
using PRODUCTDATA_TABLE = Table<PRODUCTDATA, &PRODUCTDATA::ProductID>;
using SEASONPASSSHOPDATA_TABLE = Table<SEASONPASSSHOPDATA, &SEASONPASSSHOPDATA::SeasonID>;

constexpr ShopProductGrop ShopGroup(int shop_id) {
  if (shop_id % 100 == 0) return ShopProductGrop::Emoticon;
  switch (shop_id / 100) {
    case 1: return ShopProductGrop::Cardpack;
    case 2: return ShopProductGrop::Cash;
    case 3: return ShopProductGrop::Gold;
    default: return ShopProductGrop::Emoticon;
  }
}
// The offers in the order in which the shop shows them. Ids without a row are left out.
List<Shared<const SHOPDATA>> InShopOrder(const List<int>& shop_ids);
// Returns the ItemShopImageID of an offer in the bonus shop, or 0 if there is no such offer. Pass either the offer's id
// in BONUSSHOPRANDOMDATA or its id in BONUSSHOPSEQDATA, and 0 for the other parameter.
int BonusPictureId(int random_id, int sequence_id);
// The STRINGTABLEDATA id of a purchase's title. Offers in the bonus shop (`shop_id` up to 10) are not in SHOPDATA, so
// their title is the item's name.
std::string PurchaseTitleKey(int shop_id, int item_id);

}  // namespace TBL
