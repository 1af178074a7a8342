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

enum class ShopDivisionType { None, SeasonPass, Package, Bonus, Basic };  // as in messages

struct ShopSeasonPassData {
  int ShopID = 0;
  int PVEPlayCountPlus = 0, CoopPlayCountPlus = 0, BuyCount = 0;
  int SeasonID = 0;
  DateTime SeasonEndTime = {};
};

struct ShopPackageItemInfoData {
  ShopPackageType packageType{};
  int shopID = 0, shopValue = 0;
  int packageSlot = 0;                // its order among those of its type
  int packageID = 0;                  // PACKAGEDATA
  int buyCount = 0, buyCountMax = 0;  // most of 0: no limit
  std::int64_t time = 0;              // its end in Unix seconds, or 0
  int RotationCount = 0, RotationMaxCount = 0;
  bool PossibleBuy = true;
  Shared<const TBL::PACKAGEDATA> packageData = nullptr;
};

struct BonusShopItemData {
  int shopID = 0;  // also its order
  bool PossiblePurchase = false, free = false;
  int itemID = 0, itemCount = 0;
  int itemGoodsType = 0, needGoodsCount = 0;  // the item that it costs, and how many
  int sequenceID = 0, randomID = 0;
};

struct BonusShopInfoData {
  int RotationCount = 0, RotationCountMax = 0;
  List<BonusShopItemData> bonusShopList = {};
};

// What the shop offers, as the server listed it last. Only another list changes it: what was bought looks unsold until
// then. The page is filled from it whenever there is one to be seen.
class ShopManager : public CSingletonMono<ShopManager> {
 public:
  std::map<ShopPackageType, List<ShopPackageItemInfoData>> packageDick;
  Shared<BonusShopInfoData> BonusShopData;                // none before the first list
  std::map<ShopProductGrop, List<int>> BasicShopItemDic;  // SHOPDATA
  Ref<ShopPage> shopPage;
  Ref<ShopProductSlot> SelectSlot;  // whose purchase was confirmed last
  Shared<ShopSeasonPassData> seasonPassData;
  Ref<Running> shopCo;  // fills the page
  DateTime ShopEndTime;
  bool ShopNewRedDot = false;  // it has changed since the player looked

  void InitShopManager();
  void SetProduct(const NetworkVeltrane::UserShopPack& pack);
  void SetShopData(const NetworkVeltrane::UserShopPack& pack);
  void DisplayShopUI();
  void OnShopButtonMoveChecker(Action<> callback);  // once the pager has come to the shop
  int GetShopFreeProductRedDotCount() const;
  static void BuyForMoney();  // there is no store that sells it: the player hears so
  Ref<SceneObject> Select() const;

 private:
  Routine SetShop();
  Routine ShopButtonMoveChecker(Action<> callback);
};
