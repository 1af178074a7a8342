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

enum class ShopDivisionType { None, SeasonPass, Package, Bonus, Basic };  // same values as the protocol's ShopType

struct ShopSeasonPassData {
  int ShopID = 0;
  int PVEPlayCountPlus = 0, CoopPlayCountPlus = 0, BuyCount = 0;
  int SeasonID = 0;
  DateTime SeasonEndTime = {};
};

struct ShopPackageItemInfoData {
  ShopPackageType packageType{};
  int shopID = 0, shopValue = 0;
  int packageSlot = 0;                // order among the packages of its type
  int packageID = 0;                  // PACKAGEDATA id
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
  int itemGoodsType = 0, needGoodsCount = 0;  // price: ITEMDATA id of the currency, and amount
  int sequenceID = 0, randomID = 0;
};

struct BonusShopInfoData {
  int RotationCount = 0, RotationCountMax = 0;
  List<BonusShopItemData> bonusShopList = {};
};

// Holds the offers that the server sent last, and fills the shop page with them as soon as that page is visible. A
// purchase changes nothing here: if it changes the offers, the server sends them again.
class ShopManager : public CSingletonMono<ShopManager> {
 public:
  std::map<ShopPackageType, List<ShopPackageItemInfoData>> packageDick;
  Shared<BonusShopInfoData> BonusShopData;                // empty until the server has sent offers
  std::map<ShopProductGrop, List<int>> BasicShopItemDic;  // SHOPDATA ids
  Ref<ShopPage> shopPage;
  Ref<ShopProductSlot> SelectSlot;  // the slot of the last purchase request
  Shared<ShopSeasonPassData> seasonPassData;
  Ref<RunningRoutine> shopCo;  // fills the page
  DateTime ShopEndTime;
  bool ShopNewRedDot = false;  // the offers have changed since the player last saw the shop page

  void InitShopManager();
  void SetProduct(const NetworkVeltrane::UserShopPack& pack);
  void SetShopData(const NetworkVeltrane::UserShopPack& pack);
  void DisplayShopUI();
  void OnShopButtonMoveChecker(Action<> callback);  // calls back when the lobby's pager has reached the shop page
  int GetShopFreeProductRedDotCount() const;
  static void RefuseMoneyPurchase();  // says that the offer isn't for sale, since no app store is connected
  Ref<SceneObject> SelectedSlotObject() const;

 private:
  Routine SetShop();
  Routine ShopButtonMoveChecker(Action<> callback);
};
