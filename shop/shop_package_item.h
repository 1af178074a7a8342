#pragma once
#include "core/date_time.h"
#include "engine/engine.h"
#include "engine/widgets.h"
#include "shop/shop_manager.h"

// A package in the shop: several items for one price.
class ShopPackageItem : public Component {
 public:
  ShopPackageType PackageType{};  // None while this object shows no package
  Ref<Picture> packageBG, valueImage;
  List<Ref<SceneObject>> packageItemPos;  // parents of the items' pictures
  List<Ref<SceneObject>> prefabs;         // the items' pictures, which were created from templates
  Ref<SceneObject> SoldOut;
  Ref<Label> packageName, timeText, BuyCountText;
  int shopID = 0;
  DateTime productTime;     // when the offer ends
  Ref<Button> ResetButton;  // exchanges the package for another one; null if that isn't possible
  ShopPackageItemInfoData info;

  void SetPackage(const ShopPackageItemInfoData& data);
  void OnClick();
  void OnClickRotation();
};
