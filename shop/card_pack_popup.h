#pragma once
#include "shop/card_pack_contents_popup.h"
#include "ui/daily_content.h"

class LobbyCardPackSlot;

// The popup for a card pack in one of the lobby's slots, with the buttons that unlock or open the pack.
class CardPackPopup : public CardPackContentsPopup, public ShowsDailyContent {
 public:
  Ref<Label> CardPackName;
  Ref<SceneObject> Sector2;  // shows the guaranteed cards
  Ref<Button> OpenBtn;       // begins to unlock the pack
  Ref<Label> OpenTime;       // how long the unlocking takes
  Ref<Button> DirectBtn;     // opens the pack at once, for jewels
  Ref<Label> GoodsCount;     // price in jewels
  Ref<Button> ShowADButton;  // opens the pack at once, after an advert
  Ref<Picture> ShowADLockImage;
  Ref<Label> ShowADText;
  Ref<SceneObject> TimeObj;  // shows the remaining time while the pack is being unlocked
  Ref<Label> TimeText;       // the remaining time
  // Tells the player that another pack is being unlocked. Only shown if the client's tables don't contain the popup's
  // pack; for all other packs, DirectBtn is shown in this place.
  Ref<Label> DecText;
  Ref<Button> ReceiveBtn;     // opens the unlocked pack
  Ref<SceneObject> Sector_4;  // lets the player reserve this pack to be unlocked next
  Ref<SceneObject> SeasonPassBuy, Reserve, ReserveOn;
  Ref<LobbyCardPackSlot> curSlot;

  static Ref<CardPackPopup> ShowCardPackPopup(Ref<LobbyCardPackSlot> slot);
  static Ref<CardPackPopup> GetPopup();
  void SetPopup(Ref<LobbyCardPackSlot> slot);
  void UpdateCardPack();
  // Shows or hides ShowADButton. An advert can only open the pack if `seconds_left`, the time until the pack is
  // unlocked, is at most half an hour and not 0.
  void UpdateAdvertButton(double seconds_left);
  static std::string CardPackOpenTime(int sec);

  void RefreshDailyContent() override { UpdateCardPack(); }

  void OnClickOpen();
  void OnClickReceive() { OnClickOpen(); }
  void OnClickDirectOpen();
  void OnClickReserveOpen();
  void OnClickBuyNolloPass();  // asks whether the player wants to go to the shop, which sells the season pass
  void OnClickShowAD();

 private:
  // For a second after this time, DirectBtn ignores presses, so that a double press doesn't spend jewels. Set when
  // DirectBtn replaces OpenBtn, and when it is pressed.
  float direct_button_blocked_at_ = -1;
};
