#pragma once
#include "ui/ui_popup_base.h"

class LobbyCardPackSlot;

class CardPackPopup : public UIPopupBase {
 public:
  static Ref<CardPackPopup> ShowCardPackPopup(Ref<LobbyCardPackSlot>);
  static Ref<CardPackPopup> GetPopup();
  void UpdateCardPack() {}
};
