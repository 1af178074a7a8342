#include "shop/avatar_ui.h"

COMPONENT(AvatarUI, PageUI) {}
