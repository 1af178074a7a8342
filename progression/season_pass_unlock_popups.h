#pragma once
#include "ui/ui_popup_base.h"

// Sells the next tier of the season pass for jewels.
class SeasonPassUnLockPopup : public UIPopupBase {
 public:
  Ref<Label> NeedCost;
  int cost = 0;

  static void ShowSeasonPassUnLockPopup(int needCost);
  static Ref<SeasonPassUnLockPopup> GetPopup();
  void SetPopup(int needCost);

  void OnClickBuy();
  void OnClickClose() { OnClick_Close(); }
};

// Announces that the next tier is open.
class SeasonPassLockedOpen : public UIPopupBase {
 public:
  static void SeasonPassLockedOpenPopup();
  void Close() { OnClick_Close(); }
};

class SeasonPassUnLockCompletePopup : public UIPopupBase {
 public:
  static void ShowSeasonPassUnLockCompletePopup();
};

// Says that there are too few jewels, and leads to the shop.
class SeasonPassUnLockFailPopup : public UIPopupBase {
 public:
  static void ShowSeasonPassUnLockFailPopup();
  void OnClickMoveShop();
  void OnClickClose() { OnClick_Close(); }
};
