#include "shop/card_pack_open_popup.h"

COMPONENT(CardPackOpenPopup, PageUI) {}
