#pragma once
#include "ui/ui_popup_base.h"

// Asks for confirmation before the player buys the next tier of the season pass with jewels.
class SeasonPassUnLockPopup : public UIPopupBase {
 public:
  Ref<Label> NeedCost;
  int cost = 0;

  static void ShowSeasonPassUnLockPopup(int need_cost);
  static Ref<SeasonPassUnLockPopup> GetPopup();
  void SetPopup(int need_cost);

  void OnClickBuy();
  void OnClickClose() { OnClick_Close(); }
};

// Announces that the next tier was unlocked.
class SeasonPassLockedOpen : public UIPopupBase {
 public:
  static void SeasonPassLockedOpenPopup();
  void Close() { OnClick_Close(); }
};

// A smaller version of SeasonPassLockedOpen. Not used at present.
class SeasonPassUnLockCompletePopup : public UIPopupBase {
 public:
  static void ShowSeasonPassUnLockCompletePopup();
};

// Tells the player that the jewels are not enough, and offers to open the shop. Not used at present: the game
// shows SendShopBuyGameMoneyPopup instead.
class SeasonPassUnLockFailPopup : public UIPopupBase {
 public:
  static void ShowSeasonPassUnLockFailPopup();
  void OnClickMoveShop();
  void OnClickClose() { OnClick_Close(); }
};
