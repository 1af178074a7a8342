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

// A group of packages, which are its children, with a heading.
class ShopPackageGroup : public Component {
 public:
  Ref<Label> PackageName;
};

// The offer of the season pass.
class ShopSeasonPassItem : public Component {
 public:
  void OnClick();
};

// The lobby's first page: the shop, a vertical list of shelves. ShopManager fills it again whenever the offers change:
// Refresh returns packages and buttons to their pools, and the Set functions take them from there.
class ShopPage : public Component {
 public:
  Ref<Swipe> swipe;
  Ref<SceneObject> Contents;                                                       // parent of the shelves
  std::unordered_map<std::string, List<Ref<ShopPackageItem>>> packageTypePoolDic;  // by template path
  std::map<ShopProductGrop, Ref<ShopProductGroupItem>> shopDic;
  std::map<ShopPackageType, Ref<ShopPackageGroup>> shopPackageDic;
  Ref<ShopProductGroupItem> BonusShopItem;
  Ref<SceneObject> seasonPassItem;
  Ref<ScrollView> scrollRect;
  Ref<SceneObject> waitingTransform;   // hidden parent of packages and buttons that are not in use
  List<Ref<Button>> ChangeButtonList;  // buttons that exchange offers
  Ref<SceneObject> CardpackInfoBtn;
  int btnIndex = 0;  // number of buttons of ChangeButtonList that are in use

  void SetShopDataList();
  void Refresh();
  void SetSeasonPass();
  void SetShopPackage();
  void SetBonusShop();
  void SetShopGroup(ShopProductGrop type, const List<Shared<const TBL::SHOPDATA>>& list);
  Ref<Button> CreateChangeButton();
  Ref<Button> GetChangeBtn();
  void SetSelectUI(Ref<SceneObject> target);  // scrolls until `target` is in the middle of the view
  void OnClickCardPackInfo();

  void OnStart() override;
  void OnFrame() override;
  void OnDestroyed() override;

 private:
  void ReturnToPool(SceneObject& part);
  Ref<ShopPackageItem> FindOrCreatePackage(const std::string& template_path);
  void AddPackage(ShopPackageGroup& group, const ShopPackageItemInfoData& info);
};
