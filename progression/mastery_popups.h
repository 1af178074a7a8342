#pragma once
#include "tables/item_tables.h"
#include "ui/ui_popup_base.h"

class MasteryIcon;
namespace TBL {
struct MASTERYDETAILDATA;
}

// Shows what a mastery does at its current and next level, and offers to raise the level.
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
  void Refresh();  // does nothing if the popup is closed

  void OnClickLevelUP();
  void OnClickClose() { OnClick_Close(); }

  void OnCreated() override;

 private:
  void ShowCurrentLevel(int level, const TBL::MASTERYDETAILDATA& row);
  void ShowNextLevel(int level, const TBL::MASTERYDETAILDATA& row, bool is_first_level);
};

// Offers to reset all masteries, and shows the price. The player gets the spent points back. The reset applies to all
// presets, not only to the current one.
class MasteryResetPopup : public UIPopupBase {
 public:
  Ref<Picture> GoodsImage;
  Ref<Label> GoodsBtnText;
  Shared<const TBL::ITEMDATA> currency;  // null if the reset is free
  int cost = 0;

  static Ref<MasteryResetPopup> ShowMasteryResetPopup(int currency_id, int price);
  void SetPopup(int currency_id, int price);

  void OnClickReset();
  void OnClickClose() { OnClick_Close(); }
};
