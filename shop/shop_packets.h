#pragma once
#include <string>

#include "protocol/enums.h"

namespace NetworkVeltrane {

// Types for calls such as Network().TryBeginRequest<C2S_User_Shop_Buy>(), which returns false while the previous
// request of this type is unanswered. In this case, the request must not be sent again.
struct C2S_User_Coupon_Update;
struct C2S_User_Shop_Buy;
struct C2S_User_Shop_Rotate;

void SendUserShopBuyItem(int shopID, int itemID, ShopType shopType, PackageType packageType);
// Asks for new offers. `IsCash` is 1 if the player pays for them, in any currency, and 0 after watching an advert.
void SendUserShopRotate(ShopType shopType, PackageType packageType, std::uint8_t IsCash);
void SendRequestCouponUse(const std::string& CouponString);

}  // namespace NetworkVeltrane
