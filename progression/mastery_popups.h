#pragma once
#include "tables/item_tables.h"
#include "ui/ui_popup_base.h"

class MasteryIcon;

// What a mastery does now and on its next level, which can be learned here.
class MasteryLevelUpPopup : public UIPopupBase {
 public:
  Ref<MasteryIcon> curIcon;
  Ref<Picture> IconImage;
  Ref<Label> Name, Dec;
  Ref<SceneObject> NowLevelObj, NextLevelObj;
  Ref<Label> NowLevel, NextLevel, NowLevelDec, NextLevelDec;
  Ref<Label> NextLevelCost;
  Ref<Label> Point;
  Ref<Button> useBtn;

  static Ref<MasteryLevelUpPopup> ShowMasteryLevelUpPopup(Ref<MasteryIcon> icon);
  static Ref<MasteryLevelUpPopup> GetPopup();
  void SetPopup(Ref<MasteryIcon> icon);

  void OnClickLevelUP();
  void OnClickClose() { OnClick_Close(); }
};

// Gives all points of all presets back, for a price.
class MasteryResetPopup : public UIPopupBase {
 public:
  Ref<Picture> GoodsImage;
  Ref<Label> GoodsBtnText;
  Shared<const TBL::ITEMDATA> data;  // of the price
  int cost = 0;

  static Ref<MasteryResetPopup> ShowMasteryResetPopup(int costID, int costCount);
  void SetPopup(int costID, int costCount);

  void OnClickReset();
  void OnClickClose() { OnClick_Close(); }
};
