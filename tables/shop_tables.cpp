#include "tables/shop_tables.h"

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
TABLE(SEASONPASSSHOPDATA, SeasonID, ProductID, ShopPriceName, ShopPrice, PVEPlayCountPlus, CoopPlayCountPlus,
      PrefabPath)
