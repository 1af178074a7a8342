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

// A section of the shop page with packages. Its child objects are the heading and the packages.
class ShopPackageGroup : public Component {
 public:
  Ref<Label> PackageName;
};

// The offer of the season pass.
class ShopSeasonPassItem : public Component {
 public:
  void OnClick();
};

// The shop, which is a page of the lobby with a vertical list of sections.
class ShopPage : public Component {
 public:
  Ref<Swipe> swipe;
  Ref<SceneObject> Contents;  // parent of the sections
  // All packages that were created, by the path of their template.
  std::unordered_map<std::string, List<Ref<ShopPackageItem>>> packageTypePoolDic;
  std::map<ShopProductGrop, Ref<ShopProductGroupItem>> shopDic;
  std::map<ShopPackageType, Ref<ShopPackageGroup>> shopPackageDic;
  Ref<ShopProductGroupItem> BonusShopItem;
  Ref<SceneObject> seasonPassItem;
  Ref<ScrollView> scrollRect;
  Ref<SceneObject> waitingTransform;   // hidden parent of unused packages and buttons, which are kept for reuse
  List<Ref<Button>> ChangeButtonList;  // buttons with which the player exchanges offers for new ones
  Ref<SceneObject> CardpackInfoBtn;
  int btnIndex = 0;  // index of the next unused button in ChangeButtonList

  void SetShopDataList();  // creates the sections for packages, if there are none yet
  // When the offers change, ShopManager calls the functions from Refresh to SetShopGroup, in this order.
  void Refresh();  // hides the packages and buttons of the previous offers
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
