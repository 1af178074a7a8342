#pragma once
#include <map>
#include <unordered_map>

#include "engine/engine.h"
#include "engine/widgets.h"
#include "tables/shop_tables.h"
#include "ui/swipe.h"

class ShopPackageItem;
class ShopProductGroupItem;
struct ShopPackageItemInfoData;

// The heading of some packages, which are the children beside it.
class ShopPackageGroup : public Component {
 public:
  Ref<Label> PackageName;
};

// The season pass as an offer.
class ShopSeasonPassItem : public Component {
 public:
  void OnClick();
};

// The lobby's first page: one list in which the shelves stand below each other. What it is made of is kept from one
// filling to the next.
class ShopPage : public Component {
 public:
  Ref<Swipe> swipe;
  Ref<SceneObject> Contents;                                                       // the shelves
  std::unordered_map<std::string, List<Ref<ShopPackageItem>>> packageTypePoolDic;  // by template
  std::map<ShopProductGrop, Ref<ShopProductGroupItem>> shopDic;
  std::map<ShopPackageType, Ref<ShopPackageGroup>> shopPackageDic;
  Ref<ShopProductGroupItem> BonusShopItem;
  Ref<SceneObject> seasonPassItem;
  Ref<ScrollView> scrollRect;
  Ref<SceneObject> waitingTransform;   // hidden, for what is not in use
  List<Ref<Button>> ChangeButtonList;  // that exchange offers
  Ref<SceneObject> CardpackInfoBtn;
  int btnIndex = 0;  // how many of those are in use

  void SetShopDataList();
  void Refresh();
  void SetSeasonPass();
  void SetShopPackage();
  void SetBonusShop();
  void SetShopGroup(ShopProductGrop type, const List<Shared<const TBL::SHOPDATA>>& list);
  Ref<Button> CreateChangeButton();
  Ref<Button> GetChangeBtn();
  void SetSelectUI(Ref<SceneObject> target);  // into the middle of what is seen
  void OnClickCardPackInfo();

  void OnStart() override;
  void OnFrame() override;
  void OnDestroyed() override;

 private:
  void PutAway(SceneObject& object);
  Ref<ShopPackageItem> TakePackage(const std::string& path);
  void AddPackage(ShopPackageGroup& group, const ShopPackageItemInfoData& info);
};
