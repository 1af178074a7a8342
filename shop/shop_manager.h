#pragma once
#include <map>

#include "core/date_time.h"
#include "core/singleton_mono.h"
#include "tables/shop_tables.h"

class ShopPage;
class ShopProductSlot;

namespace NetworkVeltrane {
struct UserShopPack;
}

enum class ShopDivisionType { None, SeasonPass, Package, Bonus, Basic };  // same values as ShopType

struct ShopSeasonPassData {
  int ShopID = 0;
  int PVEPlayCountPlus = 0, CoopPlayCountPlus = 0, BuyCount = 0;
  int SeasonID = 0;
  DateTime SeasonEndTime = {};
};

struct ShopPackageItemInfoData {
  ShopPackageType packageType{};
  int shopID = 0, shopValue = 0;
  int packageSlot = 0;                // order within its type
  int packageID = 0;                  // id in PACKAGEDATA
  int buyCount = 0, buyCountMax = 0;  // a buyCountMax of 0 means no limit
  std::int64_t time = 0;              // end of the offer in Unix seconds, or 0
  int RotationCount = 0, RotationMaxCount = 0;
  bool PossibleBuy = true;
  Shared<const TBL::PACKAGEDATA> packageData = nullptr;
};

struct BonusShopItemData {
  int shopID = 0;  // also the order in the shop
  bool PossiblePurchase = false, free = false;
  int itemID = 0, itemCount = 0;
  int itemGoodsType = 0, needGoodsCount = 0;  // price: item ID and amount
  int sequenceID = 0, randomID = 0;
};

struct BonusShopInfoData {
  int RotationCount = 0, RotationCountMax = 0;
  List<BonusShopItemData> bonusShopList = {};
};

// Holds the shop's offers, as in the last list from the server. A purchase changes nothing here until the server sends
// another list. The shop page is filled from this as soon as it is visible.
class ShopManager : public CSingletonMono<ShopManager> {
 public:
  std::map<ShopPackageType, List<ShopPackageItemInfoData>> packageDick;
  Shared<BonusShopInfoData> BonusShopData;                // empty before the first list
  std::map<ShopProductGrop, List<int>> BasicShopItemDic;  // ids in SHOPDATA
  Ref<ShopPage> shopPage;
  Ref<ShopProductSlot> SelectSlot;  // the slot whose purchase was confirmed last
  Shared<ShopSeasonPassData> seasonPassData;
  Ref<Running> shopCo;  // fills the page
  DateTime ShopEndTime;
  bool ShopNewRedDot = false;  // the offers have changed since the player last looked

  void InitShopManager();
  void SetProduct(const NetworkVeltrane::UserShopPack& pack);
  void SetShopData(const NetworkVeltrane::UserShopPack& pack);
  void DisplayShopUI();
  void OnShopButtonMoveChecker(Action<> callback);  // runs `callback` when the pager has reached the shop
  int GetShopFreeProductRedDotCount() const;
  static void RefuseMoneyPurchase();  // no store is connected: only tells the player that it isn't for sale
  Ref<SceneObject> SelectedSlotObject() const;

 private:
  Routine SetShop();
  Routine ShopButtonMoveChecker(Action<> callback);
};
