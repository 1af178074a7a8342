#pragma once
#include <string>

#include "protocol/enums.h"

namespace NetworkVeltrane {

// Types for Network().CanBeginRequest<Type>().
struct C2S_User_Coupon_Update;
struct C2S_User_Shop_Buy;
struct C2S_User_Shop_Rotate;

// Returns false while the previous purchase is unanswered, so that a double press doesn't buy twice.
bool SendUserShopBuyItem(int shop_id, int item_id, ShopType shop_type, PackageType package_type);
// Asks for new offers. `is_cash` is 1 if the player pays for them, in any currency, and 0 after watching an advert.
void SendUserShopRotate(ShopType shop_type, PackageType package_type, std::uint8_t is_cash);
void SendRequestCouponUse(const std::string& coupon_string);

}  // namespace NetworkVeltrane
