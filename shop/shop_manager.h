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
  int shopID = 0;
  int shopValue = 0;         // depending on packageType, the class, level or card that the offer requires; 0 for none
  int packageSlot = 0;       // packages of the same type are shown in the order of this number
  int packageID = 0;         // PACKAGEDATA id
  int buyCount = 0;          // how often the player has bought the package
  int buyCountMax = 0;       // how often the player can buy the package; 0 for no limit
  std::int64_t time = 0;     // when the offer ends, in seconds since 1970; 0 if it does not end
  int RotationCount = 0;     // how often the player has exchanged the offer for another one today
  int RotationMaxCount = 0;  // how often the player can exchange the offer each day; 0 for never
  bool PossibleBuy = true;
  Shared<const TBL::PACKAGEDATA> packageData = nullptr;
};

struct BonusShopItemData {
  int shopID = 0;  // position of the offer in the bonus shop, from 1
  bool PossiblePurchase = false, free = false;
  int itemID = 0, itemCount = 0;
  int itemGoodsType = 0;             // ITEMDATA id of the currency
  int needGoodsCount = 0;            // price in this currency
  int sequenceID = 0, randomID = 0;  // the offer's row in BONUSSHOPSEQDATA or BONUSSHOPRANDOMDATA; the other id is 0
};

struct BonusShopInfoData {
  int RotationCount = 0;     // how often the player has exchanged the offers for others today
  int RotationCountMax = 0;  // how often the player can exchange the offers each day
  List<BonusShopItemData> bonusShopList = {};
};

// Holds the offers that the server sent last, and fills the shop page with them when that page is visible. If a
// purchase changes the offers, the server sends them again.
class ShopManager : public CSingletonMono<ShopManager> {
 public:
  std::map<ShopPackageType, List<ShopPackageItemInfoData>> packageDick;
  Shared<BonusShopInfoData> BonusShopData;                // null until the server has sent offers
  std::map<ShopProductGrop, List<int>> BasicShopItemDic;  // SHOPDATA ids of the products in each group
  Ref<ShopPage> shopPage;
  Ref<ShopProductSlot> SelectSlot;  // the slot of the last purchase request
  Shared<ShopSeasonPassData> seasonPassData;
  Ref<RunningRoutine> shopCo;  // waits for the shop page, and then fills it
  DateTime ShopEndTime;        // when the server replaces the bonus offers
  bool ShopNewRedDot = false;  // the offers have changed since the player last saw the shop page

  void InitShopManager();
  void SetProduct(const NetworkVeltrane::UserShopPack& pack);
  void SetShopData(const NetworkVeltrane::UserShopPack& pack);
  static void CloseConfirmationPopups();
  void DisplayShopUI();
  void OnShopButtonMoveChecker(Action<> callback);  // calls back when the lobby has stopped scrolling to the shop page
  int GetShopFreeProductRedDotCount() const;
  static void RefuseMoneyPurchase();  // tells the player that nothing can be bought for real money
  Ref<SceneObject> Select() const;    // the object of SelectSlot, or null

 private:
  Routine SetShop();
  Routine ShopButtonMoveChecker(Action<> callback);
};
