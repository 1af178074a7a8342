#include "lobby/deck_name_change_popup.h"

#include "ui/window_opener.h"

COMPONENT(DeckNameChangePopup, UIPopupBase) {}

Ref<DeckNameChangePopup> DeckNameChangePopup::ShowDeckNameChangePopup(DeckType) {
  return ShowWindow<DeckNameChangePopup>("DeckNameChangePopup");
}
