#pragma once
#include <string>

#include "protocol/enums.h"

namespace NetworkVeltrane {

// Types for Network().CanBeginRequest<Type>().
struct C2S_User_Coupon_Update;
struct C2S_User_Shop_Buy;
struct C2S_User_Shop_Rotate;

// Returns false while the previous purchase is unanswered, so that a double press doesn't buy twice.
bool SendUserShopBuyItem(int shopID, int itemID, ShopType shopType, PackageType packageType);
// Asks for new offers. `IsCash` is 1 if the player pays for them, in any currency, and 0 after watching an advert.
void SendUserShopRotate(ShopType shopType, PackageType packageType, std::uint8_t IsCash);
void SendRequestCouponUse(const std::string& CouponString);

}  // namespace NetworkVeltrane
