#include "lobby/new_card_info_popup.h"

COMPONENT(NewCardInfoPopup, UIPopupBase) { OPTIONAL(LevelupOnBtn) }
