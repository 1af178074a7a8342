#pragma once
#include "shop/card_pack_contents_popup.h"
#include "ui/daily_content.h"

class LobbyCardPackSlot;

// Shows the card pack in one of the lobby's slots, with the buttons that unlock or open it.
class CardPackPopup : public CardPackContentsPopup, public ShowsDailyContent {
 public:
  Ref<Label> CardPackName;
  Ref<SceneObject> Sector2;  // the guaranteed cards
  Ref<Button> OpenBtn;
  Ref<Label> OpenTime;
  Ref<Button> DirectBtn;
  Ref<Label> GoodsCount;
  Ref<Button> ShowADButton;
  Ref<Picture> ShowADLockImage;
  Ref<Label> ShowADText;
  Ref<SceneObject> TimeObj;
  Ref<Label> TimeText, DecText;
  Ref<Button> ReceiveBtn;
  Ref<SceneObject> Sector_4;  // shown while another pack is being unlocked, or this one is reserved
  Ref<SceneObject> SeasonPassBuy, Reserve, ReserveOn;
  Ref<LobbyCardPackSlot> curSlot;

  static Ref<CardPackPopup> ShowCardPackPopup(Ref<LobbyCardPackSlot> slot);
  static Ref<CardPackPopup> GetPopup();
  void SetPopup(Ref<LobbyCardPackSlot> slot);
  void UpdateCardPack();
  static std::string CardPackOpenTime(int sec);

  void RefreshDailyContent() override { UpdateCardPack(); }

  void OnClickOpen();
  void OnClickReceive() { OnClickOpen(); }
  void OnClickDirectOpen();
  void OnClickReserveOpen();
  void OnClickBuyNolloPass();
  void OnClickShowAD();

 private:
  void UpdateAdvertButton(double seconds_left);

  // Game time at which DirectBtn replaced OpenBtn, or was last pressed. For a second after this, DirectBtn ignores
  // presses.
  float direct_button_time_ = -1;
};
