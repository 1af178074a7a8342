#pragma once
#include "shop/card_pack_contents_popup.h"
#include "ui/today.h"

class LobbyCardPackSlot;

// A pack that was won, and what can be done with it now.
class CardPackPopup : public CardPackContentsPopup, public ShowsToday {
 public:
  Ref<Label> CardPackName;
  Ref<SceneObject> Sector2;  // the cards that are sure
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
  Ref<SceneObject> Sector_4;  // while another pack unpacks, or this one is reserved
  Ref<SceneObject> SeasonPassBuy, Reserve, ReserveOn;
  Ref<LobbyCardPackSlot> curSlot;

  static Ref<CardPackPopup> ShowCardPackPopup(Ref<LobbyCardPackSlot> slot);
  static Ref<CardPackPopup> GetPopup();
  void SetPopup(Ref<LobbyCardPackSlot> slot);
  void UpdateCardPack();
  static std::string CardPackOpenTime(int sec);

  void RefreshToday() override { UpdateCardPack(); }

  void OnClickOpen();
  void OnClickReceive() { OnClickOpen(); }
  void OnClickDirectOpen();
  void OnClickReserveOpen();
  void OnClickBuyNolloPass();
  void OnClickShowAD();

 private:
  void ShowAdvert(double seconds);

  float last_change_ = -1;  // seconds; when a press began to cost jewels, or came too soon after that
};
