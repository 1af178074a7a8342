#pragma once
#include <string>

#include "protocol/enums.h"

namespace NetworkVeltrane {

// Template arguments for Network().TryBeginRequest<T>(), which returns false while the previous request of type T is
// unanswered. In this case, no new request of this type may be sent.
struct C2S_User_Coupon_Update;
struct C2S_User_Shop_Buy;
struct C2S_User_Shop_Rotate;

void SendUserShopBuyItem(int shopID, int itemID, ShopType shopType, PackageType packageType);
// Asks for new offers. `IsCash` is 1 if the player pays for them, in any currency, and 0 after watching an advert.
void SendUserShopRotate(ShopType shopType, PackageType packageType, std::uint8_t IsCash);
void SendRequestCouponUse(const std::string& CouponString);

}  // namespace NetworkVeltrane
