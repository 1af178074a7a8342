#include "shop/shop_manager.h"

COMPONENT(ShopManager, Component) {}
