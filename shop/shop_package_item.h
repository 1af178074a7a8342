#pragma once
#include "core/date_time.h"
#include "engine/engine.h"
#include "engine/widgets.h"
#include "shop/shop_manager.h"

// A package on its shelf: several things for one price.
class ShopPackageItem : public Component {
 public:
  ShopPackageType PackageType{};  // none while it waits to be used again
  Ref<Picture> packageBG, valueImage;
  List<Ref<SceneObject>> packageItemPos;  // one for each thing in it
  List<Ref<SceneObject>> prefabs;         // their pictures
  Ref<SceneObject> SoldOut;
  Ref<Label> packageName, timeText, BuyCountText;
  int shopID = 0;
  DateTime productTime;
  Ref<Button> ResetButton;  // exchanges one of a class
  ShopPackageItemInfoData info;

  void SetPackage(const ShopPackageItemInfoData& data);
  void OnClick();
  void OnClickRotation();
};
