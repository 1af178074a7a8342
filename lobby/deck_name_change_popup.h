#pragma once
#include "ui/ui_popup_base.h"

enum class DeckType { None, Card, Mastery };

class DeckNameChangePopup : public UIPopupBase {
 public:
  static Ref<DeckNameChangePopup> ShowDeckNameChangePopup(DeckType);
};
