#include "shop/card_level_up_ui.h"

COMPONENT(CardLevelUpUI, PageUI) {}
